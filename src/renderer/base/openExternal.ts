import { IpcChannel } from "#common/ipcChannel.ts";
import { shell } from "#platform/desktop/page/shell.ts";

/** Opens an address in the system's own browser. */
export function openExternal(url: string): void {
  shell.post(IpcChannel.OPEN_URL_EXTERNAL, { url });
}
