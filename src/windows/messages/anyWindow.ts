import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { Font } from "#platform/media/protocol.ts";
import {
  flag,
  list,
  maybe,
  number,
  question,
  record,
  type RecordOf,
  relayed,
  text,
  value,
  whole,
} from "#windows/contract.ts";

type Values = Readonly<Record<string, unknown>>;

/** Words to the host, and to the service's statistics. */
export const notices = {
  says: {
    [IpcChannel.SHOW_TOAST]: { status: maybe(text), content: text },
    [IpcChannel.SEND_YQ_LOG]: { info: record<Values>(), type: maybe(text), needLive: maybe(flag) },
  },
} as const;

/** A window's page is there and listens. The workbench's says so, too, when it comes back: then they repeat it. */
export const arrival = {
  /** Its type. */
  pageName: text,
  /** What it wants to be told of what it shows. */
  events: list<string>(),
  /** What it was opened with. */
  pageData: record<Values>(),
} as const;
export type Arrival = RecordOf<typeof arrival>;

/** What a host opens from the title bar, a tool box, the keyboard or a page of the service. */
export const wishes = {
  says: {
    [IpcChannel.SHOW_TOAST]: relayed<{ status?: unknown; content?: unknown }>(),
    [IpcChannel.SHOW_CONFIRM]: relayed<{ confirmData?: Values }>(),
    [IpcChannel.EVENT_CREATE_SOURCE]: relayed(),
    [IpcChannel.EVENT_OPEN_VOLCONTROL_DETAIL_PAGE]: relayed(),
    [IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN]: relayed(),
    [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN]: relayed(),
    [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE]: relayed(),
    [IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN]: relayed<{ mountData?: unknown }>(),
    [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE]: relayed<{ mountData?: unknown }>(),
    [IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN]: relayed<{
      source?: unknown;
      type?: unknown;
      mountData?: unknown;
    }>(),
  },
  hears: {
    [IpcChannel.HIDE_CONFIRM]: whole<{ confirm: unknown; timestamp: unknown }>(),
  },
} as const;

const meter = { windowHandle: value<unknown>(), type: number };

/** The workbench answers these, too, and no window of ours says them. */
export const unsaid = {
  says: {
    /** News of the service, for pages that hear of it first. */
    [IpcChannel.EVENT_INFOCARD_DATA]: { info: record<Values>() },
    [IpcChannel.EVENT_PASTER_REAL]: { info: record<Values>() },
    /** A film on the disk that plays once over everything. */
    [IpcChannel.CREATE_DISPOSABLE_MEDIA_SOURCE]: { url: text, name: text },
    /** The countdown that is painted as a picture. */
    [IpcChannel.EVENT_TIMER_SOURCE]: { config: record<Values>() },
    [WindowEvent.EVENT_CAMERA_RECORD_UPLOAD]: { taskId: text, taskParams: value<unknown>() },
    /** Settings under the engine's own names. */
    [IpcChannel.EVENT_UPDATE_NATIVE_STREAM_SETTING]: whole<Values>(),
    /** Level meters that the engine draws into a window. */
    [IpcChannel.EVENT_START_NATIVE_RENDER]: { ...meter, params: text, dpi: number },
    [IpcChannel.EVENT_UPDATE_NATIVE_RENDER]: { ...meter, params: text, dpi: number },
    [IpcChannel.EVENT_END_NATIVE_RENDER]: meter,
  },
  asks: {
    INSTALL_TEXT_FONT: question<
      [fonts: readonly Font[]],
      { success: boolean; fontList?: readonly Font[] }
    >(),
  },
} as const;
