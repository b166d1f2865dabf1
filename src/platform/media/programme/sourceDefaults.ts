import { AdjustMode } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import type { Settings, Source } from "#platform/media/programme/programme.ts";

/**
 * What a source does whose settings say nothing about it. Editors show these values, and the engine
 * goes by them: both read them here.
 */
const slides = {
  slide_mode: AdjustMode.MODE_AUTO,
  transition: "fade",
  slide_time: 8000,
  transition_speed: 700,
  loop: true,
} as const;

export const sourceDefaults = {
  [SourceType.MEDIA]: { looping: false, restart_on_activate: true, clear_on_media_end: true },
  [SourceType.SLIDERSHOW]: slides,
  // its films follow each other without a pause, unless the host wishes one
  [SourceType.VLC_VIDEO]: { ...slides, slide_time: 50 },
} as const satisfies Partial<Record<SourceType, Settings>>;

const laid = new WeakMap<Settings, Settings>();

/** The source's settings over its defaults; the same object as long as nothing is set. */
export function settingsOf({ type, settings }: Source): Settings {
  const defaults = (sourceDefaults as Partial<Record<SourceType, Settings>>)[type];
  if (!defaults) return settings;
  let whole = laid.get(settings);
  if (!whole) laid.set(settings, (whole = { ...defaults, ...settings }));
  return whole;
}
