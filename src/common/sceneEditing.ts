/** Entries of the transform menu. */
export const TransformAction = {
  EDIT_TRANSFORM: 0,
  COPY_TRANSFORM: 1,
  PASTE_TRANSFORM: 2,
  RESET_TRANSFORM: 3,
  ROTATE_90CW: 4,
  OVLIVB_ROTATE_90CCW: 5,
  ROTATE_180: 6,
  FLIP_HORIZONTAL: 7,
  FLIP_VERTICAL: 8,
  FIT_SCREEN: 9,
  STRETCH_SCREEN: 10,
  CENTER_SCREEN: 11,
  VERTICAL_CENTER: 12,
  HORIZONTAL_CENTER: 13,
} as const;
export type TransformAction = (typeof TransformAction)[keyof typeof TransformAction];

/** Moves of one step or all the way in a list. */
export const OrderMove = {
  ORDER_MOVE_UP: 0,
  ORDER_MOVE_DOWN: 1,
  ORDER_MOVE_TOP: 2,
  ORDER_MOVE_BOTTOM: 3,
} as const;
export type OrderMove = (typeof OrderMove)[keyof typeof OrderMove];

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

/** Where in the source list something was dropped. */
export const DropPosition = {
  TOP: 0,
  BOTTOM: 1,
  MORE_RANGE_TOP: 2,
  MORE_RANGE_BOTTOM: 3,
} as const;
export type DropPosition = (typeof DropPosition)[keyof typeof DropPosition];

/** Where an arrow key moves the selected source. */
export const NudgeDirection = {
  MOVE_UP: 0,
  MOVE_DOWN: 1,
  MOVE_LEFT: 2,
  MOVE_RIGHT: 3,
} as const;
export type NudgeDirection = (typeof NudgeDirection)[keyof typeof NudgeDirection];

/** What a context menu is asked for. */
export const RightPressTarget = {
  SOURCE_RIGHT_PRESS: 0,
  SCENE_RIGHT_PRESS: 1,
} as const;
export type RightPressTarget = (typeof RightPressTarget)[keyof typeof RightPressTarget];

/** Entries of a scene's context menu. */
export const SceneMenuAction = {
  DUPLICATE: 0,
  PROJECTION: 1,
  RENAME: 2,
  REMOVE: 3,
  DRAW_SPACE: 4,
} as const;
export type SceneMenuAction = (typeof SceneMenuAction)[keyof typeof SceneMenuAction];

/** Entries of a source's context menu. */
export const SourceMenuAction = {
  RENAME: 0,
  DELETE: 1,
  FILTER: 2,
  SETTINGS: 3,
  TRANSFORM: 4,
  SCALE_FILTERING: 5,
  DEINTERLACING: 6,
  PROJECTION: 7,
  CREATE_GROUP: 8,
  DISMISS_GROUP: 9,
  DELETE_GROUP: 10,
  SCENE_PROJECTION: 11,
} as const;
export type SourceMenuAction = (typeof SourceMenuAction)[keyof typeof SourceMenuAction];
