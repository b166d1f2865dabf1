/** Gift effect queues: one queue per level, others in a third queue. */
export const GiftLevel = {
  CEILING_LEVEL: 1,
  HIGH_LEVEL: 2,
} as const;
export type GiftLevel = (typeof GiftLevel)[keyof typeof GiftLevel];
