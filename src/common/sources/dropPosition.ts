/** Where in the source list something was dropped. */
export const DropPosition = {
  TOP: 0,
  BOTTOM: 1,
  MORE_RANGE_TOP: 2,
  MORE_RANGE_BOTTOM: 3,
} as const;
export type DropPosition = (typeof DropPosition)[keyof typeof DropPosition];
