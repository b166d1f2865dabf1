import { EventEmitter } from "node:events";

import { Output } from "#platform/media/outputs/output.ts";
import { DelayedFeed, type PacketFeed } from "#platform/media/outputs/packetFeed.ts";
import {
  type PushHappening,
  type PushReport,
  pushStep,
  stopped,
} from "#platform/media/outputs/pushStates.ts";

export interface PushOptions {
  /** Where the live is taken: "rtmp://...". Holds the stream's key; never logged. */
  readonly address: string;
  readonly audioBitrate: number;
  /** Seconds by which viewers see it later. */
  readonly delay: number;
}

/**
 * Pictures wait for sound that is late, but not long. The system keeps little of what a receiver does
 * not take: else it would swallow the stream for a long time before anybody noticed.
 */
const LIVE_FLV = (
  "-flvflags no_duration_filesize -flush_packets 1 -max_interleave_delta 100000 " +
  "-rw_timeout 3000000 -send_buffer_size 131072 -f flv"
).split(" ");

/** The push of a live: one ffmpeg at a time, a new one whenever it ends before it should. */
export class Push extends EventEmitter<{ told: [report: PushReport] }> {
  readonly #feed: PacketFeed;
  readonly #name: string;
  #state = stopped;
  #options: PushOptions | undefined;
  #delayed: DelayedFeed | undefined;
  #output: Output | undefined;
  #timers: NodeJS.Timeout[] = [];
  /** Of the outputs that have ended. */
  #past = { pictures: 0, dropped: 0, bytes: 0 };

  constructor(feed: PacketFeed, name: string) {
    super();
    this.#feed = feed;
    this.#name = name;
    // a decoder of viewers cannot follow a change of size within one connection
    feed.on("format", () => {
      if (this.#output?.hasBegun) this.#output.kill();
    });
  }

  /** Again while one runs: says how that one stands. */
  start(options: PushOptions): void {
    const isNew = this.#state.phase === "stopped" || this.#state.phase === "stopping";
    if (isNew || options.address !== this.#options?.address) {
      this.#options = options;
      this.#output?.kill();
      this.#delayed?.close();
      this.#delayed =
        options.delay > 0 ? new DelayedFeed(this.#feed, options.delay * 1000) : undefined;
      if (isNew) this.#past = { pictures: 0, dropped: 0, bytes: 0 };
    }
    this.#happened({ what: "start" });
  }

  stop(): void {
    this.#happened({ what: "stop" });
  }

  get isWanted(): boolean {
    return this.#state.phase !== "stopped" && this.#state.phase !== "stopping";
  }

  /** Where it goes; a start that names no other place leaves it there. */
  get address(): string | undefined {
    return this.isWanted ? this.#options?.address : undefined;
  }

  /** Until its last process has ended. */
  get isActive(): boolean {
    return this.#state.phase !== "stopped";
  }

  /** Pictures are on their way to the receiver. */
  get isConnected(): boolean {
    return this.#output?.isLive ?? false;
  }

  get processId(): number | undefined {
    return this.#output?.processId;
  }

  get figures(): Output["figures"] {
    const now = this.#output?.figures ?? { pictures: 0, dropped: 0, bytes: 0 };
    return {
      pictures: this.#past.pictures + now.pictures,
      dropped: this.#past.dropped + now.dropped,
      bytes: this.#past.bytes + now.bytes,
    };
  }

  #happened(happening: PushHappening): void {
    const step = pushStep(this.#state, happening, Date.now());
    this.#state = step.state;
    if (!this.isWanted) this.#clearTimers();
    if (step.connectIn !== undefined) this.#after(step.connectIn, () => this.#connect());
    if (step.wakeIn !== undefined)
      this.#after(step.wakeIn, () => this.#happened({ what: "waited" }));
    for (const report of step.tell) this.emit("told", report);
    if (!step.end) return;
    this.#delayed?.close();
    if (this.#output) this.#output.finish();
    else this.#happened({ what: "ended" });
  }

  #connect(): void {
    if (!this.#options || !this.isWanted) return;
    const { address, audioBitrate } = this.#options;
    this.#output?.kill(); // never two at once: nobody would end the first
    const output = new Output({
      feed: this.#delayed ?? this.#feed,
      target: address,
      format: LIVE_FLV,
      audioBitrate,
      name: this.#name,
    });
    this.#output = output;
    output.on("live", () => this.#happened({ what: "connected" }));
    output.on("ended", (failure) => {
      if (this.#output !== output) return;
      this.#output = undefined;
      const { pictures, dropped, bytes } = output.figures;
      this.#past.pictures += pictures;
      this.#past.dropped += dropped;
      this.#past.bytes += bytes;
      this.#happened(failure && this.isWanted ? { what: "lost", failure } : { what: "ended" });
    });
  }

  #after(milliseconds: number, act: () => void): void {
    this.#timers.push(setTimeout(act, milliseconds));
  }

  #clearTimers(): void {
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers = [];
  }
}
