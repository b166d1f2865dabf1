/** How an interlaced source is made whole pictures. */
export const DeinterlaceMode = {
  DISABLE: 0,
  DISCARD: 1,
  RETRO: 2,
  BLEND: 3,
  BLEND_2X: 4,
  LINEAR: 5,
  LINEAR_2X: 6,
  YADIF: 7,
  YADIF_2X: 8,
} as const;
export type DeinterlaceMode = (typeof DeinterlaceMode)[keyof typeof DeinterlaceMode];

/** Which field of an interlaced picture comes first. */
export const DeinterlaceFieldOrder = {
  FIELD_ORDER_TOP: 0,
  FIELD_ORDER_BOTTOM: 1,
} as const;
export type DeinterlaceFieldOrder =
  (typeof DeinterlaceFieldOrder)[keyof typeof DeinterlaceFieldOrder];

/** How a source's picture is scaled. */
export const ScaleFilterType = {
  DISABLE: 0,
  POINT: 1,
  BICUBIC: 2,
  BILINEAR: 3,
  LANCZOS: 4,
} as const;
export type ScaleFilterType = (typeof ScaleFilterType)[keyof typeof ScaleFilterType];
