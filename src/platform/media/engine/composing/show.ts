import type { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";
import type { SourceFacts } from "#platform/media/programme/running.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

/** A source whose picture is made in the worker itself. */
export interface Show {
  readonly texture: Texture;
  /** Called for every change of the settings, also when no value differs. */
  update(settings: SourceSettingValues): void;
  /** Before each composition in which it is seen. */
  advance?(now: number): void;
  control?(action: MediaAction, time?: number): void;
  close(): void;
}

/** What a source tells of itself. */
export interface Teller {
  event(type: NativeCallbackType, info: unknown): void;
  facts(facts: Partial<SourceFacts>): void;
}
