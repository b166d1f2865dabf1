import { EventEmitter } from "node:events";

import type { Browser } from "#platform/desktop/main/browser.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type { BackgroundPage, BackgroundPageEvents } from "#platform/desktop/main/contract.ts";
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

export class Background extends EventEmitter<BackgroundPageEvents> implements BackgroundPage {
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
    this.#outer = undefined;
    const outer = await this.#around.browser().openBackground((frame) => {
      this.#made(frame).catch(() => {}); // gone already: another follows
    });
    const { result } = await outer.send("Runtime.evaluate", {
      expression: `document.querySelector("iframe")`,
    });
    const { node } = await outer.send("DOM.describeNode", { objectId: result.objectId! });
    this.#frameId = node.frameId;
    this.#outer = outer;
    await this.#load(outer);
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

  /** In a new frame where the old one's surroundings are gone. */
  async reload(): Promise<void> {
    try {
      if (this.#outer) await this.#load(this.#outer);
    } catch (error) {
      if (this.#openings > 0) throw error;
      await this.open();
    }
  }

  close(): void {
    const expression = `document.querySelector("iframe").remove()`;
    this.#outer?.tell("Runtime.evaluate", { expression });
  }

  async #load(outer: Session): Promise<void> {
    await outer.evaluate(
      `void (document.querySelector("iframe").src = ${JSON.stringify(this.address)})`,
    );
  }

  async #made(frame: Session): Promise<void> {
    this.#line?.close();
    const { origin, stores, lineOwner } = this.#around;
    const line = new Line(frame, origin, stores, lineOwner(this));
    this.#line = line;
    for (const [channel, args] of this.#early) line.send(channel, args);
    this.#early = [];
    frame.on("Inspector.targetCrashed", () => {
      line.leave();
      this.emit("crashed");
    });
    frame.on("Inspector.targetReloadedAfterCrash", () => void this.#begun(line));
    frame.on("Target.attachedToTarget", ({ sessionId }) =>
      frame.chromium.session(sessionId).tell("Runtime.runIfWaitingForDebugger"),
    );
    await Promise.all([line.open(), frame.send("Runtime.runIfWaitingForDebugger")]);
    await this.#begun(line);
  }

  /** Its process is asked for at once: one that hangs does not tell. */
  async #begun(line: Line): Promise<void> {
    // the frame's own session gives no traces
    const processId = this.#outer && (await processIdOf(this.#outer, this.#frameId));
    if (this.#line === line) this.emit("begun", processId);
  }
}
