import { EventEmitter } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";

import type { Chromium, Session } from "#platform/desktop/main/chromium.ts";
import type { Display, Rectangle } from "#platform/desktop/main/contract.ts";
import { BACKGROUND, CONTROLLER } from "#platform/desktop/main/extension.ts";
import type { WindowSystem } from "#platform/desktop/main/windowSystem.ts";

/**
 * One running Chromium: opens windows and the page without a window, and says what happens to them.
 * Nothing opens in it but through here.
 */
export interface NativeWindow {
  session: Session;
  /** Chromium's number of the window. */
  windowId: number;
  /** The window system's. */
  systemId: number | undefined;
  /** Completes when its page's process has died. Such a page may answer nothing for ever. */
  died: Promise<unknown>;
}

export interface BrowserEvents {
  /** The window's bounds or state have changed; ask for them. */
  moved: [windowId: number];
  /** No window of ours has the focus when there is no id. */
  focused: [windowId: number | undefined];
  crashed: [targetId: string, reason: string, exitCode: number];
  closed: [targetId: string];
  /** A display was plugged in or out, or has another size; ask for them. */
  "displays-changed": [];
  /** The page without a window has died and can be opened again. */
  "background-lost": [];
}

/**
 * The place of a window that nobody is to see yet. On a busy machine it can be on the screen for a picture
 * before it is parked: white, so it is a speck in the corner until then.
 */
const UNSEEN: Rectangle = { x: 0, y: 0, width: 16, height: 16 };
/** The page that was opened last has the machine for itself until then. */
const SPARE_AFTER = 1500;
/** Chromium's animated steps are no positions; the state it has afterwards counts. */
const SETTLED = 60;
/** The part of an X11 id that all windows of one program share. */
const SYSTEM_CLIENT = ~0x1fffff;
const SYSTEM_WINDOW_WITHIN = 5000;
/** False until the page is loaded; it fails where Chromium shows an error in its place. */
const HAS_WINDOWS = `if (location.protocol === "chrome-error:") throw new Error(document.title);
  Boolean(globalThis.chrome?.windows)`;

export class Browser extends EventEmitter<BrowserEvents> {
  readonly chromium: Chromium;
  readonly #extension: string;
  readonly #system: WindowSystem | undefined;
  readonly #emptyPage: string | undefined;
  #extensionId = "";
  /** By what our windows' ids are known, once one of them is sure to be ours. */
  #systemClient: number | undefined;
  #controller: Session | undefined;
  #background: Session | undefined;
  #born: ((session: Session) => void) | undefined;
  #opening: Promise<unknown> = Promise.resolve();
  /** Made ahead: a host who presses a button sees its window at once. */
  #spare: NativeWindow | undefined;
  /** Its page, also while it is being made. */
  #sparePage: string | undefined;
  #sparing: NodeJS.Timeout | undefined;
  readonly #settling = new Map<number, NodeJS.Timeout>();

  /** `emptyPage`: what a window shows that waits for its use. */
  constructor(
    chromium: Chromium,
    extension: string,
    system: WindowSystem | undefined,
    emptyPage?: string,
  ) {
    super();
    this.#emptyPage = emptyPage;
    this.chromium = chromium;
    this.#extension = extension;
    this.#system = system;
  }

  /** Request hooks must be in place before: they hold only for documents loaded after them. */
  async start(): Promise<void> {
    const { browser } = this.chromium;
    browser.on("Target.attachedToTarget", ({ sessionId, targetInfo, waitingForDebugger }) => {
      if (targetInfo.type !== "page" || !waitingForDebugger) return; // we attached it ourselves
      const session = this.chromium.session(sessionId);
      if (this.#born) this.#born(session);
      else refuse(session);
    });
    browser.on("Target.targetCrashed", ({ targetId, status, errorCode }) => {
      if (targetId === this.#controller?.targetId) this.#extensionDied().catch(() => {}); // Chromium has ended, and its restart follows
      else if (targetId === this.#sparePage) this.#dropSpare(targetId);
      else this.emit("crashed", targetId, status, errorCode);
    });
    browser.on("Target.targetDestroyed", ({ targetId }) => {
      if (this.#sparePage === targetId) this.#sparePage = this.#spare = undefined;
      this.emit("closed", targetId);
    });
    await Promise.all([
      browser.send("Target.setDiscoverTargets", { discover: true }),
      browser.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: "page" }, { exclude: true }],
      }),
      this.#loadExtension(),
    ]);
  }

  get extensionOrigin(): string {
    return `chrome-extension://${this.#extensionId}`;
  }

  async displays(): Promise<Display[]> {
    const found = await this.#control(`chrome.system.display.getInfo().then((displays) =>
      displays.sort((a, b) => b.isPrimary - a.isPrimary).map(({ id, bounds, workArea, rotation }) =>
        ({ id: Number(id), bounds: rectangle(bounds), workArea: rectangle(workArea), rotation,
           scaleFactor: devicePixelRatio })));
      function rectangle({ left, top, width, height }) { return { x: left, y: top, width, height }; }`);
    return found as Display[];
  }

  /**
   * One at a time: that pairs the page, Chromium's window and the window system's. A hidden one gets its place
   * afterwards.
   */
  open(bounds: Rectangle, hidden: boolean): Promise<NativeWindow> {
    const spare = hidden ? this.#spare : undefined;
    if (hidden) this.#spareSoon();
    if (!spare) return this.#openNext(hidden ? UNSEEN : bounds, hidden);
    this.#sparePage = this.#spare = undefined;
    return Promise.resolve(spare);
  }

  #openNext(bounds: Rectangle, hidden: boolean): Promise<NativeWindow> {
    const opened = this.#opening.catch(() => {}).then(() => this.#open(bounds, hidden));
    this.#opening = opened;
    return opened;
  }

  /** A new frame for the page without a window; it has no address yet. The one before it ends with its process. */
  async openBackground(onFrame: (frame: Session) => void): Promise<Session> {
    await this.#control(
      `chrome.offscreen.hasDocument().then((has) => has && chrome.offscreen.closeDocument())
        .then(() => chrome.offscreen.createDocument({
          url: "${BACKGROUND}", reasons: ["USER_MEDIA", "DISPLAY_MEDIA"], justification: "engine" }))`,
    );
    const { targetInfos } = await this.chromium.browser.send("Target.getTargets", {
      filter: [{ type: "background_page" }, { exclude: true }],
    });
    const target = targetInfos.find(({ url }) => url.endsWith(`/${BACKGROUND}`));
    if (!target) throw new Error("Chromium made no background page");
    const outer = await this.chromium.attach(target.targetId);
    this.#background = outer;
    outer.on("Target.attachedToTarget", ({ sessionId }) =>
      onFrame(this.chromium.session(sessionId)),
    );
    await outer.send("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: "iframe" }, { exclude: true }],
    });
    return outer;
  }

  #spareSoon(): void {
    clearTimeout(this.#sparing);
    this.#sparing = setTimeout(() => {
      if (!this.#sparePage) this.#makeSpare().catch(() => {}); // Chromium has ended
    }, SPARE_AFTER);
    this.#sparing.unref();
  }

  /** A page of ours in it brings up the process in which the next one runs. */
  async #makeSpare(): Promise<void> {
    const spare = await this.#openNext(UNSEEN, true);
    const { session } = spare;
    this.#sparePage = session.targetId;
    await session.send("Runtime.runIfWaitingForDebugger"); // a page that still waits would never load
    if (this.#emptyPage !== undefined)
      await session.send("Page.navigate", { url: this.#emptyPage });
    if (this.#sparePage === session.targetId) this.#spare = spare;
  }

  /** Pages can share a process: this one dies with another that the host has open. */
  #dropSpare(targetId: string): void {
    this.#sparePage = this.#spare = undefined;
    this.chromium.browser.tell("Target.closeTarget", { targetId });
    this.#spareSoon();
  }

  /** Whether it is the page of the window that waits for its use. */
  isSpare(targetId: string): boolean {
    return this.#sparePage === targetId;
  }

  async #open(bounds: Rectangle, hidden: boolean): Promise<NativeWindow> {
    const created = this.#nextSystemWindow(bounds, hidden);
    const page = new Promise<Pick<NativeWindow, "session" | "died">>((resolve) => {
      this.#born = (session) => resolve({ session, died: session.once("Inspector.targetCrashed") });
    });
    try {
      const wish = { url: "about:blank", type: "popup", focused: !hidden };
      const { x: left, y: top, width, height } = bounds;
      const placed = JSON.stringify({ ...wish, left, top, width, height });
      // refused when less than half of it would be on the screen: its place is set afterwards
      const windowId = await this.#control(
        `chrome.windows.create(${placed}).catch(() => chrome.windows.create(${JSON.stringify(wish)}))
          .then((window) => window.id)`,
      );
      // on a busy machine its news comes later than Chromium's, which itself may take longer than this
      const late = sleep(SYSTEM_WINDOW_WITHIN, undefined, { ref: false });
      const id = await Promise.race([created, late]);
      if (id === undefined) this.#systemClient = undefined;
      else if (this.#systemClient === undefined) {
        const owner = await this.#system?.processOf(id);
        if (owner === this.chromium.processId) this.#systemClient = id & SYSTEM_CLIENT;
      }
      return { ...(await page), windowId: windowId as number, systemId: id };
    } finally {
      this.#born = undefined;
      this.#system?.onWindowCreated(undefined);
    }
  }

  #nextSystemWindow(bounds: Rectangle, hidden: boolean): Promise<number | undefined> {
    const system = this.#system;
    if (!system) return Promise.resolve(undefined);
    return new Promise<number>((resolve) => {
      system.onWindowCreated((id, width) => {
        // Chromium begins with one pixel; what it and its toolkit make for themselves is larger
        if (width !== 1 && width !== bounds.width) return;
        // other programs open windows too
        if (this.#systemClient !== undefined && (id & SYSTEM_CLIENT) !== this.#systemClient) return;
        system.onWindowCreated(undefined);
        if (hidden) system.park(id);
        system.decorate(id, { above: false, parent: undefined, modal: false }, true);
        resolve(id);
      });
    });
  }

  #control(script: string): Promise<unknown> {
    if (!this.#controller) return Promise.reject(new Error("Chromium is not ready"));
    return this.#controller.evaluate(script);
  }

  async #loadExtension(): Promise<void> {
    const { browser } = this.chromium;
    this.#controller = undefined;
    const { id } = await browser.send("Extensions.loadUnpacked", { path: this.#extension });
    this.#extensionId = id;
    let controller: Session | undefined;
    while (!controller)
      controller = await this.#openController().catch(async (error: unknown) => {
        if (this.chromium.hasEnded) throw error;
        await sleep(10); // refused for some milliseconds after Chromium's start
        return undefined;
      });
    controller.on("Runtime.bindingCalled", ({ payload }) => this.#told(JSON.parse(payload)));
    await controller.send("Runtime.enable");
    await controller.send("Runtime.addBinding", { name: "tell" });
    await controller.evaluate(`
      chrome.windows.onBoundsChanged.addListener(({ id }) => tell(JSON.stringify(["moved", id])));
      chrome.windows.onFocusChanged.addListener((id) => tell(JSON.stringify(["focused", id])));
      // a wheel that is turned while "ctrl" is held would change the size of all windows, for good
      chrome.tabs.onUpdated.addListener((id, { status }) => {
        if (status) chrome.tabs.setZoomSettings(id, { mode: "disabled" }).catch(() => {});
      });
      chrome.system.display.onDisplayChanged.addListener(() => tell(JSON.stringify(["displays"])));
    `);
    this.#controller = controller;
  }

  async #openController(): Promise<Session> {
    const { targetId } = await this.chromium.browser.send("Target.createTarget", {
      url: `${this.extensionOrigin}/${CONTROLLER}`,
      hidden: true,
    });
    const controller = await this.chromium.attach(targetId);
    while (!(await controller.evaluate(HAS_WINDOWS))) await sleep(5);
    return controller;
  }

  #told([event, windowId = -1]: ["moved" | "focused" | "displays", number?]): void {
    if (event === "displays") {
      this.emit("displays-changed");
      return;
    }
    if (event === "focused") {
      this.emit("focused", windowId < 0 ? undefined : windowId);
      return;
    }
    clearTimeout(this.#settling.get(windowId));
    const settled = setTimeout(() => {
      this.#settling.delete(windowId);
      this.emit("moved", windowId);
    }, SETTLED);
    this.#settling.set(windowId, settled);
  }

  async #extensionDied(): Promise<void> {
    await this.#loadExtension();
    if (!this.#background) return;
    this.#background = undefined;
    this.emit("background-lost");
  }
}

/** Without the first step the page that asked for the window would hang for good. */
function refuse(session: Session): void {
  session.tell("Runtime.runIfWaitingForDebugger");
  session.chromium.browser.tell("Target.closeTarget", { targetId: session.targetId });
}
