import { IpcChannel } from "#common/ipcChannel.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { endProjection, placeProjection } from "#streaming/direction/projections.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { projection } from "#windows/projection.ts";

/** Windows that show a scene or a source, as they open, change and close. */
export const projectionAnswers = answersTo(projection, {
  says: {
    [IpcChannel.EVENT_PROJECTION_PAGE_OPENED](page, window) {
      if (isOurs(page.type)) placeProjection(page, window);
    },
    [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE](page, window) {
      if (isOurs(page.type)) placeProjection(page, window);
    },
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]({ type, mapId }, window) {
      if (isOurs(type) && !mapId) endProjection(window.id);
    },
  },
  meanwhile: {
    [IpcChannel.EVENT_PROJECTION_PAGE_OPENED]: "kept",
    [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE]: "kept",
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: "kept",
  },
});

/** Guests of a call are shown by those who have the call. */
const isOurs = (type: ProjectionKind) =>
  type === ProjectionKind.SCENE || type === ProjectionKind.SOURCE;
