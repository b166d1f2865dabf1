import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { host } from "#platform/desktop/page/host.ts";

/** Opens an address in the system's own browser. */
export function openExternal(url: string): void {
  host.post(IpcChannel.OPEN_URL_EXTERNAL, { url });
}
