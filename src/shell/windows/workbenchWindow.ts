/*
 * Ties the workbench window to the frame that carries it. The frame is the container window in
 * container mode, or else the workbench window itself; its moves and resizes set the workbench's
 * bounds where there is a container, and its resizes are passed on to the page as messages.
 * Showing the window closes both login windows. The returned promise ends when the login cookies
 * are restored or when the failure to do so has been logged, so a caller that waits for it is not
 * stopped by that failure.
 */
import { throttle } from "lodash-es";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow, WindowEvents } from "#platform/desktop/main/contract.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import type { PageData } from "#shell/windows/windowTable.ts";

/** Milliseconds: between two notices of a resize, and until a maximised window has settled. */
const RESIZE_EVERY = 50;
const SETTLED = 100;

/**
 * The workbench tells its page about its size. In container mode it lies in a window of its own that
 * carries it about; that one is the frame then.
 */
export function serveWorkbench(
  manager: WindowManager,
  window: DesktopWindow,
  { startTime }: PageData,
): Promise<void> {
  const { log, sendEvent, restoreLoginCookies } = manager.around;
  const { isContainerMode } = manager;
  const container = isContainerMode
    ? manager.getWinByType(WindowType.STREAMING_CONTAINER)
    : undefined;
  const frame = container ?? window;

  const follow = () => {
    // The two windows can close at different times, so bounds are read and set only while both
    // exist. Without a container there is nothing to follow.
    if (!container || container.isDestroyed || window.isDestroyed) return;
    log.info("[streamingWindow]parentWinBounds", container.bounds);
    window.setBounds(container.bounds);
  };
  // lodash runs the first call at once and the last one after the wait: events at 0, 20 and 40 ms
  // give runs at 0 and 50. The bounds are set before the page is told.
  const resizing = throttle(() => {
    log.info("[streamingWindow]resize");
    follow();
    tellPage(window, IpcChannel.WINDOW_SIZE_CHANGED, {});
  }, RESIZE_EVERY);
  const settled = () => {
    log.info("[streamingWindow]resize done");
    tellPage(window, IpcChannel.WINDOW_SIZE_DONE, {});
  };
  const settledSoon = () => setTimeout(settled, SETTLED);
  const watch = (event: keyof WindowEvents, listener: () => void) => {
    frame.on(event, listener);
    // A container can outlive the workbench, so the listeners must leave it when this window
    // closes.
    window.once("closed", () => frame.off(event, listener));
  };
  watch("move", follow);
  watch("resize", resizing);
  watch("resized", settled);
  watch("maximize", settledSoon);
  watch("unmaximize", settledSoon);

  window.on("show", () => {
    manager.closeWindow(WindowType.LOGIN_REDIRECT);
    manager.closeWindow(WindowType.LOGIN);
  });
  window.on("ready", () => {
    sendEvent("streaming_page_loaded", { et: "EXP", isNativeRenderDegrade: isContainerMode });
    // No move or resize may have come yet, so the container's bounds are taken over here as well.
    follow();
  });
  if (typeof startTime === "number") logStart(manager, window, startTime);
  return restoreLoginCookies().catch((error: unknown) =>
    log.error("[streamingWindow]restoreLoginCookies", error),
  );
}

function logStart({ around }: WindowManager, window: DesktopWindow, startTime: number): void {
  const { log } = around;
  const sinceStart = () => Date.now() - startTime;
  log.info(`Perf_Time_AppStartup_Streaming_Start_${sinceStart()}`);
  window.once("loaded", () => log.info(`Perf_Time_AppStartup_Streaming_End_${sinceStart()}`));
}
