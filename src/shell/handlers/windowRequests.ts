import { isPreEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { PICTURE_PLACE } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf, withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow, Sender } from "#platform/desktop/main/contract.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { WindowSelector } from "#shell/windows/windowKey.ts";

const MAIN_WINDOWS: readonly string[] = [WindowType.LOGIN, WindowType.STREAMING];

/** The window that is to be edited next opens when the last one has gone. */
const REOPEN_AFTER = 200;

/** Pages open, steer and ask about windows by type. */
export function answerWindowRequests({
  desktop: { messages },
  windows,
  stores: { localStore },
  deepLinkGate,
  log,
}: HandlerSurroundings): void {
  const tag = "[ipc main handler]";
  const open = (sender: Sender, request: unknown) => {
    const { type, mountData } = fieldsOf(request);
    const window = windows.openWindow(String(type), { ...fieldsOf(mountData), fromId: sender.id });
    if (window?.isMinimized) window.restore();
  };
  const findByType = (payload: unknown) => windows.getWinByType(String(fieldsOf(payload)["type"]));
  /** The page's own: on a busy machine the news that it has the focus comes after its button's message. */
  const current = (sender: Sender) => sender.window ?? windows.getCurrentWin();
  /** The one that a page names, or the current one. */
  const chosen = (sender: Sender, payload: unknown): DesktopWindow | undefined => {
    const fields = fieldsOf(payload);
    if (Object.keys(fields).length === 0) return current(sender);
    const type = textOf(fields["type"]) || textOf(windows.getCurrentWinType());
    return windows.getWinByType(type, fieldsOf(fields["mapData"]));
  };
  const named = (payload: unknown): DesktopWindow | undefined => {
    const { type, mapData } = fieldsOf(payload);
    return typeof type === "string" ? windows.getWinByType(type, fieldsOf(mapData)) : undefined;
  };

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

  messages.on(IpcChannel.OPEN_WINDOW, (sender, request) => {
    const isBehindLogin = sender.window !== undefined && sender.window === windows.behindLogin;
    const type = textOf(fieldsOf(request)["type"]);
    // the host may have minimised the login by now, or closed it; and a container window that nobody
    // sees yet asks for its workbench again once he has signed in
    if (!isBehindLogin || !MAIN_WINDOWS.includes(type)) open(sender, request);
    deepLinkGate.removeAllHandle();
  });
  messages.on(IpcChannel.OPEN_SOURCE_WINDOW, (sender, request) => {
    const { type, openConfig } = fieldsOf(request);
    close(String(type));
    setTimeout(() => open(sender, openConfig), REOPEN_AFTER);
  });

  messages.on(PICTURE_PLACE, ({ window }, place) => {
    const { x, y, width, height } = fieldsOf(place);
    const lengths = { x: Number(x), y: Number(y), width: Number(width), height: Number(height) };
    if (windows.typeOf(window) === WindowType.STREAMING)
      windows.picturePlace = Object.values(lengths).every(Number.isFinite) ? lengths : undefined;
  });

  messages.on(IpcChannel.SHOW_WINDOW, (_sender, request) => {
    const window = findByType(request);
    window?.send(IpcChannel.SHOW_WINDOW, request);
    window?.show();
    log.info(tag, "SHOW_WINDOW", fieldsOf(request)["type"]);
  });
  messages.on(IpcChannel.HIDE_WINDOW, (_sender, request) => {
    const window = findByType(request);
    if (window) windows.hideWindow(window);
    window?.send(IpcChannel.HIDE_WINDOW, request);
    log.info(tag, "HIDE_WINDOW", fieldsOf(request)["type"]);
  });
  messages.on(IpcChannel.RELOAD_WINDOW, (_sender, request) => {
    log.info(tag, IpcChannel.RELOAD_WINDOW, textForLog(request));
    const { type, args } = fieldsOf(request);
    windows.getWinByType(String(type), fieldsOf(args))?.reload();
  });
  messages.on(IpcChannel.MAXIMIZE_CURRENT_WINDOW, (sender, request) => {
    const window = chosen(sender, request);
    if (window?.isMaximized) window.restore();
    else window?.maximize();
  });
  messages.on(IpcChannel.MINIMIZE_CURRENT_WINDOW, (sender, request) => {
    log.info(`${tag} MINIMIZE_CURRENT_WINDOW`);
    chosen(sender, request)?.minimize();
  });

  messages.on(IpcChannel.CLOSE_CURRENT_WINDOW, (sender) => {
    const window = current(sender);
    const type = windows.typeOf(window);
    log.info(`${tag}CLOSE_CURRENT_WINDOW`, type);
    if (type !== WindowType.STREAMING) window?.close();
  });
  messages.on(IpcChannel.CLOSE_WINDOW, ({ window }, requests) => {
    log.info(`${tag}CLOSE_WINDOW`, textForLog(requests));
    for (const request of Array.isArray(requests) ? requests : [requests]) {
      const { type, args } = fieldsOf(request);
      // it goes on loading unseen, for whoever signs in
      if (window && window === windows.behindLogin && type === windows.typeOf(window)) continue;
      if (type === undefined) {
        closeOwn(window);
        continue;
      }
      close(textOf(type), fieldsOf(args));
    }
  });
  messages.on(IpcChannel.CHANGE_WINDOW_SIZE, ({ window }, request) => {
    const { width, height } = fieldsOf(request);
    log.info(tag, IpcChannel.CHANGE_WINDOW_SIZE, JSON.stringify(request));
    if (!window || !isLength(width) || !isLength(height)) {
      log.error(tag, IpcChannel.CHANGE_WINDOW_SIZE, "no win is found.");
      return;
    }
    const least = window.minimumSize;
    window.setMinimumSize(Math.min(least.width, width), Math.min(least.height, height));
    window.setBounds({ width, height });
  });

  // the id stands for the native handle that other systems have: pages draw into windows by it
  messages.handle(IpcChannel.GET_WINDOW_HANDLE, (_sender, request) => named(request)?.id);
  messages.handle(IpcChannel.GET_WINDOW_BOUND, (_sender, request) => named(request)?.bounds);
  messages.on(IpcChannel.OPEN_DEV_TOOLS, () => windows.openDevTools());
  messages.handle(IpcChannel.GET_ENV_VARIABLES, ({ window }) => ({
    version: localStore.get(StoreKey.APP_VERSION),
    windowType: windows.typeOf(window),
    env: isPreEnvironment(localStore) ? "pre" : "prod",
  }));
}

const textForLog = (request: unknown) => withoutQueries(JSON.stringify(request) ?? "");

function isLength(value: unknown): value is number {
  return typeof value === "number" && value > 0 && Number.isFinite(value);
}
