import { EventEmitter, once } from "node:events";

import type { Browser } from "#platform/desktop/main/browser.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type { BackgroundPage } from "#platform/desktop/main/contract.ts";
import { Line, type LineOwner } from "#platform/desktop/main/line.ts";
import { processIdOf } from "#platform/desktop/main/processId.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";

/**
 * One of our pages as a frame of the extension's background document: no window, full speed, all
 * devices. A new process after a crash is a new session; handlers and listeners stay.
 */
export interface BackgroundSurroundings {
  browser(): Browser;
  stores: StoreFiles;
  origin: string;
  lineOwner(page: Background): LineOwner;
}

const LOADING = 60_000;

export class Background extends EventEmitter<{ crashed: []; ready: [] }> implements BackgroundPage {
  readonly id: number;
  readonly address: string;
  readonly #around: BackgroundSurroundings;
  #outer: Session | undefined;
  /** Known before the frame has an address, and the same for every process that shows it. */
  #frameId: string | undefined;
  #line: Line | undefined;
  #openings = 0;
  #early: [channel: string, args: unknown[]][] = [];

  constructor(id: number, address: string, around: BackgroundSurroundings) {
    super();
    this.id = id;
    this.address = address;
    this.#around = around;
  }

  /** Also after its process, the extension's or Chromium's has died. */
  async open(): Promise<void> {
    this.#openings++;
    try {
      await this.#open();
    } finally {
      this.#openings--;
    }
  }

  async #open(): Promise<void> {
    this.#line?.close();
    this.#line = undefined;
    const outer = await this.#around.browser().openBackground((frame) => {
      this.#made(frame).catch(() => {}); // gone already: another follows
    });
    const { result } = await outer.send("Runtime.evaluate", {
      expression: `document.querySelector("iframe")`,
    });
    const { node } = await outer.send("DOM.describeNode", { objectId: result.objectId! });
    this.#frameId = node.frameId;
    this.#outer = outer;
    await this.#load();
  }

  get line(): Line | undefined {
    return this.#line;
  }

  get frameId(): string | undefined {
    return this.#frameId;
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.#line) this.#line.send(channel, args);
    else this.#early.push([channel, args]);
  }

  async processId(): Promise<number | undefined> {
    // the frame's own session gives no traces
    return this.#outer && processIdOf(this.#outer, this.frameId);
  }

  /** In a new frame where the old one's surroundings are gone. */
  async reload(): Promise<void> {
    try {
      await this.#load();
    } catch (error) {
      if (this.#openings > 0) throw error;
      await this.open();
    }
  }

  close(): void {
    const expression = `document.querySelector("iframe").remove()`;
    this.#outer?.tell("Runtime.evaluate", { expression });
  }

  async #load(): Promise<void> {
    const ready = once(this, "ready", { signal: AbortSignal.timeout(LOADING) });
    ready.catch(() => {}); // told by the await below
    await this.#outer?.evaluate(
      `void (document.querySelector("iframe").src = ${JSON.stringify(this.address)})`,
    );
    await ready;
  }

  async #made(frame: Session): Promise<void> {
    this.#line?.close();
    this.#line = new Line(
      frame,
      this.#around.origin,
      this.#around.stores,
      this.#around.lineOwner(this),
    );
    for (const [channel, args] of this.#early) this.#line.send(channel, args);
    this.#early = [];
    frame.on("Inspector.targetCrashed", () => {
      this.#line?.leave();
      this.emit("crashed");
    });
    frame.on("Page.domContentEventFired", () => this.emit("ready"));
    frame.on("Target.attachedToTarget", ({ sessionId }) =>
      frame.chromium.session(sessionId).tell("Runtime.runIfWaitingForDebugger"),
    );
    await Promise.all([
      frame.send("Page.enable", {}),
      this.#line.open(),
      frame.send("Runtime.runIfWaitingForDebugger"),
    ]);
  }
}
