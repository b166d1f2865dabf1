import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";
import { mayLeave } from "#streaming/state/mayLeave.ts";

/** The window in which the workbench is seen. */
export const ownWindow = useContainerWindow ? WindowType.STREAMING_CONTAINER : WindowType.STREAMING;

/** The host signs in again, perhaps as somebody else; this window goes meanwhile. */
export async function leaveForLogin(): Promise<void> {
  if (!(await mayLeave())) return;
  openWindow({ type: WindowType.LOGIN });
  shell.post(IpcChannel.CLOSE_WINDOW, { type: ownWindow });
}
