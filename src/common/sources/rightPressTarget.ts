/** What a context menu is asked for. */
export const RightPressTarget = {
  SOURCE_RIGHT_PRESS: 0,
  SCENE_RIGHT_PRESS: 1,
} as const;
export type RightPressTarget = (typeof RightPressTarget)[keyof typeof RightPressTarget];
