import { isPreEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { WORKBENCH_PLACES } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf, withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow, Sender } from "#platform/desktop/main/contract.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import type { WindowSelector } from "#shell/windows/windowKey.ts";
import type { RecordOf } from "#windows/contract.ts";
import type { mainContract } from "#windows/mainContract.ts";

const MAIN_WINDOWS: readonly string[] = [WindowType.LOGIN, WindowType.STREAMING];
/** All steps of signing in. */
const LOGIN_WINDOWS: readonly string[] = [WindowType.LOGIN, WindowType.LOGIN_REDIRECT];

/** The window that is to be edited next opens when the last one has gone. */
const REOPEN_AFTER = 200;

/** Pages open, steer and ask about windows by type. */
export function windowAnswers({
  windows,
  stores: { localStore },
  deepLinks,
  log,
}: HandlerSurroundings) {
  const tag = "[ipc main handler]";
  const open = (sender: Sender, { type, mountData }: Opening) => {
    const window = windows.openWindow(type, { ...mountData, fromId: sender.id });
    if (window?.isMinimized) window.restore();
  };
  /** The page's own: on a busy machine the news that it has the focus comes after its button's message. */
  const current = (sender: Sender) => sender.window ?? windows.getCurrentWin();
  /** The one that a page names, or the current one. */
  const chosen = (sender: Sender, choice: Choice): DesktopWindow | undefined =>
    Object.keys(choice).length === 0
      ? current(sender)
      : windows.getWinByType(choice.type || textOf(windows.getCurrentWinType()), choice.mapData);
  const named = ({ type, mapData }: Choice): DesktopWindow | undefined =>
    type === undefined ? undefined : windows.getWinByType(type, mapData);

  const close = (type: string, selector?: WindowSelector) => {
    // it edits what the source editor shows
    if (type === WindowType.SOURCE_EDIT) windows.closeWindow(WindowType.MATTING_EDIT);
    windows.closeWindow(type, selector);
  };
  const closeOwn = (window: DesktopWindow | undefined) => {
    const type = windows.typeOf(window);
    // one that was prepared ahead is the host of whatever it shows
    if (type === WindowType.SHARED_PAGE_MODAL) windows.closeWindow(type);
    else window?.close();
    if (type === WindowType.SOURCE_EDIT) windows.closeWindow(WindowType.MATTING_EDIT);
  };

  return {
    [IpcChannel.OPEN_WINDOW](request, sender) {
      const isBehindLogin = sender.window !== undefined && sender.window === windows.behindLogin;
      // the host may have minimised the login by now, or closed it; and a container window that nobody
      // sees yet asks for its workbench again once he has signed in
      if (!isBehindLogin || !MAIN_WINDOWS.includes(request.type)) open(sender, request);
      // the live that a link has named waits for who signs in; another window is another wish
      if (!LOGIN_WINDOWS.includes(request.type)) deepLinks.gate.removeAllHandle();
    },
    [IpcChannel.OPEN_SOURCE_WINDOW]({ type, openConfig }, sender) {
      close(type);
      setTimeout(() => open(sender, openConfig), REOPEN_AFTER);
    },
    [WORKBENCH_PLACES](places, { window }) {
      if (windows.typeOf(window) === WindowType.STREAMING) windows.workbenchPlaces = places;
    },

    [IpcChannel.SHOW_WINDOW](request) {
      const window = windows.getWinByType(request.type);
      tellPage(window, IpcChannel.SHOW_WINDOW, request);
      window?.show();
      log.info(tag, "SHOW_WINDOW", request.type);
    },
    [IpcChannel.HIDE_WINDOW](request) {
      const window = windows.getWinByType(request.type);
      if (window) windows.hideWindow(window);
      tellPage(window, IpcChannel.HIDE_WINDOW, request);
      log.info(tag, "HIDE_WINDOW", request.type);
    },
    [IpcChannel.RELOAD_WINDOW](request) {
      log.info(tag, IpcChannel.RELOAD_WINDOW, textForLog(request));
      windows.getWinByType(request.type, request.args)?.reload();
    },
    [IpcChannel.MAXIMIZE_CURRENT_WINDOW](choice, sender) {
      const window = chosen(sender, choice);
      if (window?.isMaximized) window.restore();
      else window?.maximize();
    },
    [IpcChannel.MINIMIZE_CURRENT_WINDOW](choice, sender) {
      log.info(`${tag} MINIMIZE_CURRENT_WINDOW`);
      chosen(sender, choice)?.minimize();
    },

    [IpcChannel.CLOSE_CURRENT_WINDOW](_, sender) {
      const window = current(sender);
      const type = windows.typeOf(window);
      log.info(`${tag}CLOSE_CURRENT_WINDOW`, type);
      if (type !== WindowType.STREAMING) window?.close();
    },
    [IpcChannel.CLOSE_WINDOW]([requests], { window }) {
      log.info(`${tag}CLOSE_WINDOW`, textForLog(requests));
      for (const { type, args } of [requests].flat()) {
        // it goes on loading unseen, for whoever signs in
        if (window && window === windows.behindLogin && type === windows.typeOf(window)) continue;
        if (type === undefined) closeOwn(window);
        else close(type, args);
      }
    },
    [IpcChannel.CHANGE_WINDOW_SIZE](size, { window }) {
      const { width, height } = size;
      log.info(tag, IpcChannel.CHANGE_WINDOW_SIZE, JSON.stringify(size));
      if (!window || width <= 0 || height <= 0) {
        log.error(tag, IpcChannel.CHANGE_WINDOW_SIZE, "no win is found.");
        return;
      }
      const least = window.minimumSize;
      window.setMinimumSize(Math.min(least.width, width), Math.min(least.height, height));
      window.setBounds({ width, height });
    },

    // the id stands for the native handle that other systems have: pages draw into windows by it
    [IpcChannel.GET_WINDOW_HANDLE]: (choice) => named(choice)?.id,
    [IpcChannel.GET_WINDOW_BOUND]: (choice) => named(choice)?.bounds,
    [IpcChannel.OPEN_DEV_TOOLS]: () => windows.openDevTools(),
    [IpcChannel.GET_ENV_VARIABLES]: (_, { window }) => ({
      version: localStore.get(StoreKey.APP_VERSION),
      windowType: windows.typeOf(window),
      env: isPreEnvironment(localStore) ? "pre" : "prod",
    }),
  } satisfies MainAnswers;
}

type Says = (typeof mainContract)["says"];
type Opening = RecordOf<Says[typeof IpcChannel.OPEN_WINDOW]>;
type Choice = RecordOf<Says[typeof IpcChannel.MAXIMIZE_CURRENT_WINDOW]>;

const textForLog = (request: unknown) => withoutQueries(JSON.stringify(request) ?? "");
