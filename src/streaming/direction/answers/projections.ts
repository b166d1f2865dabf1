import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { ProjectionKind } from "#common/windows/projectionKind.ts";
import {
  createCameraProjectionDisplay,
  createSceneProjectionDisplay,
  createSourceProjectionDisplay,
  destroyCameraProjection,
  destroySceneProjection,
  destroySourceProjection,
  type ProjectionPage,
  resizeSceneProjection,
  resizeSourceProjection,
  setCameraProjectionDpi,
} from "#streaming/direction/projections.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";

type Act = (page: ProjectionPage) => void;

/** The picture of a call is a scene too; the matting editor's camera is known by its scene and itself. */
function byKind(acts: { scene: Act; source: Act; camera: Act }): Act {
  return (page) => {
    const { type, id, sceneId, sourceId } = page;
    if (type === ProjectionKind.CAMERA_SOURCE && sceneId && sourceId) acts.camera(page);
    if (!id) return;
    if (type === ProjectionKind.SCENE || type === ProjectionKind.LINKMIC) acts.scene(page);
    if (type === ProjectionKind.SOURCE) acts.source(page);
  };
}

/** Windows that show a scene or a source on another screen, as they open, change and close. */
export const projections: Handlers = {
  [IpcChannel.EVENT_PROJECTION_PAGE_OPENED]: byKind({
    scene: createSceneProjectionDisplay,
    source: createSourceProjectionDisplay,
    camera: createCameraProjectionDisplay,
  }),
  [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE]: byKind({
    scene: resizeSceneProjection,
    source: resizeSourceProjection,
    camera: setCameraProjectionDpi,
  }),
  [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: byKind({
    scene: destroySceneProjection,
    source: destroySourceProjection,
    camera: destroyCameraProjection,
  }),
};
