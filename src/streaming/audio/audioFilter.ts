import { AudioSettingIndex } from "#common/sound/audioSettingIndex.ts";
import type { Filter } from "#engine/models/filter.ts";
import type { VolControl } from "#engine/models/volControl.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";

/** Adds the settings to those of a sound filter; the mixer's control then knows what holds. */
export function mergeAudioFilterSettings(
  filter: Filter,
  control: VolControl,
  settings: Readonly<Record<string, unknown>>,
): void {
  filter.SetSettings(JSON.stringify({ ...filter.settings, ...settings }));
  readAudioFilter(control, filter);
}

/** The filter's properties are known by their place in the list. */
export function readAudioFilter(control: VolControl, filter: Filter): void {
  const properties = safeJsonParse(filter.GetProperty()) as Property[] | undefined;
  if (!properties) return;
  control.setDumpEnableFilterProperty(properties[AudioSettingIndex.DUMP_ENABLE_IDX]);
  control.setAnsModeFilterProperty(properties[AudioSettingIndex.ANS_MODE_IDX]);
  control.setAnsAiEnableFilterProperty(properties[AudioSettingIndex.ANS_AI_ENABLE_IDX]);
  control.setAgcAdptiveFilterProperty(properties[AudioSettingIndex.AGC_ADPTIVE_IDX]);
  control.setAgcCompressionFilterProperty(properties[AudioSettingIndex.AGC_COMPRESSION_DB_IDX]);
}
