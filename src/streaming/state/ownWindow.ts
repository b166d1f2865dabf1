import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";

/** The window in which the workbench is seen. */
export const ownWindow = useContainerWindow ? WindowType.STREAMING_CONTAINER : WindowType.STREAMING;

/** The host signs in again, perhaps as somebody else; this window goes meanwhile. */
export function leaveForLogin(): void {
  openWindow({ type: WindowType.LOGIN });
  shell.post(IpcChannel.CLOSE_WINDOW, { type: ownWindow });
}
