/** Moves of a source in a scene, beside or into another. */
export const SceneOrderMove = {
  ORDER_MOVE_UP: 0,
  ORDER_MOVE_DOWN: 1,
  ORDER_MOVE_TOP: 2,
  ORDER_MOVE_BOTTOM: 3,
  OVLIVE_ORDER_MOVE_GROUP_TOP: 4,
  OVLIVE_ORDER_MOVE_GROUP_BOTTOM: 5,
} as const;
export type SceneOrderMove = (typeof SceneOrderMove)[keyof typeof SceneOrderMove];
