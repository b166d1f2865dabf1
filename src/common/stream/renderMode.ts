/** What a display shows. */
export const RenderMode = {
  PREVIEW_RENDERING: 0,
  OUTPUT_RENDERING: 1,
  LINKMIC_RENDERING: 2,
  SCENE_PROJECTION: 3,
  SOURCE_PROJECTION: 4,
  PROJECTION_LINKMIC_RENDERING: 5,
  OVLIVE_D2D1_RENDERING: 6,
} as const;
export type RenderMode = (typeof RenderMode)[keyof typeof RenderMode];
