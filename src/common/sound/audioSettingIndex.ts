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
