import { IpcChannel } from "#common/ipcChannel.ts";
import type { Piece } from "#common/sound.ts";
import { WindowType } from "#common/windowType.ts";
import { number, record, type WindowContract } from "#windows/contract.ts";

/** The host's playlist. The workbench plays it, also while this window is closed. */
export const musicPlayer = {
  type: WindowType.AUDIO_PLAYER,
  opened: {},
  says: {
    /** From the beginning; an empty `url` stops the music. */
    [IpcChannel.EVENT_AUDIO_PLAYER_DOPLAY]: { item: record<Pick<Piece, "url">>() },
    /** The list is empty: the source goes too. */
    [IpcChannel.EVENT_AUDIO_PLAYER_DELETE]: {},
  },
  shows: {
    /** Place in the stored list; none is heard at -1. */
    [IpcChannel.EVENT_AUDIO_PLAYER_UPDATE_SECONDS]: { seconds: number, currentIndex: number },
  },
} as const satisfies WindowContract;
