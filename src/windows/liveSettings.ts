import { IpcChannel } from "#common/ipcChannel.ts";
import type { GlobalStreamSetting } from "#common/streamSettings.ts";
import { WindowType } from "#common/windowType.ts";
import {
  flag,
  maybe,
  question,
  record,
  text,
  whole,
  type WindowContract,
} from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";

/** How the live is streamed. */
export const liveSettings = {
  type: WindowType.GLOBAL_STREAM_SETTING,
  opened: {
    settings: record<GlobalStreamSetting>(),
    /** Whatever rate the host chooses, the service has him stream at 25 pictures a second. */
    isHeldAt25: flag,
  },
  says: {
    /** Only what has changed. */
    [IpcChannel.EVENT_CACHE_STREAM_SETTING]: whole<Partial<GlobalStreamSetting>>(),
    /** Whether looks are taken off the cameras while goods are shown. */
    [IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]: whole<boolean>(),
    ...notices.says,
  },
  asks: {
    SHARE_DATA: question<[name: "generalPrompt"], Readonly<Record<string, object | undefined>>>(),
  },
  hears: {
    [IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]: {
      enabled: flag,
      success: maybe(flag),
      msg: maybe(text),
    },
  },
} as const satisfies WindowContract;
