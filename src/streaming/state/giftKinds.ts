/** Where gift effect videos play. */
export const GiftAlphaVideoType = {
  PREVIEW: "preview",
  REWARD: "reward",
  WINDOW: "window",
} as const;
export type GiftAlphaVideoType = (typeof GiftAlphaVideoType)[keyof typeof GiftAlphaVideoType];

/** Gift effect queues: one queue per level, others in a third queue. */
export const GiftLevel = {
  CEILING_LEVEL: 1,
  HIGH_LEVEL: 2,
} as const;
export type GiftLevel = (typeof GiftLevel)[keyof typeof GiftLevel];

/** Setting values of the host's gift settings; EFFECTS chosen turns the gift effect video on. */
export const GiftSettingValue = {
  EFFECTS: "effects",
  PCG: "pcg",
  CONTRIBUTION: "contribution",
} as const;
export type GiftSettingValue = (typeof GiftSettingValue)[keyof typeof GiftSettingValue];
