/** What can go wrong with a live while it runs; remote configuration explains each to the host. */
export const ExceptionTipType = {
  LOW_FPS: 5,
  NETWORK_ERROR: 12,
  CPU_3RD_COST: 13,
  MEMORY_3RD_COST: 15,
} as const;
export type ExceptionTipType = (typeof ExceptionTipType)[keyof typeof ExceptionTipType];
