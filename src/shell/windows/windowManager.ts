import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";

import { usesContainerWindow } from "#common/mainWindow.ts";
import { withoutQueries } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { createWindow, LAST_WINDOW_TYPES } from "#shell/windows/createWindow.ts";
import { WindowDragManager } from "#shell/windows/dragManager.ts";
import { leave } from "#shell/windows/exitRule.ts";
import { openExternalUrl } from "#shell/windows/externalAddress.ts";
import { KeyBindings } from "#shell/windows/keyBindings.ts";
import { SHARED_SUB_PAGE_TYPES, SharedPageHost } from "#shell/windows/sharedPageHost.ts";
import { windowKey, type WindowSelector } from "#shell/windows/windowKey.ts";
import { isWindowType, WindowRegistry } from "#shell/windows/windowRegistry.ts";
import type { WindowSurroundings } from "#shell/windows/windowSurroundings.ts";
import type { PageData } from "#shell/windows/windowTable.ts";
import type { WorkbenchPlaces } from "#windows/mainContract.ts";

/** In milliseconds: so soon it is mostly known whether the program must be updated first. */
const LOGIN_WAITS = 1000;

/** In milliseconds: the next host does not wait longer for the windows of the last one. */
const CLOSE_WITHIN = 3000;

const MAIN_WINDOW_TYPES: readonly WindowType[] = [WindowType.LOGIN, WindowType.STREAMING];
const KEEP_OPEN_WINDOW_TYPES: readonly WindowType[] = [
  WindowType.STREAMING_CONTAINER,
  WindowType.STREAMING,
];

/** Opens, finds, hides and closes the program's windows, and ends the program with the last one. */
export class WindowManager extends WindowRegistry {
  readonly around: WindowSurroundings;
  readonly dragManager = new WindowDragManager();
  readonly keyBindings = new KeyBindings();
  /** The workbench in whose place the host was shown the login: it need not ask for that again. */
  behindLogin: DesktopWindow | undefined;
  /** Within its window. */
  workbenchPlaces: WorkbenchPlaces = {};
  readonly #sharedPages = new SharedPageHost(this);
  /** Shown as soon as there is something to see in them. */
  readonly #unpainted = new Set<DesktopWindow>();
  /** After a log-out no page may load with what the last host left behind. */
  #cleared: Promise<void> = Promise.resolve();
  /** Who signs in first need not wait for a service that does not answer. */
  readonly #mayShowLogin: Promise<unknown>;
  #isExiting = false;

  constructor(around: WindowSurroundings) {
    super();
    this.around = around;
    this.#mayShowLogin = Promise.race([around.mayShow, sleep(LOGIN_WAITS)]);
    around.desktop.on("open-address", (address) => {
      if (URL.canParse(address) && new URL(address).hostname === "localhost")
        this.openWindow(WindowType.IFRAME_MODAL, { url: address });
      else void openExternalUrl(around, address);
    });
  }

  /**
   * Shows the open window of that type and selector, or makes it. An open one keeps its old data.
   * The login window and the workbench take the place of everything else.
   */
  openWindow(type: string, data: PageData = {}): DesktopWindow | undefined {
    this.around.log.info(`View_SubPage_${type}`);
    if (!isWindowType(type)) return undefined;
    if (SHARED_SUB_PAGE_TYPES.includes(type)) {
      this.#sharedPages.load(type, data);
      return undefined;
    }
    const open = this.getWinByType(type, data);
    if (MAIN_WINDOW_TYPES.includes(type)) this.#makeRoomFor(type);
    if (!open) return this.createWindow(type, data);
    open.show();
    return open;
  }

  /** A new window, whatever is open. Nothing for a type that has none. */
  createWindow(type: WindowType, data: PageData = {}): DesktopWindow | undefined {
    const window = createWindow(this, type, data);
    window?.once("ready", this.around.hasStarted);
    window?.once("closed", () => {
      this.#unpainted.delete(window);
      if (LAST_WINDOW_TYPES.includes(type)) this.#detectExit();
    });
    return window;
  }

  closeWindow(type: string, selector?: WindowSelector): void {
    this.around.log.info(
      "[WindowManager]close",
      type,
      withoutQueries(windowKey(type, selector) ?? ""),
    );
    if (SHARED_SUB_PAGE_TYPES.some((shared) => shared === type)) this.#sharedPages.close();
    else this.getWinByType(type, selector)?.close();
  }

  /** Nobody sees an empty window: it comes up with its first picture. */
  showWhenPainted(window: DesktopWindow): void {
    this.#unpainted.add(window);
    window.once("ready-to-show", () => void this.#showFirst(window));
    window.once("load-failed", () => void this.#showFirst(window));
  }

  /** The host sees that his click has worked; the page takes its sketch's place. */
  showAtOnce(window: DesktopWindow): void {
    this.#unpainted.add(window);
    void this.#showFirst(window);
  }

  async #showFirst(window: DesktopWindow): Promise<void> {
    await (this.typeOf(window) === WindowType.LOGIN ? this.#mayShowLogin : this.around.mayShow);
    if (this.#unpainted.delete(window) && !window.isDestroyed) window.show();
  }

  /** Or will be, as soon as it may come up. */
  isSeen(window: DesktopWindow): boolean {
    return window.isVisible || this.#unpainted.has(window);
  }

  /** Also one that has not come up yet. */
  hideWindow(window: DesktopWindow): void {
    this.#unpainted.delete(window);
    window.hide();
  }

  /** Loads once what a log-out clears has gone and the window is prepared. */
  async load(
    window: DesktopWindow,
    address: string,
    prepared?: void | Promise<void>,
  ): Promise<void> {
    await this.#cleared;
    await prepared;
    if (!window.isDestroyed) window.load(address);
  }

  /** Closes every window and forgets the host; whoever asks for it opens the login window next. */
  logoutCloseAll(): void {
    const { desktop, log } = this.around;
    const clear = () =>
      desktop.cookies
        .clearStorage()
        .catch((error: unknown) => log.error("[WindowManager]clearStorage error", error));
    const windows = this.getWindows();
    const closed = Promise.all(windows.map((window) => once(window, "closed")));
    // what a page still asks for while it closes brings cookies back
    this.#cleared = Promise.all([clear(), Promise.race([closed, sleep(CLOSE_WITHIN)])]).then(clear);
    for (const window of windows) window.close();
  }

  openDevTools(): void {
    for (const window of this.getWindows()) window.setDeveloperTools(true);
  }

  /** The last window has gone, and the program follows it. */
  get isExiting(): boolean {
    return this.#isExiting;
  }

  get isContainerMode(): boolean {
    return usesContainerWindow(this.around.stores.localStore);
  }

  #makeRoomFor(type: WindowType): void {
    for (const window of this.getWindows()) {
      const other = this.typeOf(window);
      if (other === undefined || other === type) continue;
      if (!KEEP_OPEN_WINDOW_TYPES.includes(other)) window.close();
      else if (MAIN_WINDOW_TYPES.includes(other)) this.hideWindow(window);
    }
  }

  #detectExit(): void {
    const { log } = this.around;
    if (this.#isExiting) {
      log.info("[WindowManager]detect process exiting......");
      return;
    }
    if (
      LAST_WINDOW_TYPES.some((type) => this.getWinListByType(type).some((one) => this.isSeen(one)))
    )
      return;
    this.#isExiting = true;
    for (const window of this.getWindows()) this.hideWindow(window); // panels that stand by themselves
    void leave(this.around);
  }
}
