/** Why the engine went over to another codec, or found none. */
export const CodecFailureReason = {
  NONE: 0,
  PRI_ENCODER_INIT_FAILED: 1,
  PRI_ENCODER_CODEC_FAILED: 2,
  ALL_ENCODER_INIT_FAILED: 3,
  ALL_ENCODER_CODEC_FAILED: 4,
  PRI_DECODER_INIT_FAILED: 5,
  PRI_DECODER_CODEC_FAILED: 6,
  ALL_DECODER_INIT_FAILED: 7,
  ALL_DECODER_CODEC_FAILED: 8,
  HW_ENCODER_FALLBACK_2_SOFT: 9,
  SOFT_ENCODER_FALLBACK_2_HARD: 10,
} as const;
export type CodecFailureReason = (typeof CodecFailureReason)[keyof typeof CodecFailureReason];
