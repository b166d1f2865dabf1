import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { flag, number, type WindowContract } from "#windows/contract.ts";

/** The voice that reads viewers' messages aloud into the programme. */
export const voiceBroadcast = {
  type: WindowType.AUDIO_PLAYOUT,
  opened: {},
  says: {
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_ENABLE]: { enable: flag },
    [IpcChannel.EVENT_AUDIO_PLAYOUT_TEST_LISTEN]: {},
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_VOLUME]: { volume: number },
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_RATE]: { rate: number },
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_PITCH]: { pitch: number },
  },
  hears: {
    /** Of every text, also of the one that is read for a trial. */
    [IpcChannel.EVENT_AUDIO_PLAYOUT_START]: {},
    [IpcChannel.EVENT_AUDIO_PLAYOUT_FINISH]: {},
    [IpcChannel.EVENT_AUDIO_PLAYOUT_LINKMIC_STATUS]: { enable: flag },
  },
} as const satisfies WindowContract;
