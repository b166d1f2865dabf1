import type { Browser, NativeWindow } from "#platform/desktop/main/browser.ts";
import { STOP_BROWSER_HABITS } from "#platform/desktop/main/browserHabits.ts";
import { type Choice, serveFileFields } from "#platform/desktop/main/choosers.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type { Rectangle } from "#platform/desktop/main/contract.ts";
import type { CookieJar } from "#platform/desktop/main/cookieJar.ts";
import { keepFrame } from "#platform/desktop/main/frameLife.ts";
import { Line, type LineOwner } from "#platform/desktop/main/line.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import type { WindowSystem } from "#platform/desktop/main/windowSystem.ts";

/**
 * Chromium's and the window system's side of a window: its page, the page's line, its place on the
 * screen. It is made for a window and made anew when Chromium has died.
 */
export interface SideSurroundings {
  browser(): Browser;
  system: WindowSystem | undefined;
  stores: StoreFiles;
  cookies: CookieJar;
  /** Our pages' address. */
  origin: string;
  /** What a window shows where its page draws nothing. */
  background: Colour | undefined;
  chooseFiles(choice: Choice): Promise<readonly string[]>;
}

/** What happens to the page, told to the window. */
export interface PageNews {
  startedLoading(): void;
  /** A new document stands; the page cannot go back to the one before. */
  navigated(address: string): void;
  ready(): void;
  loaded(): void;
  painted(): void;
  /** By whomever: the host may click in the system's bar. */
  minimized(isMinimized: boolean): void;
  /** A frame or worker of the page has a process of its own and waits to be let go. */
  frame(session: Session): void;
  windowAsked(address: string): void;
  /** By the script of a foreign page. */
  told(text: string): void;
  /**
   * The page guards its leave; false keeps it as it is. `moves`: it goes elsewhere by itself, by a
   * link or a reload; else somebody wants the window closed.
   */
  mayLeave(moves: boolean): boolean;
}

export type Arrangement = "normal" | "minimized" | "maximized" | "fullscreen";

/** What the window system keeps for a window that is on the screen. */
export interface Decoration {
  above: boolean;
  parent: WindowSide | undefined;
  modal: boolean;
  minimum: { width: number; height: number };
}

export interface Colour {
  r: number;
  g: number;
  b: number;
}

/** A page is asked right after it has wished to go elsewhere. */
const ASKED_WITHIN = 1000;
const EMPTY_AFTER = 2000;
const FOREIGN_BINDING = "__foreignPage";
const CHILD_TARGETS = [{ type: "iframe" }, { type: "worker" }, { exclude: true }];

export class WindowSide {
  readonly session: Session;
  readonly line: Line;
  /** Chromium's number of the window. */
  readonly windowId: number;
  /** The window system's. */
  readonly systemId: number | undefined;
  readonly #system: WindowSystem | undefined;
  #parked: boolean;

  private constructor(
    native: NativeWindow,
    line: Line,
    system: WindowSystem | undefined,
    parked: boolean,
  ) {
    this.session = native.session;
    this.windowId = native.windowId;
    this.line = line;
    this.systemId = native.systemId;
    this.#system = system;
    this.#parked = parked;
  }

  static async open(
    around: SideSurroundings,
    owner: LineOwner,
    news: PageNews,
    options: {
      bounds: Rectangle;
      hidden: boolean;
      userAgentSuffix?: string | undefined;
      foreignScript?: string | undefined;
      sketch?: string | undefined;
    },
  ): Promise<WindowSide> {
    const { stores, origin, cookies, system } = around;
    const parked = options.hidden && system !== undefined;
    const native = await around.browser().open(options.bounds, parked);
    const { session } = native;
    const side = new WindowSide(native, new Line(session, origin, stores, owner), system, parked);
    listen(session, news);
    if (native.systemId !== undefined)
      system?.onMinimized(native.systemId, (is) => news.minimized(is));
    const died = native.died.then(() => {
      throw new Error("its page has died");
    });
    const prepared = Promise.all([
      session.send("Page.enable", {}),
      session.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      side.line.open(),
      cookies.watch(session),
      session.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: CHILD_TARGETS,
      }),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source: STOP_BROWSER_HABITS }),
      serveFileFields(session, (choice) =>
        around.chooseFiles({ ...choice, over: native.systemId }),
      ),
      setUserAgent(session, options.userAgentSuffix),
      options.foreignScript !== undefined && serveForeignPage(session, options.foreignScript),
      options.sketch !== undefined &&
        options.foreignScript === undefined &&
        showSketch(session, options.sketch),
      around.background &&
        session.send("Emulation.setDefaultBackgroundColorOverride", { color: around.background }),
      session.send("Runtime.runIfWaitingForDebugger"),
    ]);
    try {
      await Promise.race([prepared, died]);
    } catch (error) {
      await side.destroy();
      throw error;
    }
    if (options.sketch !== undefined)
      session.tell("Runtime.evaluate", {
        expression: `document.body.innerHTML = ${JSON.stringify(options.sketch)}`,
      });
    await side.place(options.bounds);
    return side;
  }

  async load(address: string): Promise<string | undefined> {
    const { errorText } = await this.session.send("Page.navigate", { url: address });
    return errorText;
  }

  show({ x, y }: Rectangle, decoration: Decoration, takesFocus: boolean): void {
    if (!this.#system || this.systemId === undefined) return;
    this.decorate(decoration, false);
    if (!takesFocus) this.#system.keepFromFocus(this.systemId);
    if (this.#parked) this.#system.unpark(this.systemId, x, y);
    else this.#system.map(this.systemId);
    this.#parked = false;
    if (!takesFocus) this.#system.raiseFocused(); // what comes up would cover it
  }

  async hide(): Promise<void> {
    if (this.systemId !== undefined) await this.#system?.withdraw(this.systemId);
  }

  async focus(): Promise<void> {
    await this.session.send("Page.bringToFront"); // else the keyboard stays outside the page
    if (this.systemId !== undefined) this.#system?.activate(this.systemId);
  }

  decorate({ parent, ...decoration }: Decoration, isMapped: boolean): void {
    if (this.systemId === undefined) return;
    const parentId = parent && parent.systemId;
    this.#system?.decorate(this.systemId, { ...decoration, parent: parentId }, isMapped);
  }

  setClickThrough(on: boolean): void {
    if (this.systemId !== undefined) this.#system?.setClickThrough(this.systemId, on);
  }

  async place({ x, y, width, height }: Rectangle): Promise<void> {
    const place = () =>
      this.#browser.send("Browser.setWindowBounds", {
        windowId: this.windowId,
        bounds: { left: x, top: y, width, height },
      });
    // refused while it is maximised, minimised or fills the screen
    await place().catch(() => this.arrange("normal", "normal").then(place));
  }

  async arrange(arrangement: Arrangement, from: Arrangement): Promise<void> {
    // its parent would go with it
    if (arrangement === "minimized" && this.systemId !== undefined)
      await this.#system?.standAlone(this.systemId);
    const set = (windowState: Arrangement) =>
      this.#browser.send("Browser.setWindowBounds", {
        windowId: this.windowId,
        bounds: { windowState },
      });
    // the window system brings a minimised one back as it was
    if (from !== "normal" && arrangement !== "normal" && arrangement !== "minimized")
      await set("normal");
    await set(arrangement);
  }

  /** Where the window system has put it; no bounds while it is minimised. */
  async placed(): Promise<{ arrangement: Arrangement; bounds?: Rectangle }> {
    const { bounds } = await this.#browser.send("Browser.getWindowBounds", {
      windowId: this.windowId,
    });
    const { left: x, top: y, width = 0, height = 0, windowState: arrangement = "normal" } = bounds;
    if (arrangement === "minimized" || x === undefined || y === undefined) return { arrangement };
    return { arrangement, bounds: { x, y, width, height } };
  }

  async ignoreInput(ignore: boolean): Promise<void> {
    await this.session.send("Input.setIgnoreInputEvents", { ignore });
  }

  async setDeveloperTools(open: boolean): Promise<void> {
    const { targetId } = this.session;
    if (open) {
      await this.#browser.send("Target.openDevTools", { targetId });
      return;
    }
    const tools = await this.#browser.send("Target.getDevToolsTarget", { targetId });
    if (tools.targetId)
      await this.#browser.send("Target.closeTarget", { targetId: tools.targetId });
  }

  /** Without asking the page. */
  async destroy(): Promise<void> {
    await this.#browser.send("Target.closeTarget", { targetId: this.session.targetId });
  }

  get #browser(): Session {
    return this.session.chromium.browser;
  }
}

function listen(session: Session, news: PageNews): void {
  let shows = false; // the empty document that every window starts with is no page
  let first = true;
  let movedAt = 0;
  session.on("Target.attachedToTarget", ({ sessionId }) => {
    const frame = session.chromium.session(sessionId);
    if (frame.targetType === "iframe") keepFrame(session, frame);
    news.frame(frame);
  });
  session.on("Runtime.bindingCalled", ({ name, payload }) => {
    if (name === FOREIGN_BINDING) news.told(payload);
  });
  session.on("Page.windowOpen", ({ url }) => news.windowAsked(url));
  session.on("Page.frameStartedLoading", ({ frameId }) => {
    if (frameId === session.targetId) news.startedLoading();
  });
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.parentId) return;
    shows = /^https?:/.test(frame.url); // neither the empty one nor the browser's own about a failure
    if (shows) news.navigated(frame.url);
    // a page that was never touched is closed without being asked
    session.tell("Runtime.evaluate", { expression: "0", userGesture: true });
  });
  session.on("Page.domContentEventFired", () => {
    if (!shows) return;
    // no way back to the empty document
    if (first) session.tell("Page.resetNavigationHistory");
    first = false;
    news.ready();
  });
  session.on("Page.loadEventFired", () => {
    if (shows) news.loaded();
  });
  session.on("Page.lifecycleEvent", ({ name, frameId }) => {
    if (!shows || frameId !== session.targetId) return;
    if (name === "firstContentfulPaint") news.painted();
    // a page without words and pictures has nothing more to wait for
    if (name === "firstPaint") setTimeout(() => news.painted(), EMPTY_AFTER);
  });
  session.on("Page.frameRequestedNavigation", ({ frameId }) => {
    if (frameId === session.targetId) movedAt = Date.now();
  });
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    const moves = Date.now() - movedAt < ASKED_WITHIN;
    movedAt = 0;
    // answered at once, or the browser's own box would show
    session.tell("Page.handleJavaScriptDialog", { accept: news.mayLeave(moves) });
  });
}

/** Frames inside the page get nothing. */
async function serveForeignPage(session: Session, script: string): Promise<void> {
  await session.send("Runtime.addBinding", { name: FOREIGN_BINDING });
  const source = `(() => {
    const tell = globalThis.${FOREIGN_BINDING};
    delete globalThis.${FOREIGN_BINDING};
    if (globalThis !== top) return;
    ${script}
  })()`;
  await session.send("Page.addScriptToEvaluateOnNewDocument", { source });
  session.tell("Runtime.evaluate", { expression: source }); // for as long as the page has not come
}

/** In each page that comes, until it draws its own content. */
async function showSketch(session: Session, sketch: string): Promise<void> {
  await session.send("Page.addScriptToEvaluateOnNewDocument", {
    source: `if (globalThis === top) document.addEventListener("readystatechange", () => {
      const root = document.getElementById("root");
      if (root && !root.firstChild) root.innerHTML = ${JSON.stringify(sketch)};
    }, { once: true });`,
  });
}

async function setUserAgent(session: Session, suffix: string | undefined): Promise<void> {
  if (!suffix) return;
  const { userAgent } = await session.chromium.browser.send("Browser.getVersion");
  await session.send("Network.setUserAgentOverride", { userAgent: userAgent + suffix });
}
