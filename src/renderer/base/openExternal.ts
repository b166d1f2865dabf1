import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";

/** Opens an address in the system's own browser. */
export function openExternal(url: string): void {
  tellMain(IpcChannel.OPEN_URL_EXTERNAL, { url });
}
