import { IpcChannel } from "#common/ipcChannel.ts";
import { IsvSource } from "#common/live.ts";
import { launchInteractionGame } from "#streaming/live/games/launchInteractionGame.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";

/** Games that viewers play. */
export const calls: Handlers = {
  [IpcChannel.START_ISV](fields, message) {
    if (fields["source"] === IsvSource.GAME) void launchInteractionGame(fields, message);
  },
};
