/** The colour that a green-screen filter takes out. */
export const GreenScreenColor = {
  GREEN: "green",
  BLUE: "blue",
  OTHER: "other",
} as const;
export type GreenScreenColor = (typeof GreenScreenColor)[keyof typeof GreenScreenColor];
