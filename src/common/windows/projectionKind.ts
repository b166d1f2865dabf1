/** What a projection window shows; the projection titles are keyed by it. */
export const ProjectionKind = {
  SCENE: "scene",
  SOURCE: "source",
  CAMERA_SOURCE: "cameraSource",
  LINKMIC: "linkmic",
} as const;
export type ProjectionKind = (typeof ProjectionKind)[keyof typeof ProjectionKind];
