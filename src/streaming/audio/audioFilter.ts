import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";

/** Position of each setting in the property list that the audio processing filter reports. */
export const AudioSettingIndex = {
  AUDIO_MODE_IDX: 0,
  DUMP_ENABLE_IDX: 1,
  AEC_ENABLE_IDX: 2,
  AEC_MODE_IDX: 3,
  AEC_DELAY_IDX: 4,
  ANS_ENABLE_IDX: 5,
  ANS_MODE_IDX: 6,
  AGC_ENABLE_IDX: 7,
  AGC_COMPRESSION_DB_IDX: 8,
  AGC_ADPTIVE_IDX: 9,
  AGC_TARGET_LEVEL_IDX: 10,
  SOURCE_TYPE_IDX: 11,
  ANS_AI_ENABLE_IDX: 12,
} as const;
export type AudioSettingIndex = (typeof AudioSettingIndex)[keyof typeof AudioSettingIndex];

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
