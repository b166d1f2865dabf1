/** Shapes of a mask. */
export const MaskShape = {
  RECT: "rect",
  CIRCLE: "circle",
  ELLIPSE: "ellipse",
} as const;
export type MaskShape = (typeof MaskShape)[keyof typeof MaskShape];
