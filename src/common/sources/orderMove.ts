/** Moves of one step or all the way in a list. */
export const OrderMove = {
  ORDER_MOVE_UP: 0,
  ORDER_MOVE_DOWN: 1,
  ORDER_MOVE_TOP: 2,
  ORDER_MOVE_BOTTOM: 3,
} as const;
export type OrderMove = (typeof OrderMove)[keyof typeof OrderMove];
