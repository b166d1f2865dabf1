/** What a PK counts. */
export const PkScoreType = {
  ADD_TO_CART: 1,
  THUMB_UP: 2,
  AWARD: 4,
  MULTI_PK: 5,
} as const;
export type PkScoreType = (typeof PkScoreType)[keyof typeof PkScoreType];
