import { SourceType } from "#common/sourceType.ts";
import { Source } from "#engine/models/source.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";

/** On top of the current scene. */
export function addSource(
  engine: StreamSdk,
  type: SourceType,
  name: string,
  settings: object,
): Source {
  const none = undefined;
  const text = JSON.stringify(settings);
  const source = new Source(engine, type, name, none, none, none, none, text);
  source.shouldCheckAdaptSize = type !== SourceType.TEXT;
  engine.getCurrentScene()?.addSource(source);
  return source;
}
