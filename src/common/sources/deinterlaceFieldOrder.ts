/** Which field of an interlaced picture comes first. */
export const DeinterlaceFieldOrder = {
  FIELD_ORDER_TOP: 0,
  FIELD_ORDER_BOTTOM: 1,
} as const;
export type DeinterlaceFieldOrder =
  (typeof DeinterlaceFieldOrder)[keyof typeof DeinterlaceFieldOrder];
