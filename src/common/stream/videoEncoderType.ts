/**
 * The encoder as a switch during the stream names it; `ENCODER_UNDEFINED` keeps the current one.
 */
export const VideoEncoderType = {
  ENCODER_UNDEFINED: 0,
  ENCODER_H264_HARDWARE: 1,
  ENCODER_H264_SOFTWARE_X264: 2,
  ENCODER_H265_HARDWARE: 11,
  ENCODER_H265_SOFTWARE_QST265: 12,
} as const;
export type VideoEncoderType = (typeof VideoEncoderType)[keyof typeof VideoEncoderType];
