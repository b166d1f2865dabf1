/** Where gift effect videos play. */
export const GiftAlphaVideoType = {
  PREVIEW: "preview",
  REWARD: "reward",
  WINDOW: "window",
} as const;
export type GiftAlphaVideoType = (typeof GiftAlphaVideoType)[keyof typeof GiftAlphaVideoType];
