/** Pictures a second as plain numbers, as live settings and remote configuration give them. */
export const FpsValue = {
  FPS_VALUE_15: 15,
  FPS_VALUE_20: 20,
  FPS_VALUE_25: 25,
  FPS_VALUE_30: 30,
  FPS_VALUE_60: 60,
} as const;
export type FpsValue = (typeof FpsValue)[keyof typeof FpsValue];
