/**
 * The encoder as the stream settings name it. `VideoEncoderType` has other numbers for the same
 * encoders.
 */
export const EncoderType = {
  ENCODER_DEFAULT: 0,
  ENCODER_H264_SOFTWARE_X264: 1,
  ENCODER_H264_HARDWARE: 2,
  ENCODER_H265_SOFTWARE_QST265: 3,
  ENCODER_H265_HARDWARE: 4,
} as const;
export type EncoderType = (typeof EncoderType)[keyof typeof EncoderType];
