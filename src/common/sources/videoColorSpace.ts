/** `color_space` of a capture card. */
export const VideoColorSpace = {
  VIDEO_CS_DEFAULT: 0,
  VIDEO_CS_601: 1,
  VIDEO_CS_709: 2,
  VIDEO_CS_SRGB: 3,
  VIDEO_CS_2100_PQ: 4,
  VIDEO_CS_2100_HLG: 5,
} as const;
export type VideoColorSpace = (typeof VideoColorSpace)[keyof typeof VideoColorSpace];
