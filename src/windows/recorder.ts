import { IpcChannel } from "#common/ipcChannel.ts";
import type { StreamingState } from "#common/streamState.ts";
import { WindowType } from "#common/windowType.ts";
import type { RecorderInfo } from "#platform/media/protocol.ts";
import { flag, maybe, question, record, whole, type WindowContract } from "#windows/contract.ts";

/** Records the programme into a file, with or without a live. */
export const recorder = {
  type: WindowType.LIVE_RECORDER,
  opened: { info: maybe(record<RecorderInfo>()) },
  says: {
    [IpcChannel.EVENT_LIVE_RECORDER_INFO]: whole<RecorderInfo>(),
    [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: { recording: flag },
  },
  asks: { GET_RECORDER_INFO: question<[], RecorderInfo | undefined>() },
  shows: { [IpcChannel.EVENT_LIVE_RECORDER_STATUS]: whole<StreamingState>() },
} as const satisfies WindowContract;
