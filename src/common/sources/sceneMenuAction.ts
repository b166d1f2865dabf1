/** Entries of a scene's context menu. */
export const SceneMenuAction = {
  DUPLICATE: 0,
  PROJECTION: 1,
  RENAME: 2,
  REMOVE: 3,
  DRAW_SPACE: 4,
} as const;
export type SceneMenuAction = (typeof SceneMenuAction)[keyof typeof SceneMenuAction];
