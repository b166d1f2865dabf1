import { ProjectionKind } from "#common/windows/projectionKind.ts";

/** The titles of projections that have no name of their own. */
export const PROJECTION_TITLES: Readonly<Record<ProjectionKind, string>> = {
  [ProjectionKind.SCENE]: "场景投屏",
  [ProjectionKind.SOURCE]: "元素投屏",
  [ProjectionKind.CAMERA_SOURCE]: "",
  [ProjectionKind.LINKMIC]: "连麦投屏",
};
