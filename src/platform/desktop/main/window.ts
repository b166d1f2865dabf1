import { EventEmitter } from "node:events";

import type { Browser, NativeWindow } from "#platform/desktop/main/browser.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type {
  DesktopWindow,
  Rectangle,
  WindowEvents,
  WindowOptions,
} from "#platform/desktop/main/contract.ts";
import type { CookieJar } from "#platform/desktop/main/cookieJar.ts";
import { Line, type LineOwner } from "#platform/desktop/main/line.ts";
import { processIdOf } from "#platform/desktop/main/processId.ts";
import { centred, dragEdge, isSame } from "#platform/desktop/main/rectangles.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import type { WindowSystem } from "#platform/desktop/main/windowSystem.ts";

/**
 * One window. It exists and can be asked everything at once; Chromium's side is made behind it, and
 * what is wished meanwhile is done in order as soon as it stands. After a death of Chromium the same
 * object gets a new side and shows the same page again.
 */
export interface WindowSurroundings {
  browser(): Browser;
  system: WindowSystem | undefined;
  stores: StoreFiles;
  cookies: CookieJar;
  /** Our pages' address. */
  origin: string;
  workArea: Rectangle;
  /** What a page may ask of any window, beside its own messages. */
  lineOwner(window: Window): LineOwner;
  onFrame(window: Window, session: Session): void;
  onWindowAsked(window: Window, address: string): void;
  onClosed(window: Window): void;
}

type Arrangement = "normal" | "minimized" | "maximized" | "fullscreen";

const POINTER_EVERY = 8;
const POINTER_FORWARD_EVERY = 50;
/** What a foreign or remote page can do: everything but open windows. */
const CHILD_TARGETS = [{ type: "iframe" }, { type: "worker" }, { exclude: true }];

let lastId = 0;

export class Window extends EventEmitter<WindowEvents> implements DesktopWindow {
  readonly id = ++lastId;
  readonly options: WindowOptions;
  readonly #around: WindowSurroundings;
  #native: NativeWindow | undefined;
  #line: Line | undefined;
  /** Sent before there was a line. */
  #early: [channel: string, args: unknown[]][] = [];
  /** Everything that needs Chromium's side waits for this, in order. */
  #work: Promise<void>;
  #address = "about:blank";
  #title: string;
  #bounds: Rectangle;
  #normalBounds: Rectangle;
  #minimum: { width: number; height: number };
  #arrangement: Arrangement = "normal";
  #visible: boolean;
  #parked = false;
  #focused = false;
  #resizable: boolean;
  #keys: readonly string[] = [];
  #painted = false;
  #guarded = false;
  #reloadAgreed = false;
  #destroyed = false;
  #closed = false;
  #modalChildren = 0;
  #mouseWatch: NodeJS.Timeout | undefined;

  constructor(options: WindowOptions, around: WindowSurroundings) {
    super();
    this.setMaxListeners(0);
    this.options = options;
    this.#around = around;
    this.#title = options.title ?? "";
    this.#visible = options.show !== false;
    this.#resizable = options.resizable !== false;
    this.#minimum = { width: options.minWidth ?? 0, height: options.minHeight ?? 0 };
    const place = centred(options, around.workArea);
    this.#bounds = { ...place, x: options.x ?? place.x, y: options.y ?? place.y };
    this.#normalBounds = this.#bounds;
    if (options.parent instanceof Window && options.modal) options.parent.#blockInput(1);
    this.#work = this.#make();
  }

  // -- its page

  load(address: string): void {
    this.#address = address;
    this.#then(async ({ session }) => {
      const { errorText } = await session.send("Page.navigate", { url: address });
      if (errorText) this.emit("load-failed", address, errorText);
      await session.send("Page.resetNavigationHistory");
      if (this.#visible) await session.send("Page.bringToFront"); // else the keyboard stays outside
    });
  }

  reload(): void {
    this.#reloadAgreed = true;
    this.#then(async ({ session }) => {
      await session.send("Page.reload", {});
    });
  }

  get address(): string {
    return this.#address;
  }

  get title(): string {
    return this.#title;
  }

  get line(): Line | undefined {
    return this.#line;
  }

  get targetId(): string | undefined {
    return this.#native?.session.targetId;
  }

  get windowId(): number | undefined {
    return this.#native?.windowId;
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.#line) this.#line.send(channel, args);
    else if (!this.#closed) this.#early.push([channel, args]);
  }

  async processId(): Promise<number | undefined> {
    await this.#work;
    return this.#native && processIdOf(this.#native.session);
  }

  async run(script: string): Promise<unknown> {
    return (await this.session()).evaluate(script);
  }

  /** For what the other parts of the desktop do with the page. */
  async session(): Promise<Session> {
    await this.#work;
    if (!this.#native) throw new Error("the window has gone");
    return this.#native.session;
  }

  // -- on the screen

  show(): void {
    if (this.#destroyed) return;
    const wasVisible = this.#visible;
    this.#visible = true;
    this.#then(async ({ session, systemId }) => {
      const { system } = this.#around;
      if (system && systemId !== undefined && !wasVisible) {
        if (this.#parked) system.unpark(systemId, this.#bounds.x, this.#bounds.y);
        else system.map(systemId);
        this.#parked = false;
        this.#decorate();
      }
      await session.send("Page.bringToFront");
      if (systemId !== undefined) system?.activate(systemId);
    });
    if (!wasVisible) this.emit("show");
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.#then(({ systemId }) => {
      if (systemId !== undefined) this.#around.system?.withdraw(systemId);
    });
    this.emit("hide");
  }

  focus(): void {
    this.#then(async ({ session, systemId }) => {
      await session.send("Page.bringToFront");
      if (systemId !== undefined) this.#around.system?.activate(systemId);
    });
  }

  minimize(): void {
    this.#arrange("minimized");
  }

  restore(): void {
    this.#arrange("normal");
  }

  maximize(): void {
    this.#arrange("maximized");
  }

  setFullScreen(on: boolean): void {
    this.#arrange(on ? "fullscreen" : "normal");
  }

  get isVisible(): boolean {
    return this.#visible && !this.#destroyed;
  }

  get isFocused(): boolean {
    return this.#focused;
  }

  get isMinimized(): boolean {
    return this.#arrangement === "minimized";
  }

  get isMaximized(): boolean {
    return this.#arrangement === "maximized";
  }

  get isFullScreen(): boolean {
    return this.#arrangement === "fullscreen";
  }

  get bounds(): Rectangle {
    return this.#bounds;
  }

  get normalBounds(): Rectangle {
    return this.#arrangement === "normal" ? this.#bounds : this.#normalBounds;
  }

  setBounds(change: Partial<Rectangle>): void {
    const wished = { ...this.#bounds, ...change };
    const bounds = {
      x: Math.round(wished.x),
      y: Math.round(wished.y),
      width: Math.max(this.#minimum.width, Math.round(wished.width)),
      height: Math.max(this.#minimum.height, Math.round(wished.height)),
    };
    if (this.#arrangement !== "normal") this.#arrange("normal");
    this.#accept(bounds);
    this.#then((native) => this.#place(native, bounds));
  }

  get minimumSize(): { width: number; height: number } {
    return this.#minimum;
  }

  setMinimumSize(width: number, height: number): void {
    this.#minimum = { width, height };
    if (this.#bounds.width < width || this.#bounds.height < height) this.setBounds({});
  }

  setResizable(on: boolean): void {
    this.#resizable = on;
    this.#tellState();
  }

  setIgnoreMouse(on: boolean, { forward = false }: { forward?: boolean } = {}): void {
    clearInterval(this.#mouseWatch);
    this.#then(({ systemId }) => {
      if (systemId !== undefined) this.#around.system?.setClickThrough(systemId, on);
    });
    if (on && forward && this.#around.system)
      this.#mouseWatch = setInterval(() => void this.#forwardPointer(), POINTER_FORWARD_EVERY);
  }

  setStoppedKeys(keys: readonly string[]): void {
    this.#keys = keys;
    this.#tellState();
  }

  setDeveloperTools(open: boolean): void {
    this.#then(async ({ session }) => {
      const { browser } = session.chromium;
      const { targetId } = session;
      if (open) await browser.send("Target.openDevTools", { targetId });
      else {
        const tools = await browser.send("Target.getDevToolsTarget", { targetId });
        if (tools.targetId) await browser.send("Target.closeTarget", { targetId: tools.targetId });
      }
    });
  }

  // -- its end

  close(): void {
    if (this.#destroyed) return;
    if (this.#guarded && this.#line?.document !== undefined) this.send("desktop:may-close");
    else this.destroy();
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.emit("close");
    this.#destroyed = true;
    void this.#work
      .then(async () => {
        if (!this.#native) throw new Error("it was never opened");
        const { session } = this.#native;
        await session.chromium.browser.send("Target.closeTarget", { targetId: session.targetId });
      })
      .catch(() => this.ended()); // Chromium has gone, and the window with it
  }

  get isDestroyed(): boolean {
    return this.#destroyed;
  }

  // -- told by the desktop

  /** Chromium's side has gone for good. */
  ended(): void {
    if (this.#closed) return;
    this.#closed = true;
    if (!this.#destroyed) this.emit("close"); // by the window system or the page itself
    this.#destroyed = true;
    clearInterval(this.#mouseWatch);
    this.#line?.close();
    this.#native = undefined;
    const { parent, modal } = this.options;
    if (parent instanceof Window && modal) parent.#blockInput(-1);
    this.#around.onClosed(this);
    this.emit("closed");
  }

  crashed(reason: string, exitCode: number): void {
    this.#line?.leave();
    const { errorOutput } = this.#around.browser().chromium;
    const outOfMemory = /out of memory|V8 javascript OOM/i.test(errorOutput);
    this.emit(
      "crashed",
      outOfMemory ? "oom" : reason === "killed" ? "killed" : "crashed",
      exitCode,
    );
  }

  focusChanged(focused: boolean): void {
    if (this.#focused === focused) return;
    this.#focused = focused;
    this.emit(focused ? "focus" : "blur");
  }

  /** Reads where the window system has put it. */
  async moved(): Promise<void> {
    if (!this.#native || this.#destroyed) return;
    const { windowId, session } = this.#native;
    const { bounds } = await session.chromium.browser.send("Browser.getWindowBounds", { windowId });
    this.#arranged(bounds.windowState ?? "normal");
    const { left, top, width, height } = bounds;
    if (this.isMinimized || left === undefined || top === undefined) return;
    this.#accept({ x: left, y: top, width: width ?? 0, height: height ?? 0 });
  }

  /** What its page does for it. */
  heard(channel: string, [first, second]: unknown[]): boolean {
    switch (channel) {
      case "desktop:window-served":
        this.#tellState();
        break;
      case "desktop:take-window":
        if (this.options.movable !== false) void this.#follow();
        break;
      case "desktop:take-edge":
        if (this.#hasEdges) void this.#follow(String(first));
        break;
      case "desktop:double-click":
        if (this.#resizable && this.options.movable !== false)
          if (this.isMaximized) this.restore();
          else this.maximize();
        break;
      case "desktop:key":
        this.emit("key", String(first), second === true);
        break;
      case "desktop:guard":
        this.#guarded = first === true;
        break;
      case "desktop:close-agreed":
        this.destroy();
        break;
      default:
        return false;
    }
    return true;
  }

  /** Chromium runs anew: the window comes back with its page. */
  restart(): void {
    this.#line?.close();
    this.#native = undefined;
    this.#painted = false;
    this.#work = this.#make();
    this.load(this.#address);
  }

  async #make(): Promise<void> {
    const { browser, stores, origin, cookies, system } = this.#around;
    const native = await browser().open(this.#bounds, !this.#visible && system !== undefined);
    const { session } = native;
    this.#parked = !this.#visible;
    const owner = this.#around.lineOwner(this);
    this.#line = new Line(session, origin, stores, {
      ...owner,
      left: (document) => {
        this.#guarded = false;
        owner.left(document);
      },
    });
    for (const [channel, args] of this.#early) this.#line.send(channel, args);
    this.#early = [];
    this.#native = native;
    this.#listen(session);
    await Promise.all([
      session.send("Page.enable", {}),
      session.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      this.#line.open(),
      cookies.watch(session),
      session.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: CHILD_TARGETS,
      }),
      this.#setUserAgent(session),
      session.send("Runtime.runIfWaitingForDebugger"),
    ]);
    if (!this.#parked) this.#decorate();
    await this.#place(native, this.#bounds);
  }

  #listen(session: Session): void {
    session.on("Target.attachedToTarget", ({ sessionId }) =>
      this.#around.onFrame(this, session.chromium.session(sessionId)),
    );
    session.on("Page.windowOpen", ({ url }) => this.#around.onWindowAsked(this, url));
    session.on("Page.frameStartedLoading", ({ frameId }) => {
      if (frameId === session.targetId) this.emit("started-loading");
    });
    session.on("Page.frameNavigated", ({ frame }) => {
      if (frame.parentId) return;
      this.#reloadAgreed = false;
      if (frame.url !== "about:blank") this.#address = frame.url;
      // a page that was never touched is closed without being asked
      session.tell("Runtime.evaluate", { expression: "0", userGesture: true });
    });
    session.on("Page.domContentEventFired", () => {
      if (this.#address !== "about:blank") this.emit("ready");
    });
    session.on("Page.loadEventFired", () => {
      if (this.#address !== "about:blank") this.emit("loaded");
    });
    session.on("Page.lifecycleEvent", ({ name, frameId }) => {
      if (name !== "firstPaint" || frameId !== session.targetId || this.#painted) return;
      this.#painted = true;
      this.emit("ready-to-show");
    });
    session.on("Page.javascriptDialogOpening", ({ type }) => {
      if (type !== "beforeunload") return;
      const accept = this.#reloadAgreed;
      session.tell("Page.handleJavaScriptDialog", { accept });
      if (!accept) this.close(); // refused at once, or the browser's own box shows; now the page is asked
    });
  }

  async #setUserAgent(session: Session): Promise<void> {
    const { userAgentSuffix } = this.options;
    if (!userAgentSuffix) return;
    const { userAgent } = await session.chromium.browser.send("Browser.getVersion");
    await session.send("Network.setUserAgentOverride", { userAgent: userAgent + userAgentSuffix });
  }

  /** What the window system keeps for a window that is on the screen. */
  #decorate(): void {
    const { system } = this.#around;
    const systemId = this.#native?.systemId;
    if (!system || systemId === undefined) return;
    const { alwaysOnTop, parent, modal } = this.options;
    system.setFrame(systemId, false);
    if (alwaysOnTop) system.setAbove(systemId, true);
    const parentId = parent instanceof Window ? parent.#native?.systemId : undefined;
    if (parentId !== undefined) system.setParent(systemId, parentId, modal === true);
  }

  async #place({ session, windowId }: NativeWindow, bounds: Rectangle): Promise<void> {
    await session.chromium.browser.send("Browser.setWindowBounds", {
      windowId,
      bounds: { left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height },
    });
  }

  #arrange(arrangement: Arrangement): void {
    if (this.#arrangement === arrangement) return;
    const from = this.#arrangement;
    this.#arranged(arrangement);
    this.#then(async ({ session, windowId }) => {
      const set = (windowState: Arrangement) =>
        session.chromium.browser.send("Browser.setWindowBounds", {
          windowId,
          bounds: { windowState },
        });
      if (from !== "normal" && arrangement !== "normal") await set("normal");
      await set(arrangement);
    });
  }

  #arranged(arrangement: Arrangement): void {
    const before = this.#arrangement;
    if (before === arrangement) return;
    if (before === "normal") this.#normalBounds = this.#bounds;
    this.#arrangement = arrangement;
    this.#tellState();
    if (arrangement === "maximized") this.emit("maximize");
    if (before === "maximized") this.emit("unmaximize");
    if (arrangement === "fullscreen") this.emit("enter-full-screen");
    if (before === "fullscreen") this.emit("leave-full-screen");
  }

  #accept(bounds: Rectangle): void {
    const before = this.#bounds;
    if (isSame(before, bounds)) return;
    this.#bounds = bounds;
    if (before.x !== bounds.x || before.y !== bounds.y) this.emit("move");
    if (before.width !== bounds.width || before.height !== bounds.height) this.emit("resize");
  }

  /** Follows the pointer until the button is up: the window, or one edge of it. */
  async #follow(edge?: string): Promise<void> {
    const { system } = this.#around;
    if (!system) return;
    let start = await system.pointer();
    let from = this.#bounds;
    for (let at = start; at.pressed && !this.#destroyed; at = await system.pointer()) {
      const by = { x: at.x - start.x, y: at.y - start.y };
      if ((by.x !== 0 || by.y !== 0) && this.isMaximized) {
        // pulled out of the screen's edge it has its own size again, under the pointer
        const { width, height } = this.#normalBounds;
        from = { x: Math.round(at.x - width / 2), y: from.y, width, height };
        start = at;
        this.setBounds(from);
      } else if (by.x !== 0 || by.y !== 0)
        this.setBounds(
          edge ? dragEdge(from, edge, by, this.#minimum) : { x: from.x + by.x, y: from.y + by.y },
        );
      await new Promise((resolve) => {
        setTimeout(resolve, POINTER_EVERY);
      });
    }
    if (edge) this.emit("resized");
  }

  async #forwardPointer(): Promise<void> {
    const at = await this.#around.system?.pointer();
    if (!at || !this.isVisible) return;
    const { x, y, width, height } = this.#bounds;
    if (at.x < x || at.y < y || at.x >= x + width || at.y >= y + height) return;
    this.send("desktop:pointer", at.x - x, at.y - y);
  }

  #blockInput(by: number): void {
    this.#modalChildren += by;
    const ignore = this.#modalChildren > 0;
    this.#then(async ({ session }) => {
      await session.send("Input.setIgnoreInputEvents", { ignore });
    });
  }

  #tellState(): void {
    this.send("desktop:window", { resizable: this.#hasEdges, keys: this.#keys });
  }

  /** One that fills the screen is not sized by its edges. */
  get #hasEdges(): boolean {
    return this.#resizable && this.#arrangement === "normal";
  }

  #then(step: (native: NativeWindow) => unknown): void {
    this.#work = this.#work.then(async () => {
      if (!this.#native || this.#closed) return;
      try {
        await step(this.#native);
      } catch {
        // the page or Chromium went away in the middle: `closed`, `crashed` or a restart follows
      }
    });
  }
}
