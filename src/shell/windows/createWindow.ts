import { totalmem } from "node:os";

import { mapValues } from "lodash-es";

import { isPreEnvironment } from "#common/environment.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow, Rectangle } from "#platform/desktop/main/contract.ts";
import { centred, keptWithin } from "#platform/desktop/main/rectangles.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import { hostedPageRow, remoteAddress } from "#shell/windows/hostedPage.ts";
import { watchFailures } from "#shell/windows/pageFailures.ts";
import { besideOthers, planPlace, type WindowPlace } from "#shell/windows/planWindow.ts";
import { placeName, recallPlace, rememberPlace } from "#shell/windows/rememberedPlace.ts";
import { servicePage } from "#shell/windows/servicePage.ts";
import { EMPTY_PAGE, sketchOf } from "#shell/windows/sketch.ts";
import { windowBehaviours } from "#shell/windows/windowBehaviours.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import {
  type Desk,
  type PageData,
  type WindowRow,
  windowTable,
} from "#shell/windows/windowTable.ts";

/** The program lives as long as one of these is to be seen. A start may show the updater alone. */
export const LAST_WINDOW_TYPES: readonly WindowType[] = [
  WindowType.LOGIN,
  WindowType.STREAMING,
  WindowType.CLIENT_UPDATER,
];

const NO_DEVTOOLS_WINDOW_TYPES: readonly WindowType[] = [
  WindowType.STREAMING_CONTAINER,
  WindowType.SYSTEM_CONFIG,
];

/** They come by themselves, and whole. */
const UNASKED_WINDOW_TYPES: readonly WindowType[] = [
  WindowType.LOGIN,
  WindowType.STREAMING,
  WindowType.STREAMING_CONTAINER,
  WindowType.CLIENT_UPDATER,
  WindowType.CRASH_REPORT,
];

/**
 * Makes a window from its row of the table, gives it what every window has and what only its type
 * has, and loads its page. Nothing for a type without a row.
 */
export function createWindow(
  manager: WindowManager,
  type: WindowType,
  data: PageData,
): DesktopWindow | undefined {
  const { desktop, stores, userAgentSuffix, pageAddress } = manager.around;
  const row = rowOf(manager, type, data);
  if (!row) return undefined;
  const { title, resizable = true, alwaysOnTop, crossOrigin, modal, forgetsPlace } = row;
  const place = planPlace(row, data, deskOf(manager));
  const foreignAddress = type === WindowType.IFRAME_MODAL ? remoteAddress(data) : undefined;
  const name = typeof title === "function" ? title(data) : title;
  const isClicked = !row.opensHidden && !UNASKED_WINDOW_TYPES.includes(type);
  const free = forgetsPlace ? undefined : freePlace(manager, row, place, placeName(type, data));
  const parent = parentOf(manager, row, data);
  const window = desktop.createWindow({
    title: name,
    sketch: isClicked ? sketchOf(row.headline?.(data) ?? name) : undefined,
    ...(parent && centred(place, parent.bounds)),
    ...place,
    ...free,
    show: false,
    resizable: typeof resizable === "function" ? resizable(data) : resizable,
    movable: row.movable,
    alwaysOnTop,
    crossOrigin,
    modal,
    parent,
    userAgentSuffix,
    foreignPage: foreignAddress === undefined ? undefined : servicePage,
  });
  manager.register(type, window, data);
  serveWindow(manager, type, window);
  if (free)
    window.on("close", () => {
      const { normalBounds: last } = window;
      // only where the host has put it himself
      if (last.x !== free.x || last.y !== free.y)
        rememberPlace(stores.windowConfigStore, desktop.screen, placeName(type, data), last);
    });
  if (row.idKey) stores.localStore.set(row.idKey, window.id);

  // again after every reload: a page starts from nothing but these
  const pageData = { ...data, ...row.adds?.() };
  if (type !== WindowType.SHARED_PAGE_MODAL)
    window.on("entered", () =>
      tellPage(window, IpcChannel.WINDOW_ONMOUNT_ARGS, {
        pageData,
        webContentId: window.id,
        title: window.title,
      }),
    );
  if (isClicked) manager.showAtOnce(window);
  else if (!row.opensHidden) manager.showWhenPainted(window);
  const prepared = windowBehaviours[type]?.(manager, window, data);
  void manager.load(window, foreignAddress ?? pageAddress(type), prepared);
  return window;
}

/** Where a window of that type would open now. */
export function placeOf(
  manager: WindowManager,
  type: WindowType,
  data: PageData,
): WindowPlace | undefined {
  const row = rowOf(manager, type, data);
  return row && planPlace(row, data, deskOf(manager));
}

/**
 * Where the host has put it last. Else where its type opens, or over the middle of the workbench; beside the picture
 * and the other tool windows. A modal one is the only one that he can use meanwhile.
 */
function freePlace(
  manager: WindowManager,
  { modal }: WindowRow,
  place: WindowPlace,
  name: string,
): { x: number; y: number } {
  const { desktop, stores } = manager.around;
  const { screen } = desktop;
  const { workbench = screen.primary.workArea, places } = deskOf(manager);
  const chosen = recallPlace(stores.windowConfigStore, screen, name, place);
  if (chosen) return chosen;
  const usual = { ...centred(place, workbench), ...place };
  const { workArea } = screen.nearest(usual);
  const kept = keptWithin(workArea, usual);
  if (modal) return kept;
  const wished = { ...usual, ...kept };
  const isTool = (window: DesktopWindow) => {
    const other = manager.typeOf(window);
    return other !== undefined && !UNASKED_WINDOW_TYPES.includes(other);
  };
  const others = manager.getWindows().filter((each) => manager.isSeen(each) && isTool(each));
  const { pictures: picture, footer, scenes, profile } = places;
  const needed = [footer, scenes, profile].filter((each) => each !== undefined);
  const taken = others.map(({ bounds }) => bounds);
  return besideOthers(wished, { picture, needed, others: taken }, workArea);
}

/**
 * The window that the host works in: while he signs in the workbench loads unseen. When his session has ended he
 * goes on in it beside the login, and what he has open must not go with that.
 */
function frontOf(manager: WindowManager): DesktopWindow | undefined {
  const workbench = manager.getWinByType(WindowType.STREAMING);
  const login = manager.getWinByType(WindowType.LOGIN);
  return login?.isVisible && !workbench?.isVisible ? login : workbench;
}

function parentOf(
  manager: WindowManager,
  row: WindowRow,
  data: PageData,
): DesktopWindow | undefined {
  const parent = typeof row.parent === "function" ? row.parent(data) : row.parent;
  if (parent?.type === WindowType.STREAMING) return frontOf(manager);
  return parent && manager.getWinByType(parent.type, parent.selector);
}

function rowOf(manager: WindowManager, type: WindowType, data: PageData): WindowRow | undefined {
  const row = windowTable[type];
  if (type === WindowType.IFRAME_MODAL) {
    const list = manager.around.stores.commodityStore.get("commodityListUrl");
    const isOpen = list && manager.getWinByType(WindowType.IFRAME_MODAL, { url: list });
    return hostedPageRow(data, isOpen ? list : undefined);
  }
  if (row && type === WindowType.STREAMING && manager.isContainerMode)
    return {
      ...row,
      parent: { type: WindowType.STREAMING_CONTAINER },
      movable: false,
      resizable: false,
    };
  return row;
}

function deskOf(manager: WindowManager): Desk {
  const { desktop, stores } = manager.around;
  const { screen } = desktop;
  const front = frontOf(manager);
  const workbench = front?.bounds;
  const isWorkbench = manager.typeOf(front) === WindowType.STREAMING;
  const onScreen = (place: Rectangle | undefined) =>
    isWorkbench && workbench && place
      ? { ...place, x: workbench.x + place.x, y: workbench.y + place.y }
      : undefined;
  return {
    screen: screen.primary.workArea,
    workbench,
    places: mapValues(manager.workbenchPlaces, onScreen),
    workAreaAt: (point) => (point ? screen.nearest(point) : screen.primary).workArea,
    smallWindows: stores.localStore.isOn(StoreKey.IS_SUPPORT_RESIZE_WINDOW),
  };
}

/** The program ends with the notice, however the host closes it. */
function giveUpProgram(manager: WindowManager, type: WindowType, window: DesktopWindow): void {
  // the notice belongs to the workbench and stands before it; any other window would lie over it
  if (type === WindowType.STREAMING)
    window.load(new URL(EMPTY_PAGE, manager.around.pageAddress(type)).href);
  else manager.hideWindow(window);
  const notice = manager.openWindow(WindowType.CRASH_REPORT);
  notice?.once("closed", () => window.destroy());
}

/** What every window has. */
function serveWindow(manager: WindowManager, type: WindowType, window: DesktopWindow): void {
  const { log, stores } = manager.around;
  watchFailures(manager.around, window, () => {
    if (LAST_WINDOW_TYPES.includes(type)) giveUpProgram(manager, type, window);
    // its cross has gone with its page, and a modal one would keep the host from the workbench for ever
    else if (type !== WindowType.STREAMING_CONTAINER) window.destroy();
  });

  window.on("ready", () => {
    log.info("[AppWindow]DomReady", type); // its process id would cost a trace of all Chromium
    log.info("[AppWindow]systemMemoryTotal", totalmem());
    log.info("[AppWindow]memoryUsageInfo", JSON.stringify(process.memoryUsage()));
  });
  window.on("close", () => {
    log.info("[AppWindow]win close", type);
    const closed = { type, id: window.id };
    tellPage(manager.getWinByType(WindowType.STREAMING), IpcChannel.CLOSE_WINDOW, closed);
  });
  window.once("closed", () => log.info("[AppWindow]win closed", type));

  const tell = (event: WindowEvent) => tellPage(window, IpcChannel.MESSAGE_FROM_WINDOW, { event });
  window.on("maximize", () => tell(WindowEvent.EVENT_WINDOW_MAXIMIZE));
  window.on("unmaximize", () => tell(WindowEvent.EVENT_WINDOW_UNMAXIMIZE));

  const mayLookInside = isPreEnvironment(stores.localStore) || process.env["IS_QST_NET"];
  if (mayLookInside && !NO_DEVTOOLS_WINDOW_TYPES.includes(type))
    manager.keyBindings.bind(window, "Ctrl+Shift+I", (repeated) => {
      if (!repeated) window.setDeveloperTools(true);
    });
  if (window.options.movable !== false) manager.dragManager.registerDraggable(window);
}
