import { isSource, kindOf } from "#common/sourceKinds.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Source } from "#platform/media/programme/programme.ts";

/** Settings are free JSON from stores, services and editors: what their values mean. */

/** Stored flags come as true and as "true". */
export function isOn(value: unknown): boolean {
  return value === true || value === "true";
}

export function textSetting(value: unknown): string {
  return typeof value === "string" ? value : "";
}

export function numberOf(value: unknown, otherwise: number): number {
  const number = typeof value === "string" && value !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : otherwise;
}

/** Pictures a second that a camera is asked for; its settings count in 100 ns, -1: as the stream. */
export function cameraRate(settings: SourceSettingValues, ofStream: number): number {
  const rate = 1e7 / numberOf(settings["frame_interval"], -1);
  return rate > 0 && rate < 1000 ? rate : ofStream;
}

/** Where a picture's or video's settings say it lies; empty while they name nothing. */
export function addressIn(settings: SourceSettingValues): string {
  const isLocal = settings["is_local_file"];
  const [file, local, input] = (["file", "local_file", "input"] as const).map((name) =>
    textSetting(settings[name]),
  );
  if (isOn(isLocal)) return local || file || input || "";
  if (isLocal === undefined) return file || input || local || "";
  return input || file || "";
}

/** A list of files as the editors write it: [{value: path}]. */
export function filesIn(list: unknown): string[] {
  if (!Array.isArray(list)) return [];
  return list
    .map((entry) => textSetting((entry as { value?: unknown } | null)?.value))
    .filter(Boolean);
}

/** The file on this machine that a picture or video shows; empty for any other source. */
export function localFileOf({ type, settings }: Pick<Source, "type" | "settings">): string {
  if (!isSource(type, "file")) return "";
  const address = addressIn(settings).replace(/^file:\/\//i, "");
  return /^[a-z]+:/i.test(address) ? "" : address;
}

/** Every local file that it plays or will play. */
export function filesOf(source: Pick<Source, "type" | "settings">): string[] {
  return [localFileOf(source), ...filesIn(source.settings["playlist"])].filter(Boolean);
}

const laid = new WeakMap<SourceSettingValues, SourceSettingValues>();

/** The source's settings over its defaults; the same object as long as nothing is set. */
export function settingsOf({ type, settings }: Source): SourceSettingValues {
  const defaults = kindOf(type)?.defaults;
  if (!defaults) return settings;
  let whole = laid.get(settings);
  if (!whole) laid.set(settings, (whole = { ...defaults, ...settings }));
  return whole;
}
