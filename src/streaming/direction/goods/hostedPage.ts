import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";

/** A page of the service in a window of its own, in the middle of the screen. */
export function openHostedPage(
  url: string,
  title: string,
  size: { width: number; height: number },
): void {
  shell.post(IpcChannel.OPEN_WINDOW, {
    type: WindowType.IFRAME_MODAL,
    mountData: { ...size, url, innerInfo: { title } },
  });
}
