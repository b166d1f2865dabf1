/*
 * Keeps a sound filter and the mixer's control in step: the filter takes the settings, then its
 * state is read back through toldBy and copied to the control.
 */
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { toldBy } from "#streaming/state/soundRecord.ts";

/** Adds the settings to those of a sound filter; the mixer's control then knows what holds. */
export function mergeAudioFilterSettings(
  filter: Filter,
  control: VolControl,
  settings: Readonly<Record<string, unknown>>,
): void {
  filter.adopt(settings);
  // Must follow adopt; read earlier, the control would get the values from before the change.
  readAudioFilter(control, filter);
}

function readAudioFilter(control: VolControl, filter: Filter): void {
  // All five properties are copied each time, whichever of them the settings named.
  const told = toldBy(filter);
  control.setDumpEnableFilterProperty(told.dumpEnableFilterProperty);
  control.setAnsModeFilterProperty(told.ansModeFilterProperty);
  control.setAnsAiEnableFilterProperty(told.ansAiEnableFilterProperty);
  control.setAgcAdptiveFilterProperty(told.agcAdptiveFilterProperty);
  control.setAgcCompressionFilterProperty(told.agcCompressionFilterProperty);
}
