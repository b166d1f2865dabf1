import { IsvSource } from "#common/live/isvSource.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import {
  startMultiLinkmic,
  startMultiPkLinkmic,
  startSingleLinkmic,
} from "#streaming/linkmic/startLinkmic.ts";
import { launchInteractionGame } from "#streaming/requests/gameLauncher.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";

/** Others who come into the live: people who are called, and games that viewers play. */
export const calls: Handlers = {
  [IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT]: startSingleLinkmic,
  [IpcChannel.EVENT_MULTI_LINKMIC_DOCONNECT]: startMultiLinkmic,
  [IpcChannel.EVENT_MULTI_PK_LINKMIC_DOCONNECT]: startMultiPkLinkmic,
  [IpcChannel.START_ISV](fields, message) {
    if (fields["source"] === IsvSource.GAME) launchInteractionGame(fields, message);
  },
};
