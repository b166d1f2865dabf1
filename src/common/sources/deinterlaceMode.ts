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
