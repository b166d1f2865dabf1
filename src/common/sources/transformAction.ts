/** Entries of the transform menu. */
export const TransformAction = {
  EDIT_TRANSFORM: 0,
  COPY_TRANSFORM: 1,
  PASTE_TRANSFORM: 2,
  RESET_TRANSFORM: 3,
  ROTATE_90CW: 4,
  OVLIVB_ROTATE_90CCW: 5,
  ROTATE_180: 6,
  FLIP_HORIZONTAL: 7,
  FLIP_VERTICAL: 8,
  FIT_SCREEN: 9,
  STRETCH_SCREEN: 10,
  CENTER_SCREEN: 11,
  VERTICAL_CENTER: 12,
  HORIZONTAL_CENTER: 13,
} as const;
export type TransformAction = (typeof TransformAction)[keyof typeof TransformAction];
