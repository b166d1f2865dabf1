import { AEC_FILTER } from "#common/filters.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";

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

/** As everybody gets it who shows the sound; its filter can be changed in several windows. */
export function soundRecordOf(control: VolControl): SoundRecord {
  const filter = control.getNativeSourceInstance().filterOf(AEC_FILTER);
  return { ...control.toJs(), ...(filter && toldBy(filter)) };
}

/** The filter's properties are known by their place in the list. */
export function toldBy(filter: Filter) {
  const properties = (safeJsonParse(filter.properties) ?? []) as readonly Property[];
  return {
    dumpEnableFilterProperty: properties[AudioSettingIndex.DUMP_ENABLE_IDX],
    ansModeFilterProperty: properties[AudioSettingIndex.ANS_MODE_IDX],
    ansAiEnableFilterProperty: properties[AudioSettingIndex.ANS_AI_ENABLE_IDX],
    agcAdptiveFilterProperty: properties[AudioSettingIndex.AGC_ADPTIVE_IDX],
    agcCompressionFilterProperty: properties[AudioSettingIndex.AGC_COMPRESSION_DB_IDX],
  };
}
