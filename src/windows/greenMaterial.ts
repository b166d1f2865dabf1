import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { maybe, text, type WindowContract } from "#windows/contract.ts";
import { greenChanges } from "#windows/messages/green.ts";

/** Pictures for behind a green screen: the service's, and the host's own. */
export const greenMaterial = {
  type: WindowType.GREEM_MATERIAL,
  opened: { titleName: maybe(text) },
  says: { [IpcChannel.EVENT_GREEN_BG]: greenChanges[IpcChannel.EVENT_GREEN_BG] },
} as const satisfies WindowContract;
