import { SourceType } from "#common/sources.ts";
import type { Property } from "#platform/media/client/property.ts";

/** The values of a source's settings by their names. */
export type Settings = Readonly<Record<string, unknown>>;

export interface LoadedSettings {
  settings: Settings;
  properties: readonly Property[];
  /** A value was missing and has its default now. */
  completed: boolean;
}

/** A source's settings with the defaults of its properties where it has none. */
export function completeSettings(
  type: SourceType | undefined,
  properties: readonly Property[],
  given: Settings,
): LoadedSettings {
  const settings: Record<string, unknown> = { ...given };
  let completed = false;
  for (const property of properties) {
    const { name, value } = property;
    if (value !== undefined && !Object.hasOwn(settings, name)) {
      settings[name] = value;
      completed = true;
    }
    const hasNoCard = name === "device_hash" && (value === undefined || value === null);
    if (type === SourceType.DECKLINK && hasNoCard && !settings[name]) {
      Object.assign(settings, firstCard(property));
      completed = true;
    }
  }
  return { settings, properties, completed };
}

function firstCard({ combo_list = [] }: Property): Settings {
  const card = combo_list.find(({ name, enable }) => name && enable);
  return {
    device_hash: card?.value ?? "",
    device_name: card?.name ?? "",
    mode_name: "Auto",
    mode_id: -1,
  };
}

/** Whether the completed settings go back to the source when its editor has just opened. */
export function tellsCompleted(type: SourceType | undefined, settings: Settings): boolean {
  if (type === SourceType.MEDIA) return false;
  return type !== SourceType.CAMERA || Boolean(settings["video_device_id"]);
}

/** A picture or video has its path under all of these. */
const PATHS = ["file", "local_file", "input"];
/** What the workbench reads in each update of a source, whatever has changed. */
const ALWAYS_SENT: Partial<Record<SourceType, readonly string[]>> = {
  [SourceType.IMAGE]: PATHS,
  [SourceType.MEDIA]: PATHS,
  [SourceType.SLIDERSHOW]: ["files"],
  [SourceType.VLC_VIDEO]: ["playlist"],
};

/** The host's changes with what must travel beside them; `shown` are the values before them. */
export function updateOf(
  type: SourceType | undefined,
  changes: Settings,
  shown: Settings,
): Settings {
  const always = (type !== undefined && ALWAYS_SENT[type]) || [];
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
