/*
 * Runs the one Chromium behind all windows, guests and the background page, and starts another
 * when it dies. `startDesktop` opens the window system unless headless, builds the parts and gives
 * Chromium to `start`, which runs again for each replacement. The parts reach Chromium through
 * `#browser`, so they follow when `start` puts a new one there. Messages from a page come in
 * through its line owner, which passes them to the window, the guests or the message table. News
 * from the browser finds its window by target or window id.
 */
import { EventEmitter } from "node:events";
import { join } from "node:path";

import { Background } from "#platform/desktop/main/backgroundPage.ts";
import { Browser } from "#platform/desktop/main/browser.ts";
import { type Choice, choosePaths } from "#platform/desktop/main/choosers.ts";
import { Chromium, type ChromiumOptions } from "#platform/desktop/main/chromium.ts";
import type {
  BackgroundPage,
  Desktop,
  DesktopEvents,
  DesktopWindow,
  DownloadRequest,
  Sender,
  WindowOptions,
} from "#platform/desktop/main/contract.ts";
import { CookieJar } from "#platform/desktop/main/cookieJar.ts";
import { Displays } from "#platform/desktop/main/displays.ts";
import { Downloads } from "#platform/desktop/main/downloads.ts";
import { watchDrawing } from "#platform/desktop/main/drawingLife.ts";
import { writeExtension } from "#platform/desktop/main/extension.ts";
import { Guests } from "#platform/desktop/main/guests.ts";
import type { Line, LineOwner } from "#platform/desktop/main/line.ts";
import { MessageTable } from "#platform/desktop/main/messages.ts";
import { answerFileCall } from "#platform/desktop/main/pageFiles.ts";
import { watchPage } from "#platform/desktop/main/pageLife.ts";
import { isSame } from "#platform/desktop/main/rectangles.ts";
import { type FrameOwner, RequestHooks } from "#platform/desktop/main/requests.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { type FocusWish, Window, type WindowSurroundings } from "#platform/desktop/main/window.ts";
import type { Colour } from "#platform/desktop/main/windowSide.ts";
import { openWindowSystem, type WindowSystem } from "#platform/desktop/main/windowSystem.ts";
import { FIRST_WORDS, OPEN_STORE } from "#platform/desktop/protocol.ts";
import { findCommands } from "#platform/system/leftovers.ts";
import { isResting } from "#platform/system/resting.ts";
import { watchLife } from "#platform/system/signOfLife.ts";

/** Puts the parts of the desktop together; contract.ts says what they do. */
export interface DesktopOptions {
  /** Started before this module was loaded. */
  chromium: Chromium;
  /** With what it is started again when it dies. */
  chromiumOptions: ChromiumOptions;
  /** Where the page server listens: `http://localhost:18890`. */
  origin: string;
  /** Ours alone: downloads on their way, the extension. */
  folder: string;
  stores: StoreFiles;
  /** Host names of the service, whose pages may use the host's login as ours may. */
  isService(host: string): boolean;
  /** Of every window, until its page has drawn itself. */
  background?: Colour;
  /** An address of ours without content: windows that are made ahead wait with it. */
  emptyPage?: string;
  /**
   * Gets the failures that are caught here and go no further, such as Chromium's end or a
   * background page that does not open.
   */
  onProblem(what: string, error: unknown): void;
}

/**
 * The sandbox would give each page an opaque origin without allow-same-origin, and with that its
 * storage and its own-origin requests would be lost.
 */
const PAGE_HEADERS = {
  // no allow-popups: a page asks, and the program opens the window or the system's browser
  "content-security-policy":
    "sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock",
  "cache-control": "no-store",
};

const BLACK = { r: 0, g: 0, b: 0 };

/** Chromium dying again and again is not mended by starting it. */
const BROWSER_PATIENCE = 15_000; // a live goes on without it, and stands still while another starts
/**
 * The sixth end within a minute is the one that is not answered with a start.
 */
const RESTARTS = { most: 5, within: 60_000 };

/**
 * `start` is awaited before the desktop is handed out, because creating a window or asking for a
 * cookie needs the browser that it sets.
 */
export async function startDesktop(options: DesktopOptions): Promise<Desktop> {
  const { r, g, b } = options.background ?? BLACK;
  // The colour goes over as one number, red highest: 16, 32, 48 becomes 1048576 + 8192 + 48 =
  // 1056816, which is 0x102030.
  const system = options.chromiumOptions.headless
    ? undefined
    : await openWindowSystem((r << 16) + (g << 8) + b);
  const desktop = new RunningDesktop(options, system);
  await desktop.start(options.chromium);
  return desktop;
}

/**
 * Lives longer than any single Chromium: windows, cookies, messages and guests stay in their
 * fields while `start` replaces the browser beneath them.
 */
class RunningDesktop extends EventEmitter<DesktopEvents> implements Desktop {
  readonly headless: boolean;
  readonly pageHeaders = PAGE_HEADERS;
  readonly screen: Displays;
  readonly messages: MessageTable;
  readonly cookies: CookieJar;
  readonly requests: RequestHooks;
  readonly #options: DesktopOptions;
  readonly #system: WindowSystem | undefined;
  readonly #guests: Guests;
  readonly #downloads: Downloads;
  /**
   * By window id. A destroyed window stays in here until its `onClosed` is called, so code that
   * wants usable ones goes through `windows`.
   */
  readonly #windows = new Map<number, Window>();
  /**
   * One object shared by all windows: it is changed in place and must not be replaced.
   */
  readonly #focus: FocusWish = {};
  #background: Background | undefined;
  /**
   * Unset until `start` assigns it, and assigned anew after each restart. Hand it on as a
   * function, since a kept reference would point to a dead Chromium.
   */
  #browser!: Browser;
  #closing = false;
  /** A chooser that is still open ends with the program. */
  readonly #end = new AbortController();
  #deaths: number[] = [];

  constructor(options: DesktopOptions, system: WindowSystem | undefined) {
    super();
    this.#options = options;
    this.#system = system;
    this.headless = system === undefined;
    // Chromium's own news of it come in any order when a new window opens
    system?.onFocused((id) => {
      // Set before the windows are told, so that each of them already finds the new owner of the
      // focus. Without the test for undefined, a window that has no system id yet would count as
      // focused when nothing is.
      this.#focus.has = id;
      for (const window of this.#windows.values())
        window.focusChanged(id !== undefined && window.systemId === id);
    });
    this.screen = new Displays(
      async () => (await system?.pointer()) ?? { x: 0, y: 0 },
      () => this.#browser.displays(),
    );
    this.messages = new MessageTable({
      openStore: options.stores.open,
      pages: () => this.#pages(),
      onProblem: options.onProblem,
    });
    // The jar asks for Chromium at each call and so keeps its known cookies across a restart,
    // which `bringBack` relies on.
    this.cookies = new CookieJar(() => this.#browser.chromium);
    this.requests = new RequestHooks(options.origin, options.isService, (frameId) =>
      this.#ownerOf(frameId),
    );
    this.#guests = new Guests({
      cookies: this.cookies,
      chooseFiles: (choice) => this.#choose(choice),
      onWindowAsked: (window, address) => this.emit("open-address", address, window),
    });
    this.#downloads = new Downloads(join(options.folder, "parts"));
    // A link that leads to no file fails its download at once by this, instead of after the whole
    // time allowed for a start.
    this.requests.onNoFile = (reason) => this.#downloads.refused(reason);
    this.#answerPages();
  }

  /**
   * Everything tied to one Chromium is set up here, so a replacement gets the same watches,
   * listeners, hooks and permissions. Code up to the first await runs at once, and `#browser` is
   * in place before anything can ask for it.
   */
  async start(chromium: Chromium): Promise<void> {
    const system = this.#system;
    let isSystemFree = true;
    const endWatch = watchLife({
      ask() {
        // another program may have the window system for itself: Chromium waits for it, as we do
        isSystemFree = !system;
        // Each question to Chromium also asks the window system for the pointer. Until that
        // answers, `isSystemFree` stays false and `isResting` cannot excuse the silence as rest;
        // headless it is true from the start.
        void system?.pointer().then(() => {
          isSystemFree = true;
        });
        return chromium.browser.send("Browser.getVersion");
      },
      onSilence: () => chromium.kill(),
      patience: BROWSER_PATIENCE,
      isResting: () =>
        isSystemFree && chromium.processId !== undefined && isResting(chromium.processId),
    });
    // A window that is hidden, minimized or waiting for an answer of main's draws nothing even in
    // good health, so only another one can serve as the sample.
    const endDrawingWatch = watchDrawing(
      () => this.windows.find((each) => each.isVisible && !each.isMinimized && isFree(each)),
      () => {
        this.#options.onProblem("nothing is drawn any more", new Error("the GPU process hangs"));
        this.#endProcess("--type=gpu-process"); // Chromium starts another
      },
    );
    // Registered before anything is awaited: a Chromium that dies halfway through `start` still
    // comes to `#ended`. Both watches belong to this process and would otherwise go on questioning
    // a dead one.
    void chromium.ended.then(() => {
      endWatch();
      endDrawingWatch();
      return this.#ended(chromium);
    });
    const extension = writeExtension(join(this.#options.folder, "extension"));
    const browser = new Browser(chromium, extension, this.#system, this.#options.emptyPage);
    this.#browser = browser;
    // An id that belongs to no window, such as a guest's, finds nothing and is passed over.
    browser.on("closed", (targetId) => this.#windowOf(targetId)?.ended());
    browser.on("crashed", (targetId, reason, code) =>
      this.#windowOf(targetId)?.crashed(reason, code),
    );
    browser.on("moved", (windowId) => {
      const window = [...this.#windows.values()].find((each) => each.windowId === windowId);
      window?.moved().catch(() => {}); // closed meanwhile
    });
    browser.on("focused", (windowId) => {
      // With a window system the constructor's listener tells the focus, and two sources would
      // contradict each other.
      if (this.#system) return;
      for (const window of this.#windows.values())
        window.focusChanged(windowId !== undefined && window.windowId === windowId);
    });
    browser.on("displays-changed", () => {
      this.#followDisplays().catch(() => {}); // Chromium has ended
    });
    browser.on("background-lost", () => {
      // Its listeners hear of the loss before the page is opened again.
      this.#background?.emit("crashed");
      void this.#openBackground();
    });
    await Promise.all([
      this.requests.hook(chromium),
      this.#downloads.serve(chromium),
      browser.start(),
    ]);
    // Both need a browser that has started: one reads the displays from it, the other the
    // extension's origin.
    await Promise.all([this.#seeDisplays(), this.#grantDevices()]);
  }

  /**
   * Compares the work area of each window's display before and after the new reading. If a panel
   * grows and 1040 usable lines become 1000, the areas differ and the window is fitted in; if they
   * are the same it is left where it is.
   */
  async #followDisplays(): Promise<void> {
    const areaOf = ({ ownPlace }: Window) => this.screen.matching(ownPlace).workArea;
    for (const window of this.windows) window.displaysChanged();
    // Must be taken before `#seeDisplays`, which overwrites the old displays.
    const before = this.windows.map((window) => ({ window, area: areaOf(window) }));
    await this.#seeDisplays();
    // where the host has put a window on a display that stays is his affair
    for (const { window, area } of before)
      if (!isSame(area, areaOf(window))) window.fitInto(areaOf(window));
    this.emit("displays-changed");
  }

  async #seeDisplays(): Promise<void> {
    await this.screen.refresh();
    this.#system?.setScale(this.screen.primary.scaleFactor);
  }

  createWindow(options: WindowOptions): DesktopWindow {
    // The work area is handed over as it is now, whereas the browser comes as a function, so the
    // window finds the current one after a restart.
    const window = new Window(options, this.#surroundings);
    this.#windows.set(window.id, window);
    watchPage(window);
    return window;
  }

  get windows(): readonly Window[] {
    return [...this.#windows.values()].filter((window) => !window.isDestroyed);
  }

  windowById(id: number): DesktopWindow | undefined {
    const window = this.#windows.get(id);
    return window?.isDestroyed ? undefined : window;
  }

  openBackgroundPage(address: string): BackgroundPage {
    if (this.#background) throw new Error("there is one background page");
    this.#background = new Background(0, address, {
      browser: () => this.#browser,
      stores: this.#options.stores,
      origin: this.#options.origin,
      lineOwner: (page) => this.#lineOwner(undefined, page),
    });
    // Not awaited, so the caller can add listeners to the page first. A failure goes to
    // `onProblem`, not to the caller.
    void this.#openBackground();
    return this.#background;
  }

  get processId(): number | undefined {
    return this.#browser.chromium.processId;
  }

  firstScript(): string {
    // "<" could end the script's element
    const snapshot = JSON.stringify(this.#options.stores.snapshot).replaceAll("<", "\\u003c");
    return `globalThis.${FIRST_WORDS} = ${snapshot};`;
  }

  isOwnRequest(headers: Record<string, string | string[] | undefined>): boolean {
    return this.requests.isOwnRequest(headers);
  }

  async chooseFolder({
    title = "",
    over,
  }: {
    title?: string;
    over?: DesktopWindow | undefined;
  }): Promise<string | undefined> {
    const asker = over instanceof Window ? over.systemId : undefined;
    const choice = { title, folder: true, over: asker };
    // An empty list, from a choice that failed, gives undefined.
    const [path] = await this.#choose(choice);
    return path;
  }

  /**
   * Never rejects because of the chooser: a failure is reported, announced by `chooser-failed` and
   * answered with an empty list. Folder, window and guest choices all come through here.
   */
  async #choose(choice: Choice): Promise<string[]> {
    try {
      return await choosePaths(choice, this.#end.signal, this.#system);
    } catch (error) {
      this.#options.onProblem("nothing can be chosen", error);
      this.emit("chooser-failed");
      return [];
    }
  }

  download(request: DownloadRequest): Promise<string> {
    return this.#downloads.start(request);
  }

  restartNetwork(): void {
    this.#endProcess("network.mojom.NetworkService");
  }

  restartSound(): void {
    this.#endProcess("audio.mojom.AudioService");
  }

  /** One of Chromium's own, by what its command line says. */
  #endProcess(sign: string): void {
    // Both have to be in the command line. The first alone would also fit the processes of another
    // Chromium that runs with a different profile.
    const signs = [sign, `--user-data-dir=${this.#options.chromiumOptions.profile}`];
    for (const pid of findCommands((command) => signs.every((each) => command.includes(each))))
      process.kill(pid, "SIGKILL");
  }

  async close(): Promise<void> {
    // Has to come first: `#ended` looks at it and would otherwise take the wanted end for a death
    // and start a new Chromium.
    this.#closing = true;
    this.#end.abort();
    await this.#browser.chromium.close();
    this.#system?.close();
  }

  get #surroundings(): WindowSurroundings {
    return {
      browser: () => this.#browser,
      system: this.#system,
      stores: this.#options.stores,
      cookies: this.cookies,
      origin: this.#options.origin,
      background: this.#options.background,
      chooseFiles: (choice) => this.#choose(choice),
      focus: this.#focus,
      workArea: this.screen.primary.workArea,
      lineOwner: (window) => this.#lineOwner(window, window),
      onFrame: (window, session) => {
        this.#guests.attached(window, session).catch(() => {}); // gone again
      },
      onProblem: this.#options.onProblem,
      onWindowAsked: (window, address) => this.emit("open-address", address, window),
      onClosed: (window) => {
        // Removed before the children are destroyed. Their own `onClosed` may change the map
        // during this loop, which a Map permits, and takes their children along in turn.
        this.#windows.delete(window.id);
        this.#guests.close(window);
        for (const child of this.#windows.values())
          if (child.options.parent === window) child.destroy();
      },
    };
  }

  /**
   * The background page passes no window, so its messages go straight to the table, and handlers
   * that need a window can tell it apart.
   */
  #lineOwner(window: Window | undefined, page: Window | Background): LineOwner {
    const sender: Sender = {
      id: page.id,
      window,
      // Read at each use, as the page may have gone elsewhere since the line was made.
      get address() {
        return page.address;
      },
      send: (channel, ...args) => page.send(channel, ...args),
    };
    return {
      heard: (channel, args) => {
        // The window comes first; what it takes for itself does not reach the table.
        if (!window?.heard(channel, args)) this.messages.heard(sender, channel, args);
      },
      answer: (channel, args) => this.messages.answer(sender, channel, args),
      left: (document) => {
        // Guests belong to the document that opened them and go when it is left.
        if (window) this.#guests.close(window);
        this.messages.heard(sender, "desktop:left", [document]);
      },
    };
  }

  /** What the desktop itself does for its pages. */
  #answerPages(): void {
    const { messages } = this;
    messages.handle(OPEN_STORE, (_, name) => {
      this.#options.stores.open(String(name));
    });
    messages.handle("desktop:files", (_, ...args) => answerFileCall(args));
    messages.handle("desktop:file-path", async ({ window }, key) => {
      if (!(window instanceof Window)) return "";
      const session = await window.session();
      // The key is written into the script as a JSON literal, so quotes in it cannot break the
      // expression. A key without a file evaluates to undefined, which has no object id, and the
      // answer is "".
      const { result } = await session.send("Runtime.evaluate", {
        expression: `globalThis.workbenchFiles?.get(${JSON.stringify(key)})`,
      });
      if (!result.objectId) return "";
      return (await session.send("DOM.getFileInfo", { objectId: result.objectId })).path;
    });
    messages.handle("desktop:heap", ({ window }) =>
      window instanceof Window ? window.heapUsed() : 0,
    );
    messages.handle("desktop:guest-open", ({ window }, id) =>
      window instanceof Window ? this.#guests.open(window, String(id)) : undefined,
    );
    messages.handle("desktop:guest-run", ({ window }, id, script) =>
      window instanceof Window ? this.#guests.run(window, String(id), String(script)) : undefined,
    );
    messages.on("desktop:guest-may", (_, question, allowed) =>
      this.#guests.answer(Number(question), allowed === true),
    );
    messages.on("desktop:guest-close", ({ window }, id) => {
      if (window instanceof Window) this.#guests.close(window, String(id));
    });
  }

  /**
   * Says whose request it is by its frame; a page's main frame has the same id as its target, so
   * windows are found by `targetId`. Spare pages belong to no window yet and are asked for next,
   * then the background page, and guests last.
   */
  #ownerOf(frameId: string): FrameOwner | undefined {
    const window = this.#windowOf(frameId);
    if (window)
      return {
        isOurs: window.address.startsWith(`${this.#options.origin}/`),
        crossOrigin: window.options.crossOrigin === true,
        ...withLine(window),
      };
    if (this.#browser.isSpare(frameId)) return { isOurs: true };
    if (this.#background?.frameId === frameId)
      return { isOurs: true, crossOrigin: true, ...withLine(this.#background) };
    return this.#guests.ownerOf(frameId);
  }

  #windowOf(targetId: string): Window | undefined {
    for (const window of this.#windows.values()) if (window.targetId === targetId) return window;
    return undefined;
  }

  /**
   * Runs through the live map at each call, so the message table sees pages that were opened after
   * it was made.
   */
  *#pages(): Iterable<Window | Background> {
    yield* this.#windows.values();
    if (this.#background) yield this.#background;
  }

  /** The background page is a frame of the extension's: both addresses need the right. */
  async #grantDevices(): Promise<void> {
    const { browser } = this.#browser.chromium;
    // Two origins with two devices each make four calls, and one refusal makes `start` fail.
    await Promise.all(
      [this.#options.origin, this.#browser.extensionOrigin].flatMap((origin) =>
        ["camera", "microphone"].map((name) =>
          browser.send("Browser.setPermission", {
            origin,
            permission: { name },
            setting: "granted",
          }),
        ),
      ),
    );
  }

  async #ended(chromium: Chromium): Promise<void> {
    if (this.#closing) return;
    const now = performance.now();
    // With ends at 0, 10, 20, 30 and 40 seconds, another at 50 makes six and Chromium is given up.
    // At 61 seconds the first has dropped out, five remain, and it is started again.
    this.#deaths = [...this.#deaths.filter((time) => now - time < RESTARTS.within), now];
    this.#options.onProblem("Chromium has ended", new Error(chromium.errorOutput.slice(-500)));
    if (this.#deaths.length > RESTARTS.most) {
      this.emit("given-up");
      for (const window of this.#windows.values()) window.ended();
      return;
    }
    const next = new Chromium(this.#options.chromiumOptions);
    try {
      await this.start(next);
      // Before any page is opened, or the pages would load without their session and appear logged
      // out.
      await this.cookies.bringBack();
    } catch (error) {
      this.#options.onProblem("Chromium does not start again", error);
      // `start` has already tied this one's end to `#ended`, so closing it counts as a further
      // death and the tries stay limited.
      await next.close(); // its end brings us here once more
      return;
    }
    const background = this.#openBackground(); // first: it may be on the air
    for (const window of this.#windows.values())
      if (window.isDestroyed) window.ended();
      else window.restart();
    await background;
    this.emit("restarted");
  }

  /**
   * Catches its own failure, so callers may leave it unawaited. Without a background page it does
   * nothing.
   */
  async #openBackground(): Promise<void> {
    try {
      await this.#background?.open();
    } catch (error) {
      this.#options.onProblem("the background page does not open", error);
    }
  }
}

/** Its page does not stand still for an answer of main's. */
const isFree = ({ line }: Window) => line?.isWaiting !== true;

/**
 * Leaves the property out when there is no line, so that spreading the result adds no undefined
 * one.
 */
function withLine({ line }: Window | Background): { line?: Line } {
  return line ? { line } : {};
}
