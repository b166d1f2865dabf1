/** Live mode of the "rapid-mode" store (SPEED is rapid mode). */
export const LiveMode = {
  NORMAL: 0,
  SPEED: 1,
} as const;
export type LiveMode = (typeof LiveMode)[keyof typeof LiveMode];
