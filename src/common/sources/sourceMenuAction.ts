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
