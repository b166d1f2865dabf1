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
