import type { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import type { Colours } from "#platform/media/engine/pixels/frames.ts";
import type { Mixer } from "#platform/media/engine/sound/mixer.ts";
import type { Filter, Source, Uuid } from "#platform/media/programme/programme.ts";
import type { SourceFacts } from "#platform/media/programme/running.ts";
import type { FoundParts, MediaAction } from "#platform/media/protocol.ts";

/** A source that needs the page's document: a camera, a player, a captured window, a microphone. */
export interface Device {
  /** Called for every change; `isSet`: settings were given, whether or not any value differs. */
  update(state: DeviceState, isSet: boolean): void;
  control?(action: MediaAction, time?: number): void;
  /** What a camera gives, while it gives anything. */
  readonly track?: MediaStreamTrack | undefined;
  /** Microphones of these names are no longer what they were, even if they are there again. */
  gone?(names: readonly string[]): void;
  /** Looks for its hardware again. */
  refresh?(): void;
  close(): void;
}

export interface DeviceState {
  readonly source: Source;
  readonly filters: readonly Filter[];
  /** Seen by the viewers or in the preview. */
  readonly isShown: boolean;
  /** A camera or a captured screen is seen in the same scene. */
  readonly isBesideLive: boolean;
  /** Pictures a second of the stream. */
  readonly fps: number;
  /** Guests of a call come out of the speakers and must not go back to them. */
  readonly isInCall: boolean;
}

/** What a device has to work with. */
export interface DeviceTools {
  readonly source: Uuid;
  /** Where to go on; absent: from the beginning. */
  readonly left?: LeftOff | undefined;
  readonly mixer: Mixer;
  /** Its pictures, until the next call; nothing for none. Sources with the same feed share them. */
  showFeed(id: string | undefined): void;
  /** Hands the frames to where pictures are composed. */
  openFeed(id: string, frames: ReadableStream<VideoFrame>, colours?: Colours): void;
  closeFeed(id: string): void;
  /** A local film's path once it plays, or its own when nothing more can be had of it. */
  playable(film: string, found: FoundParts): Promise<string>;
  event(type: NativeCallbackType, info: unknown): void;
  facts(facts: Partial<SourceFacts>): void;
}
