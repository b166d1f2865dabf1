/**
 * Screen type of the green-screen filter; the settings of BLUE and OTHER carry the prefixes "1_"
 * and "2_".
 */
export const GreenScreenKind = {
  GREEN: 0,
  BLUE: 1,
  OTHER: 2,
} as const;
export type GreenScreenKind = (typeof GreenScreenKind)[keyof typeof GreenScreenKind];
