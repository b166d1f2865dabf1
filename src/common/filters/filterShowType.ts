/** How an editor shows a setting of a filter. */
export const FilterShowType = {
  /** One value. */
  NORMAL: 0,
  /** A value and a choice among variants. */
  LIST_CHOICE: 1,
  LIMIT_CAMERA: "camera",
  LIMIT_LVJING: "lvjing",
} as const;
export type FilterShowType = (typeof FilterShowType)[keyof typeof FilterShowType];
