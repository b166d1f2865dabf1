import type { EventEmitter } from "node:events";

import type { Cookie } from "#common/cookie.ts";
import type { OpenStoreFile } from "#common/storeFile.ts";

/**
 * The desktop as the program above sees it: windows in the system's Chromium, their messages,
 * cookies, guests, dialogs and downloads. It knows nothing of what the program does with them.
 * Everything about a window can be read at once: the Chromium side is made and steered behind it.
 */
export interface Desktop extends EventEmitter<DesktopEvents> {
  /** True where no display exists: windows are drawn but nobody sees them. */
  readonly headless: boolean;
  /** The process to which all its windows belong, until Chromium is started again. */
  readonly processId: number | undefined;
  readonly screen: Screen;
  readonly messages: Messages;
  readonly cookies: Cookies;
  readonly requests: Requests;

  createWindow(options: WindowOptions): DesktopWindow;
  /** Every window that is not closed. */
  readonly windows: readonly DesktopWindow[];
  windowById(id: number): DesktopWindow | undefined;
  /**
   * A page that never has a window. It takes part in messages like a window's page. It is there at once, and tells
   * what becomes of it from its first load on.
   */
  openBackgroundPage(address: string): BackgroundPage;

  /** The script that a served page of ours must run first: it carries the stores' content. */
  firstScript(): string;
  /** What every page of ours must be served with: it can open no windows by itself. */
  readonly pageHeaders: Readonly<Record<string, string>>;
  /** Whether a request to our page server comes from one of our own pages. */
  isOwnRequest(headers: Record<string, string | string[] | undefined>): boolean;

  /** Asks the host for a folder, in front of `over`; nothing when he gives none. Blocks no one but the asker. */
  chooseFolder(options: {
    title?: string;
    over?: DesktopWindow | undefined;
  }): Promise<string | undefined>;
  /** Downloads an address, one made by a page (blob:) too, and completes with the file's path. */
  download(request: DownloadRequest): Promise<string>;
  /** Ends the process that has all connections of the pages; Chromium starts another at once. */
  restartNetwork(): void;
  /** The browser knows no sound server but the one with which it began. */
  restartSound(): void;
  /** Ends Chromium with everything in it. */
  close(): Promise<void>;
}

export interface DesktopEvents {
  /** Chromium died and runs again; the windows have come back by themselves. */
  restarted: [];
  /** It dies again and again: the windows go. */
  "given-up": [];
  /** The system shows no window in which the host could choose a file. */
  "chooser-failed": [];
  /** `screen` has other displays than before, or one of them has another size. */
  "displays-changed": [];
  /** A page asked for a new window. Nothing opens by itself. */
  "open-address": [address: string, from: DesktopWindow];
}

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Display {
  id: number;
  bounds: Rectangle;
  workArea: Rectangle;
  scaleFactor: number;
  rotation: number;
}

export interface Screen {
  readonly displays: readonly Display[];
  readonly primary: Display;
  /** The same as `displays` after a look: one may have been plugged in or out. */
  refresh(): Promise<readonly Display[]>;
  nearest(point: { x: number; y: number }): Display;
  /** The display that shows most of the rectangle. */
  matching(bounds: Rectangle): Display;
  cursor(): Promise<{ x: number; y: number }>;
}

/** Sizes and positions are device-independent pixels and mean the page's content. */
export interface WindowOptions {
  title?: string | undefined;
  width: number;
  height: number;
  minWidth?: number | undefined;
  minHeight?: number | undefined;
  /** Centred on the primary display when absent. */
  x?: number | undefined;
  y?: number | undefined;
  /** Default true. A hidden window is loaded and drawn but not on the screen. */
  show?: boolean | undefined;
  resizable?: boolean | undefined;
  movable?: boolean | undefined;
  alwaysOnTop?: boolean | undefined;
  /** Stays above its parent and closes with it. */
  parent?: DesktopWindow | undefined;
  /** While it is open its parent takes no input. */
  modal?: boolean | undefined;
  /** A page of ours or of the service in it may read answers of other origins. */
  crossOrigin?: boolean | undefined;
  /** What stands in it until its page comes: the content of an HTML document, without scripts. */
  sketch?: string | undefined;
  /** Added to the browser's own name in every request. */
  userAgentSuffix?: string | undefined;
  /** For a window that a page of elsewhere fills: it has no line, and says what this lets it say. */
  foreignPage?: ForeignPage | undefined;
}

export interface ForeignPage {
  /** Runs before the page's own scripts; `tell(text)` reaches `hear`. */
  script: string;
  /** The message that it means, heard as if one of our pages had sent it; nothing when refused. */
  hear(text: string, address: string): readonly [channel: string, ...args: unknown[]] | undefined;
}

export interface HeapUse {
  usedSize: number;
  totalSize: number;
  /** Of the document: its elements and styles. */
  embedderHeapUsedSize: number;
  /** Of buffers and long texts, which lie outside the scripts' heap. */
  backingStorageSize: number;
}

export interface DesktopWindow extends EventEmitter<WindowEvents> {
  /** Never used twice in a run. */
  readonly id: number;
  readonly options: WindowOptions;

  load(address: string): void;
  reload(): void;
  readonly address: string;
  readonly title: string;
  /** One way, in order; held back until the page can take it. */
  send(channel: string, ...args: unknown[]): void;
  /** Operating system's id of the page's process. */
  processId(): Promise<number | undefined>;
  /** What its scripts and its document hold, in bytes by Chromium's own names. */
  heap(): Promise<HeapUse>;
  /** The page as it is drawn now, a PNG. */
  capture(): Promise<Buffer>;
  /** Runs a script in the page, a remote one too. */
  run(script: string): Promise<unknown>;

  show(): void;
  hide(): void;
  focus(): void;
  minimize(): void;
  /** Out of minimised, maximised or full screen. */
  restore(): void;
  maximize(): void;
  setFullScreen(on: boolean): void;
  readonly isVisible: boolean;
  readonly isFocused: boolean;
  readonly isMinimized: boolean;
  readonly isMaximized: boolean;
  readonly isFullScreen: boolean;

  readonly bounds: Rectangle;
  setBounds(bounds: Partial<Rectangle>): void;
  /** The bounds before it was maximised, minimised or full screen. */
  readonly normalBounds: Rectangle;
  readonly minimumSize: { width: number; height: number };
  setMinimumSize(width: number, height: number): void;
  /** Clicks fall through to what lies beneath; with `forward` the page still sees the mouse move. */
  setIgnoreMouse(on: boolean, options?: { forward?: boolean }): void;

  /**
   * Keys that the page must not see, by the text `ctrl+shift+i`: each raises a "key" event.
   * They are stopped in the page, before its own listeners.
   */
  setStoppedKeys(keys: readonly string[]): void;
  setDeveloperTools(open: boolean): void;

  /** Asks the page first when it guards its closing; `destroy` does not. */
  close(): void;
  destroy(): void;
  readonly isDestroyed: boolean;
}

export interface WindowEvents {
  /** Our page has begun to run: what it is sent now reaches it before it draws; after each load. */
  entered: [];
  /** The document can be used; after each load. */
  ready: [];
  /** Everything of the page is loaded; after each load. */
  loaded: [];
  "started-loading": [];
  /** Painted for the first time; a window created hidden can be shown without a flash. */
  "ready-to-show": [];
  show: [];
  hide: [];
  focus: [];
  blur: [];
  move: [];
  resize: [];
  /** The host has let go of the edge. */
  resized: [];
  maximize: [];
  unmaximize: [];
  "enter-full-screen": [];
  "leave-full-screen": [];
  key: [key: string, repeated: boolean];
  /** Before it goes; the window still answers. */
  close: [];
  /** It has gone. */
  closed: [];
  /** The page's process has ended; the window stays and can be reloaded. */
  crashed: [reason: "crashed" | "killed" | "oom", exitCode: number];
  "load-failed": [address: string, error: string];
  unresponsive: [];
}

export interface BackgroundPageEvents {
  /** A process of its own has begun to load it; Chromium does not always say which. */
  begun: [processId: number | undefined];
  crashed: [];
}

export interface BackgroundPage extends EventEmitter<BackgroundPageEvents> {
  readonly id: number;
  send(channel: string, ...args: unknown[]): void;
  /** After its death; fails where Chromium has died too, which brings it back by itself. */
  reload(): Promise<void>;
  /** In another process, also where the one before it hangs. */
  open(): Promise<void>;
  /** For good, with the devices that it holds. */
  close(): void;
}

/** Who sent a message: known from the connection, never from the message. */
export interface Sender {
  /** The window's id, or the background page's. */
  readonly id: number;
  readonly window: DesktopWindow | undefined;
  /** The page's real address. */
  readonly address: string;
  send(channel: string, ...args: unknown[]): void;
}

/**
 * The pages' messages. Only the top document of a window at our own address has a line. One handler
 * a channel answers; a handler that throws answers with its message; a call without a handler fails.
 */
export interface Messages {
  on(channel: string, listener: (sender: Sender, ...args: unknown[]) => void): () => void;
  /** Answers `call` and `callSync` alike. Main goes on while a page waits. */
  handle(channel: string, handler: (sender: Sender, ...args: unknown[]) => unknown): () => void;
  /** To every page. */
  broadcast(channel: string, ...args: unknown[]): void;
  openStore: OpenStoreFile;
}

export interface CookieFilter {
  /** An address that the cookie would be sent to. */
  url?: string;
  name?: string;
  /** This domain and those beneath it. */
  domain?: string;
}

/** One jar for all windows and guests. */
export interface Cookies extends EventEmitter<{ changed: [cookies: readonly Cookie[]] }> {
  get(filter?: CookieFilter): Promise<Cookie[]>;
  /** Fails when Chromium refuses the cookie. */
  set(cookie: Partial<Cookie> & { name: string; value: string; url?: string }): Promise<void>;
  remove(filter: CookieFilter): Promise<void>;
  /** Cookies, local storage and databases of all addresses. */
  clearStorage(): Promise<void>;
}

/** Rules for what the pages ask of the network; a rule set again under the same name replaces it. */
export interface Requests {
  setRule(name: string, rule: RequestRule | undefined): void;
  setStock(stock: FileStock): void;
}

/** Files of the service that we have ourselves: pages get them in its place, under the same address. */
export interface FileStock {
  /** Whether the file at this address never changes, so that it may be kept. */
  keeps(address: string): boolean;
  find(address: string): Promise<Buffer | undefined>;
  /** What will do when the service does not give the file. */
  findSubstitute(address: string): Promise<Buffer | undefined>;
}

export interface RequestRule {
  /** Host names the rule is for, subdomains excluded; with a port for that port alone. */
  hosts: readonly string[];
  /** Addresses that contain one of these are left alone. */
  except?: readonly string[];
  /** Headers laid over the page's own. */
  headers?: Record<string, string>;
  /** The same address at another host. */
  redirectTo?: string;
}

export interface DownloadRequest {
  address: string;
  folder: string;
  /** Only its last path element counts; the server's name when absent. */
  fileName?: string;
  /** Whose page made a blob: address, and whose cookies are sent. */
  from: DesktopWindow;
  onProgress?: (received: number, total: number) => void;
}
