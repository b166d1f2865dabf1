import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { number, record, type WindowContract } from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";

/** A sound of the board, ready to be played. */
export interface PlayedSound {
  /** Path of the file. */
  readonly url: string;
  readonly name: string;
  /** Place on the board. */
  readonly index: number;
  /** Seconds. */
  readonly length: number;
}

/** A board of short sounds for the live; one is heard at a time. */
export const ambientSounds = {
  type: WindowType.ATMOSPHERE_AUDIO_MATERIAL,
  opened: {},
  says: {
    /** Goes on where it was paused, when it is the same file. */
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_DOPLAY]: { item: record<PlayedSound>() },
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_PAUSE]: {},
    ...notices.says,
  },
  shows: {
    /** This one is heard. */
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START]: { currentIndex: number },
    /** Nothing is heard, and this one was the last. */
    [IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_FINISH]: { currentIndex: number },
  },
} as const satisfies WindowContract;
