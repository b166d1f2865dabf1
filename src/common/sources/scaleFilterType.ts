/** How a source's picture is scaled. */
export const ScaleFilterType = {
  DISABLE: 0,
  POINT: 1,
  BICUBIC: 2,
  BILINEAR: 3,
  LANCZOS: 4,
} as const;
export type ScaleFilterType = (typeof ScaleFilterType)[keyof typeof ScaleFilterType];
