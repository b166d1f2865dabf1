import type { GlobalStreamSetting } from "#common/stream/defaultGlobalSetting.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { whole, type WindowContract } from "#windows/contract.ts";

/** How the live is streamed. */
export const liveSettings = {
  type: WindowType.GLOBAL_STREAM_SETTING,
  says: {
    /** Settings of the engine itself, by its own names. */
    [IpcChannel.EVENT_UPDATE_NATIVE_STREAM_SETTING]: whole<Readonly<Record<string, unknown>>>(),
    /** Only what has changed. */
    [IpcChannel.EVENT_CACHE_STREAM_SETTING]: whole<Partial<GlobalStreamSetting>>(),
  },
} as const satisfies WindowContract;
