import { WindowType } from "#common/windowType.ts";
import { closeWindow, openWindow } from "#renderer/base/otherWindows.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";
import { mayLeave } from "#streaming/state/mayLeave.ts";

/** The workbench's own window: pictures are drawn into it, also where another one carries it. */
export const ownWindow = { type: WindowType.STREAMING };

/** The host signs in again, perhaps as somebody else; this window goes meanwhile, with what carries it. */
export async function leaveForLogin(): Promise<void> {
  if (!(await mayLeave())) return;
  openWindow({ type: WindowType.LOGIN });
  closeWindow(useContainerWindow ? { type: WindowType.STREAMING_CONTAINER } : ownWindow);
}
