/** How much work the encoder spends on a picture. */
export const EncoderPreset = {
  PRESET_DEFAULT: 0,
  PRESET_VERYFAST: 1,
  PRESET_MEDIUM: 2,
  PRESET_SLOW: 3,
} as const;
export type EncoderPreset = (typeof EncoderPreset)[keyof typeof EncoderPreset];
