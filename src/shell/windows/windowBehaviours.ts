import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { Display, DesktopWindow } from "#platform/desktop/main/contract.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import { serveHostedPage } from "#shell/windows/hostedPageWindow.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import type { PageData } from "#shell/windows/windowTable.ts";
import { serveWorkbench } from "#shell/windows/workbenchWindow.ts";

type Behaviour = (
  manager: WindowManager,
  window: DesktopWindow,
  data: PageData,
) => void | Promise<void>;

/** What only windows of one type do. The page is loaded after what it returns. */
export const windowBehaviours: Partial<Record<WindowType, Behaviour>> = {
  [WindowType.LOGIN]({ around: { log, stores } }, window, data) {
    const { localStore } = stores;
    localStore.delete(StoreKey.APP_START_TIME);
    log.info("[createLoginWindow]", "props", data);
    window.once("ready", () => {
      log.info("[login] dom ready");
      localStore.set(StoreKey.LOGIN, true);
    });
    window.once("closed", () => {
      log.info("[Login]login window closed");
      localStore.set(StoreKey.LOGIN, false);
    });
  },
  [WindowType.STREAMING]: serveWorkbench,
  [WindowType.STREAMING_CONTAINER](manager, window) {
    const workbench = () => manager.getWinByType(WindowType.STREAMING);
    window.on("show", () => workbench()?.show());
    window.on("hide", () => workbench()?.hide());
  },
  [WindowType.IFRAME_MODAL]: serveHostedPage,
  [WindowType.PROJECTION_DISPLAY](manager, window) {
    tellOfOtherDisplay(manager, window);
    bindFullScreenKeys(manager, window);
  },
  [WindowType.MATTING_EDIT]: tellOfOtherDisplay,
};

/** A picture is drawn at the display's own resolution. */
function tellOfOtherDisplay({ around }: WindowManager, window: DesktopWindow): void {
  const displayNow = () => around.desktop.screen.matching(window.bounds);
  let shown = displayNow();
  window.on("move", () => {
    const display = displayNow();
    if (isSameDisplay(shown, display)) return;
    shown = display;
    tellPage(window, IpcChannel.WINDOW_SIZE_CHANGED, {});
  });
}

function isSameDisplay(a: Display, b: Display): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

/** Each key is the page's own while it would change nothing. */
function bindFullScreenKeys({ keyBindings }: WindowManager, window: DesktopWindow): void {
  const bind = (key: string, fullScreen: boolean) =>
    keyBindings.bind(window, key, () => {
      window.setFullScreen(fullScreen);
    });
  let end = bind("f11", true);
  const changed = (fullScreen: boolean) => {
    end();
    end = fullScreen ? bind("escape", false) : bind("f11", true);
    tellPage(window, IpcChannel.MESSAGE_FROM_WINDOW, {
      event: WindowEvent.EVENT_WINDOW_FULLSCREEN,
      payload: fullScreen,
    });
  };
  window.on("enter-full-screen", () => changed(true));
  window.on("leave-full-screen", () => changed(false));
}
