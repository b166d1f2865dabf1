/** Source of a start request for an interactive package. */
export const IsvSource = {
  GAME: "game",
} as const;
export type IsvSource = (typeof IsvSource)[keyof typeof IsvSource];
