import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { slideFileKind } from "#pages/sourceEdit/slides/slideFiles.ts";
import type { Property } from "#platform/media/client/property.ts";

/** The values of a source's settings by their names. */
export type Settings = Readonly<Record<string, unknown>>;

export interface LoadedSettings {
  settings: Settings;
  properties: readonly Property[];
  /** Those that had no value of their own. */
  defaults: Settings;
}

/**
 * A source's settings with the defaults of its properties where it has none. A device is no default: viewers
 * would see it before the host has chosen anything.
 */
export function completeSettings(properties: readonly Property[], given: Settings): LoadedSettings {
  const defaults = Object.fromEntries(
    properties.flatMap(({ name, value }) =>
      value === undefined || Object.hasOwn(given, name) ? [] : [[name, value]],
    ),
  );
  return { settings: { ...given, ...defaults }, properties, defaults };
}

/** Whether the source is told of its defaults when its editor has just opened. */
export function tellsDefaults(type: SourceType | undefined, settings: Settings): boolean {
  if (type === SourceType.MEDIA) return false;
  return type !== SourceType.CAMERA || Boolean(settings["video_device_id"]);
}

/** A picture or video has its path under all of these. */
const PATHS = ["file", "local_file", "input"];

/** What the workbench reads in each update of a source, whatever has changed. */
function alwaysSent(type: SourceType | undefined): readonly string[] {
  if (isSource(type, "slides")) return [slideFileKind(type).key];
  return isSource(type, "file") ? PATHS : [];
}

/** The host's changes with what must travel beside them; `shown` are the values before them. */
export function updateOf(
  type: SourceType | undefined,
  changes: Settings,
  shown: Settings,
): Settings {
  const always = alwaysSent(type);
  const changed = always.find((name) => Object.hasOwn(changes, name));
  // the old path under another name would win over the new one
  const valueOf = (name: string) => (changed ? changes[changed] : shown[name]);
  return {
    ...Object.fromEntries(
      always.flatMap((name) => (valueOf(name) === undefined ? [] : [[name, valueOf(name)]])),
    ),
    ...changes,
  };
}
