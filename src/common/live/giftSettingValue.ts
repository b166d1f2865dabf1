/** Setting values of the host's gift settings; EFFECTS chosen turns the gift effect video on. */
export const GiftSettingValue = {
  EFFECTS: "effects",
  PCG: "pcg",
  CONTRIBUTION: "contribution",
} as const;
export type GiftSettingValue = (typeof GiftSettingValue)[keyof typeof GiftSettingValue];
