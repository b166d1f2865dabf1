import { EventEmitter } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";

import type { Session } from "#platform/desktop/main/chromium.ts";
import type {
  DesktopWindow,
  HeapUse,
  Rectangle,
  WindowEvents,
  WindowOptions,
} from "#platform/desktop/main/contract.ts";
import type { Line, LineOwner } from "#platform/desktop/main/line.ts";
import { OwnPlace } from "#platform/desktop/main/ownPlace.ts";
import { processIdOf } from "#platform/desktop/main/processId.ts";
import {
  centred,
  dragEdge,
  isSame,
  keptWithin,
  sharedArea,
} from "#platform/desktop/main/rectangles.ts";
import {
  type Arrangement,
  type Decoration,
  type PageNews,
  type SideSurroundings,
  WindowSide,
} from "#platform/desktop/main/windowSide.ts";
import type { PageCover } from "#platform/desktop/protocol.ts";

/**
 * One window. It exists and can be asked everything at once; Chromium's side is made behind it, and
 * what is wished meanwhile is done in order as soon as it stands. After a death of Chromium the same
 * object gets a new side and shows the same page again.
 */
export interface WindowSurroundings extends SideSurroundings {
  workArea: Rectangle;
  /** Shared by all windows. */
  focus: FocusWish;
  lineOwner(window: Window): LineOwner;
  onFrame(window: Window, session: Session): void;
  onWindowAsked(window: Window, address: string): void;
  onClosed(window: Window): void;
  onProblem(what: string, error: unknown): void;
}

interface Point {
  x: number;
  y: number;
}

/** `window` shall have the focus: an order that is carried out late takes it from no newer one. */
export interface FocusWish {
  window?: Window | undefined;
  /** The window system's number of the one that has it. */
  has?: number | undefined;
}

/** A page can die with another one whose process it shares, also while its window opens. */
const MOST_TRIES = 3;
const ARRANGED_WITHIN = 1000;
const ASK_AGAIN = 100;
const CLOSE_AGAIN = 250;
const POINTER_EVERY = 8;
const POINTER_FORWARD_EVERY = 50;

const UNCOVERED: PageCover = { kind: "none", areas: [] };

let lastId = 0;

export class Window extends EventEmitter<WindowEvents> implements DesktopWindow {
  readonly id = ++lastId;
  readonly options: WindowOptions;
  readonly #around: WindowSurroundings;
  #side: WindowSide | undefined;
  /** Sent before there was a line. */
  #early: [channel: string, args: unknown[]][] = [];
  /** Until Chromium's side stands. */
  #making: Promise<void>;
  /** Everything that needs Chromium's side waits for this, in order. */
  #work: Promise<void>;
  #address = "about:blank";
  #bounds: Rectangle;
  #normalBounds: Rectangle;
  readonly #ownPlace: OwnPlace;
  #minimum: { width: number; height: number };
  /** What was asked for: a small screen allows less. */
  #wishedMinimum: { width: number; height: number };
  #arrangement: Arrangement = "normal";
  #beforeMinimized: Arrangement = "normal";
  /** Until then the wish counts, not what the window system says. */
  #arrangedUntil = 0;
  #visible: boolean;
  #focused = false;
  /** It was minimised, and has not had the keyboard since. */
  #isBack = false;
  readonly #resizable: boolean;
  #keys: readonly string[] = [];
  #painted = false;
  #guarded = false;
  #reloadAgreed = false;
  #destroyed = false;
  #closed = false;
  /** Those that are to be seen; one that is modal keeps the input from this window. */
  readonly #children = new Set<Window>();
  /** What lies over its page. */
  #pageCover = UNCOVERED;
  /** What the windows over this one have made room for. */
  #cover = UNCOVERED;
  readonly #aside = new Set<Window>();
  /** The last one that was to be shown meanwhile: a menu's answer can be a window. */
  readonly #opened = new Set<Window>();
  /** The one in which the host was writing when the question came. */
  #interrupted: Window | undefined;
  /** Who was to have the focus then: another one since then is what the host has asked for. */
  #wishBefore: Window | undefined;
  #clickThrough = false;
  /** Pages of other sites in its own, each with a process of its own. */
  #frames: readonly Session[] = [];
  #mouseWatch: NodeJS.Timeout | undefined;

  constructor(options: WindowOptions, around: WindowSurroundings) {
    super();
    this.setMaxListeners(0);
    this.options = options;
    this.#around = around;
    this.#visible = options.show !== false;
    if (this.#visible) this.#comeBeforeCover();
    if (this.#visible && !this.#isAside) around.focus.window = this;
    this.#resizable = options.resizable !== false;
    this.#minimum = { width: options.minWidth ?? 0, height: options.minHeight ?? 0 };
    this.#wishedMinimum = this.#minimum;
    const place = centred(options, around.workArea);
    this.#bounds = { ...place, x: options.x ?? place.x, y: options.y ?? place.y };
    this.#normalBounds = this.#bounds;
    this.#ownPlace = new OwnPlace(this.#bounds);
    this.#work = this.#making = this.#make();
    this.#standOverParent();
  }

  // -- its page

  load(address: string): void {
    this.#address = address;
    this.#then(async (side) => {
      const error = await side.load(address);
      if (error) this.emit("load-failed", address, error);
    });
  }

  reload(): void {
    this.#reloadAgreed = true;
    if (!this.#visible) this.#painted = false;
    this.#then(({ session }) => session.send("Page.reload", {}));
  }

  get address(): string {
    return this.#address;
  }

  get title(): string {
    return this.options.title ?? "";
  }

  get line(): Line | undefined {
    return this.#side?.line;
  }

  /** Chromium's side of the page; nothing while it is made. */
  get page(): Session | undefined {
    return this.#side?.session;
  }

  get targetId(): string | undefined {
    return this.page?.targetId;
  }

  get windowId(): number | undefined {
    return this.#side?.windowId;
  }

  /** The window system's number of it. */
  get systemId(): number | undefined {
    return this.#side?.systemId;
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.#side) this.#side.line.send(channel, args);
    else if (!this.#closed) this.#early.push([channel, args]);
  }

  async processId(): Promise<number | undefined> {
    await this.#work;
    return this.#side && processIdOf(this.#side.session);
  }

  async capture(): Promise<Buffer> {
    const { data } = await (await this.session()).send("Page.captureScreenshot", { format: "png" });
    return Buffer.from(data, "base64");
  }

  async run(script: string): Promise<unknown> {
    return (await this.session()).evaluate(script);
  }

  async heap(): Promise<HeapUse> {
    return (await this.session()).send("Runtime.getHeapUsage");
  }

  /** Bytes that the scripts of its page hold, and those of the pages in its frames. */
  async heapUsed(): Promise<number> {
    const sessions = [await this.session(), ...this.#frames];
    const sizes = await Promise.all(
      sessions.map((session) =>
        session.send("Runtime.getHeapUsage").then(
          ({ usedSize }) => usedSize,
          () => 0, // it has gone
        ),
      ),
    );
    return sizes.reduce((sum, size) => sum + size, 0);
  }

  /** For what the other parts of the desktop do with the page. */
  async session(): Promise<Session> {
    await this.#work;
    if (!this.#side) throw new Error("the window has gone");
    return this.#side.session;
  }

  // -- on the screen

  show(): void {
    if (this.#destroyed) return;
    const wasVisible = this.#visible;
    const wasSeen = wasVisible && !this.#isAside;
    this.#visible = true;
    this.#comeBeforeCover();
    if (!this.#isAside) {
      this.#around.focus.window = this;
      this.#then((side) => (wasSeen ? this.#takeFocus(side) : this.#comeUp(side)));
    }
    this.#standOverParent();
    if (!wasVisible) this.emit("show");
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.#then((side) => side.hide());
    this.#standOverParent();
    this.emit("hide");
  }

  focus(): void {
    // a hidden one would come up unasked
    if (!this.#visible || this.#isAside) return;
    this.#around.focus.window = this;
    this.#then((side) => this.#takeFocus(side));
  }

  minimize(): void {
    this.#arrange("minimized");
  }

  /** A minimised one comes back as it was. */
  restore(): void {
    this.#arrange(this.isMinimized ? this.#beforeMinimized : "normal");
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
    this.#then((side) => side.place(bounds));
  }

  /** Where it stands on displays that do not change. */
  get ownPlace(): Rectangle {
    return this.#ownPlace.at();
  }

  displaysChanged(): void {
    this.#ownPlace.displaysChanged();
  }

  /** Its display has gone, changed or come back, and the host must reach all of it. */
  fitInto(area: Rectangle): void {
    if (this.#arrangement !== "normal") return; // then the window system does it
    const own = this.ownPlace;
    const width = Math.min(own.width, area.width);
    const height = Math.min(own.height, area.height);
    const bounds = { ...keptWithin(area, { ...own, width, height }), width, height };
    this.#allowSize({
      width: Math.min(this.#wishedMinimum.width, width),
      height: Math.min(this.#wishedMinimum.height, height),
    });
    if (!isSame(bounds, this.#bounds)) this.setBounds(bounds);
  }

  get minimumSize(): { width: number; height: number } {
    return this.#minimum;
  }

  setMinimumSize(width: number, height: number): void {
    this.#wishedMinimum = { width, height };
    this.#allowSize({ width, height });
    if (this.#bounds.width < width || this.#bounds.height < height) this.setBounds({});
  }

  #allowSize(minimum: { width: number; height: number }): void {
    this.#minimum = minimum;
    if (this.#visible && !this.#isAside)
      this.#then((side) => side.decorate(this.#decoration, true));
  }

  setIgnoreMouse(on: boolean, { forward = false }: { forward?: boolean } = {}): void {
    clearInterval(this.#mouseWatch);
    this.#clickThrough = on;
    this.#then((side) => side.setClickThrough(on));
    if (on && forward && this.#around.system)
      this.#mouseWatch = setInterval(() => void this.#forwardPointer(), POINTER_FORWARD_EVERY);
  }

  setStoppedKeys(keys: readonly string[]): void {
    this.#keys = keys;
    this.#tellState();
  }

  setDeveloperTools(open: boolean): void {
    this.#then((side) => side.setDeveloperTools(open));
  }

  // -- its end

  close(): void {
    if (this.#destroyed) return;
    if (this.#guarded && this.line?.document !== undefined) this.send("desktop:may-close");
    else this.destroy();
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.emit("close");
    this.#destroyed = true;
    // not in turn: a page whose server does not answer would keep its window open
    void this.#making.then(() => this.#closeSide()).catch(() => this.ended()); // Chromium has gone, and the window with it
  }

  /** A page that comes while its window is being closed keeps it open, and Chromium forgets the wish. */
  async #closeSide(): Promise<void> {
    if (!this.#side) throw new Error("it was never opened");
    for (; !this.#closed; await sleep(CLOSE_AGAIN)) await this.#side?.destroy();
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
    this.#side?.line.close();
    this.#side = undefined;
    this.#standOverParent();
    this.#around.onClosed(this);
    this.emit("closed");
  }

  crashed(reason: string, exitCode: number): void {
    this.line?.leave();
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
    this.#tellState();
    this.#takeKeyboard();
    this.emit(focused ? "focus" : "blur");
  }

  /** Some window managers bring a minimised window back in such a way that Chromium gives its page no keys. */
  #takeKeyboard(): void {
    if (!this.#focused || !this.#isBack) return;
    this.#isBack = false;
    this.#then((side) => side.session.send("Page.bringToFront"));
  }

  /** Reads where the window system has put it. */
  async moved(): Promise<void> {
    if (!this.#side || this.#destroyed) return;
    const { arrangement, bounds } = await this.#side.placed();
    if (arrangement !== this.#arrangement && performance.now() < this.#arrangedUntil) {
      // the window system has not got so far yet
      setTimeout(() => void this.moved().catch(() => {}), ASK_AGAIN);
      return;
    }
    this.#arranged(arrangement);
    if (bounds) this.#accept(bounds);
  }

  /** What its page does for it. */
  heard(channel: string, [first, second]: unknown[]): boolean {
    switch (channel) {
      case "desktop:window-served":
        this.#tellState();
        break;
      case "desktop:take-window":
        if (this.options.movable !== false) void this.#follow(first as Point);
        break;
      case "desktop:take-edge":
        if (this.#hasEdges) void this.#follow(first as Point, String(second));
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
      case "desktop:cover":
        this.#pageCover = first as PageCover;
        this.#stepAside();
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
    this.#side?.line.close();
    this.#side = undefined;
    this.#painted = false;
    this.#pageCover = this.#cover = UNCOVERED;
    this.#aside.clear();
    this.#opened.clear();
    const arrangement = this.#arrangement;
    this.#bounds = this.normalBounds;
    this.#arrangement = "normal";
    this.#work = this.#making = this.#make();
    this.load(this.#address);
    if (this.#visible && arrangement !== "normal") this.#arrange(arrangement);
    if (this.#clickThrough) this.#then((side) => side.setClickThrough(true));
    this.#takeInput();
  }

  /** When Chromium dies meanwhile it is made again after the restart. */
  async #make(tries = MOST_TRIES): Promise<void> {
    const { chromium } = this.#around.browser();
    try {
      await this.#openSide();
    } catch (error) {
      if (this.#destroyed) return;
      this.#around.onProblem(`opening window ${this.id}`, error);
      if (!chromium.hasEnded && tries > 1) await this.#make(tries - 1);
    }
  }

  async #openSide(): Promise<void> {
    const owner = this.#around.lineOwner(this);
    const side = await WindowSide.open(
      this.#around,
      {
        ...owner,
        entered: () => this.emit("entered"),
        left: (document) => {
          this.#guarded = false;
          this.#pageCover = UNCOVERED;
          this.#stepAside();
          owner.left(document);
        },
      },
      this.#pageNews,
      {
        bounds: this.#bounds,
        hidden: !this.#visible || this.#isAside,
        userAgentSuffix: this.options.userAgentSuffix,
        foreignScript: this.options.foreignPage?.script,
        sketch: this.options.sketch,
      },
    );
    for (const [channel, args] of this.#early) side.line.send(channel, args);
    this.#early = [];
    this.#side = side;
    if (side.systemId !== undefined) this.focusChanged(side.systemId === this.#around.focus.has);
    if (!this.#visible || this.#isAside) return;
    side.decorate(this.#decoration, true);
    await this.#takeFocus(side);
  }

  get #pageNews(): PageNews {
    return {
      startedLoading: () => this.emit("started-loading"),
      navigated: (address) => {
        this.#reloadAgreed = false;
        this.#frames = [];
        this.#address = address;
      },
      ready: () => {
        const { title } = this.options;
        if (title)
          this.#then((side) => side.session.evaluate(`document.title = ${JSON.stringify(title)}`));
        this.emit("ready");
      },
      loaded: () => this.emit("loaded"),
      painted: () => {
        if (this.#painted) return;
        this.#painted = true;
        this.emit("ready-to-show");
      },
      minimized: (isMinimized) => {
        if (isMinimized === this.isMinimized) return;
        this.#arrangedUntil = performance.now() + ARRANGED_WITHIN; // Chromium hears of it later
        this.#arranged(isMinimized ? "minimized" : this.#beforeMinimized);
        this.#isBack = !isMinimized;
        this.#takeKeyboard();
      },
      frame: (session) => {
        const others = this.#frames.filter(({ targetId }) => targetId !== session.targetId);
        if (session.targetType !== "worker") this.#frames = [...others, session];
        this.#around.onFrame(this, session);
      },
      windowAsked: (address) => this.#around.onWindowAsked(this, address),
      told: (text) => this.#hearForeignPage(text),
      mayLeave: (moves) => {
        // what a link in a page of ours leads to is a file, which comes while the page stays
        const agreed = moves || this.#reloadAgreed;
        if (!agreed) this.close(); // asks the page
        return agreed;
      },
    };
  }

  #hearForeignPage(text: string): void {
    try {
      const [channel, ...args] = this.options.foreignPage?.hear(text, this.#address) ?? [];
      if (channel !== undefined) this.#around.lineOwner(this).heard(channel, args);
    } catch (error) {
      this.#around.onProblem(`what ${this.#address} asks for`, error);
    }
  }

  get #decoration(): Decoration {
    const { alwaysOnTop, parent, modal } = this.options;
    return {
      above: alwaysOnTop === true,
      parent: parent instanceof Window ? parent.#side : undefined,
      modal: modal === true,
      minimum: this.#minimum,
    };
  }

  /** Also when it seems to be so already: on a busy machine the last news may be an old one. */
  #arrange(arrangement: Arrangement): void {
    const from = this.#arrangement;
    // some window managers minimise nothing: theirs tells when it has been done
    if (arrangement !== "minimized" || !this.#around.system) {
      this.#arranged(arrangement);
      this.#arrangedUntil = performance.now() + ARRANGED_WITHIN;
    }
    this.#then(async (side) => {
      // one that has just been brought back is not over this one yet: it would stay behind alone
      if (arrangement === "minimized")
        await Promise.all([...this.#children].map((child) => child.#work));
      await side.arrange(arrangement, from);
    });
  }

  #arranged(arrangement: Arrangement): void {
    const before = this.#arrangement;
    if (before === arrangement) return;
    if (before === "normal") this.#normalBounds = this.#bounds;
    if (arrangement === "minimized") this.#beforeMinimized = before;
    this.#arrangement = arrangement;
    this.#tellState();
    if (arrangement === "minimized") return;
    // over its parent again
    if (before === "minimized") this.#then((side) => side.decorate(this.#decoration, true));
    this.#stepAside();
    const shown = before === "minimized" ? this.#beforeMinimized : before;
    if (shown === arrangement) return;
    if (arrangement === "maximized") this.emit("maximize");
    if (shown === "maximized") this.emit("unmaximize");
    if (arrangement === "fullscreen") this.emit("enter-full-screen");
    if (shown === "fullscreen") this.emit("leave-full-screen");
  }

  #accept(bounds: Rectangle): void {
    const before = this.#bounds;
    if (isSame(before, bounds)) return;
    this.#bounds = bounds;
    if (this.#arrangement === "normal") this.#ownPlace.moved(bounds);
    if (before.x !== bounds.x || before.y !== bounds.y) this.emit("move");
    if (before.width !== bounds.width || before.height !== bounds.height) this.emit("resize");
  }

  /** Follows the pointer from that place until the button is up: the window, or one edge of it. */
  async #follow(pressedAt: Point, edge?: string): Promise<void> {
    const { system } = this.#around;
    if (!system) return;
    let start = pressedAt;
    let from = this.#bounds;
    for (
      let at = await system.pointer();
      at.pressed && !this.#destroyed;
      at = await system.pointer()
    ) {
      // the page knows whole pixels of its own only
      const by = { x: Math.trunc(at.x - start.x), y: Math.trunc(at.y - start.y) };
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

  async #comeUp(side: WindowSide, takesFocus = true): Promise<void> {
    side.show(this.#bounds, this.#decoration, takesFocus);
    if (!takesFocus) return;
    // the window system has given it the focus, whoever was to have it since
    const { window = this } = this.#around.focus;
    const next = window.isVisible && !window.#isAside ? window : this;
    await next.#side?.focus();
  }

  async #takeFocus(side: WindowSide): Promise<void> {
    if (this.#around.focus.window === this) await side.focus();
  }

  #standOverParent(): void {
    const { parent } = this.options;
    if (!(parent instanceof Window)) return;
    if (this.isVisible) parent.#children.add(this);
    else parent.#children.delete(this);
    if (this.options.modal) parent.#takeInput();
  }

  #takeInput(): void {
    const isBlocked = [...this.#children].some((child) => child.options.modal && !child.#isAside);
    this.#then((side) => side.ignoreInput(isBlocked));
  }

  get #isAside(): boolean {
    const { parent } = this.options;
    return parent instanceof Window && parent.#aside.has(this);
  }

  /** At once, or as soon as the host has answered what lies there. */
  #comeBeforeCover(): void {
    const { parent } = this.options;
    if (!(parent instanceof Window) || parent.#cover.kind === "none") return;
    parent.#opened.add(this);
    if (parent.#cover.kind === "stays") parent.#aside.delete(this);
    else if (!parent.#children.has(this)) parent.#aside.add(this); // it has not been there yet
  }

  /** One that is minimised has taken the others along: nothing moves until it is back. */
  #stepAside(): void {
    const before = this.#cover.kind;
    const { kind } = this.#pageCover;
    if (this.#cover === this.#pageCover || this.isMinimized) return;
    this.#cover = this.#pageCover;
    // the host goes on where he was, unless another one waits for him; or he works in another program, and the
    // question has ended by itself
    const isHere = this.#focused || this.#opened.size > 0;
    const children = [...this.#children];
    const { focus } = this.#around;
    if (before === "none") {
      this.#interrupted = children.find(({ isFocused }) => isFocused);
      this.#wishBefore = focus.window;
    }
    const hasNewWish =
      focus.window?.isVisible === true && ![this, this.#wishBefore].includes(focus.window);
    const moving = children.filter((child) => this.#aside.has(child) !== this.#hasToGo(child));
    for (const child of moving) if (!this.#aside.delete(child)) this.#aside.add(child);
    const modal = children.find(({ options }) => options.modal);
    const next =
      kind === "asks"
        ? this
        : [modal, [...this.#opened].at(-1), this.#interrupted].find(
            (each) => each?.isVisible && !each.#isAside,
          );
    if (kind !== "asks" && isHere && !hasNewWish) focus.window = next ?? this;
    if (kind === "none") {
      this.#opened.clear();
      this.#aside.clear();
    }
    for (const child of moving) {
      const goes = child.#isAside;
      child.#then((side) => (goes ? side.hide() : child.#comeUp(side, isHere)));
    }
    // else the window system gives it the keyboard
    if (
      next &&
      !moving.includes(next) &&
      (next === this ? this.#interrupted : isHere && !hasNewWish)
    )
      next.focus();
    this.#takeInput();
  }

  #hasToGo(child: Window): boolean {
    const { kind, areas } = this.#cover;
    const { x, y } = this.#bounds;
    const covers = areas.some(
      (area) => sharedArea(child.#bounds, { ...area, x: x + area.x, y: y + area.y }) > 0,
    );
    if (kind === "stays") return covers && !this.#opened.has(child);
    return kind === "asks" && (covers || this.#aside.has(child) || child.options.modal === true);
  }

  #tellState(): void {
    const { isMinimized: minimized, isFocused: focused } = this;
    this.send("desktop:window", {
      resizable: this.#hasEdges,
      keys: this.#keys,
      minimized,
      focused,
    });
  }

  /** One that fills the screen is not sized by its edges. */
  get #hasEdges(): boolean {
    return this.#resizable && this.#arrangement === "normal";
  }

  #then(step: (side: WindowSide) => unknown): void {
    this.#work = this.#work.then(async () => {
      const side = this.#side;
      if (!side || this.#closed) return;
      try {
        await step(side);
      } catch (error) {
        // when the page or Chromium went away in the middle, `closed` or a restart follows
        if (this.#side === side && !this.#destroyed)
          this.#around.onProblem(`window ${this.id}`, error);
      }
    });
  }
}
