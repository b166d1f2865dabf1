/** `pixel_format` of a capture card: four-character codes, but for 8-bit ARGB. */
export const DecklinkPixelFormat = {
  BMD_FORMAT_8_BIT_YUV: 0x32767579,
  BMD_FORMAT_10_BIT_YUV: 0x76323130,
  BMD_FORMAT_8_BIT_ARGB: 32,
  BMD_FORMAT_8_BIT_BGRA: 0x42475241,
  BMD_FORMAT_10_BIT_RGB: 0x72323130,
  BMD_FORMAT_12_BIT_RGB: 0x52313242,
  BMD_FORMAT_12_BIT_RGBLE: 0x5231324c,
  BMD_FORMAT_10_BIT_RGBXLE: 0x5231306c,
  BMD_FORMAT_10_BIT_RGBX: 0x52313062,
  BMD_FORMAT_H265: 0x68657631,
  BMD_FORMAT_DNXHR: 0x41566468,
  BMD_FORMAT_12_BIT_RAW_GRBG: 0x72313270,
  BMD_FORMAT_12_BIT_RAW_JPEG: 0x72313670,
} as const;
export type DecklinkPixelFormat = (typeof DecklinkPixelFormat)[keyof typeof DecklinkPixelFormat];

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

/** `color_range` of a capture card. */
export const VideoRange = {
  VIDEO_RANGE_DEFAULT: 0,
  VIDEO_RANGE_PARTIAL: 1,
  VIDEO_RANGE_FULL: 2,
} as const;
export type VideoRange = (typeof VideoRange)[keyof typeof VideoRange];

/** `channel_format` of a capture card. */
export const SpeakerLayout = {
  SPEAKERS_UNKNOWN: 0,
  SPEAKERS_MONO: 1,
  SPEAKERS_STEREO: 2,
  SPEAKERS_2POINT1: 3,
  SPEAKERS_4POINT0: 4,
  SPEAKERS_4POINT1: 5,
  SPEAKERS_5POINT1: 6,
  SPEAKERS_7POINT1: 8,
} as const;
export type SpeakerLayout = (typeof SpeakerLayout)[keyof typeof SpeakerLayout];
