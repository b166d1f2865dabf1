import { IpcChannel } from "#common/ipcChannel.ts";
import { type ProjectionKind, WindowType } from "#common/windowType.ts";
import {
  flag,
  maybe,
  number,
  record,
  text,
  value,
  whole,
  type WindowContract,
} from "#windows/contract.ts";

export interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** What a page says of the place that it keeps for a live picture. */
const place = {
  webContentId: number,
  type: value<ProjectionKind>(),
  id: maybe(text),
  /** The editor of timers keeps its picture under this key, and looks after it itself. */
  mapId: maybe(text),
} as const;

const projectionPlaces = {
  [IpcChannel.EVENT_PROJECTION_PAGE_OPENED]: { ...place, pageSize: maybe(record<PageSize>()) },
  [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE]: {
    ...place,
    pageSize: maybe(record<PageSize>()),
    dpi: maybe(number),
    isFullScreen: maybe(flag),
  },
  [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: place,
} as const;

/** Shows a scene, a source or the guests of a call, mostly on another screen. */
export const projection = {
  type: WindowType.PROJECTION_DISPLAY,
  opened: { type: value<ProjectionKind>(), id: text, name: maybe(text) },
  says: projectionPlaces,
  hears: {
    /** The picture inside has changed: tell its size again. */
    [IpcChannel.EVENT_PROJECTION_RELAYOUT]: whole(),
    /** It shows something else now, or under another name. */
    [IpcChannel.EVENT_PROJECTION_CHANGE_DATA]: {
      id: text,
      type: value<ProjectionKind>(),
      name: text,
    },
  },
} as const satisfies WindowContract;
