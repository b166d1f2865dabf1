import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import {
  type Fields,
  maybe,
  number,
  record,
  text,
  value,
  whole,
  type WindowContract,
} from "#windows/contract.ts";

/** What a viewer said or did, for the voice that reads it out. */
export interface SpokenText {
  /** The same message comes from several places and is read once. An empty id is never known. */
  readonly messageId: string;
  readonly nickName: string;
  readonly content: string;
  /** A `MessageKind`. */
  readonly type: number;
  /** Milliseconds since 1970, 0 when it is not known. */
  readonly timestamp: number;
}

/**
 * Panels of the live room that the host has moved out of the workbench. Each shows a page module of the
 * service and tells the workbench, which hides its own copy meanwhile.
 */
const says = {
  /** The window is there, with that panel. */
  [IpcChannel.OPEN_WINDOW]: {
    windowType: value<WindowType>(),
    params: maybe(record<object>()),
    webContentId: maybe(number),
  },
  /** The host has changed how the panel looks. */
  [IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING]: {
    windowType: value<WindowType>(),
    params: record<object>(),
    webContentId: maybe(number),
  },
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_TEXT]: { info: record<SpokenText>() },
} as const satisfies Record<string, Fields>;

const opened = { userId: maybe(text), liveId: maybe(text) };

const panel = (type: WindowType) => ({ type, opened, says }) as const satisfies WindowContract;

export const commentPanel = panel(WindowType.COMMENT_PAGE);
export const audiencePanel = panel(WindowType.ACTIVE_USER_PAGE);
export const giftPanel = panel(WindowType.REWARD_DETAIL);
export const rankPanel = panel(WindowType.REWARD_RANK);

/** One viewer. The window that is open shows the next one too. */
export const viewerPanel = {
  type: WindowType.ACTIVE_USER_DETAIL_PAGE,
  opened: {
    userId: maybe(text),
    params: record<{ userInfo?: { userNickname?: string }; liveId?: string; theme?: string }>(),
  },
  says,
  hears: {
    [IpcChannel.EVENT_UPDATE_MICRO_MODULE_SETTING]: whole<{ params?: object }>(),
  },
} as const satisfies WindowContract;
