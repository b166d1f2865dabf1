/**
 * Setting names of the audio processing (echo cancelling, noise suppression, gain control) filter
 * of an audio source.
 */
export const AudioSettingName = {
  AUDIO_MODE_NAME: "AUDIO_MODE",
  DUMP_ENABLE_NAME: "DUMP_ENABLE",
  AEC_ENABLE_NAME: "AEC_ENABLE",
  AEC_MODE_NAME: "AEC_MODE",
  AEC_DELAY_NAME: "AEC_DELAY",
  ANS_ENABLE_NAME: "ANS_ENABLE",
  ANS_MODE_NAME: "ANS_MODE",
  ANS_AI_ENABLE_NAME: "ANS_AI_ENABLE",
  AGC_ENABLE_NAME: "AGC_ENABLE",
  AGC_COMPRESSION_DB_NAME: "AGC_COMPRESSION_DB",
  AGC_ADPTIVE_NAME: "AGC_ADPTIVE",
  AGC_TARGET_LEVEL_NAME: "AGC_TARGET_LEVEL",
  SOURCE_TYPE_NAME: "SOURCE_TYPE",
} as const;
export type AudioSettingName = (typeof AudioSettingName)[keyof typeof AudioSettingName];
