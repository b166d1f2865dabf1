import { EventEmitter } from "node:events";
import { isDeepStrictEqual } from "node:util";

import { steadyNow } from "#common/steadyNow.ts";
import { coverWaiting } from "#platform/media/main/coverWaiting.ts";
import { type Packet, type PacketFormat, PacketKind } from "#platform/media/programme/packet.ts";

/**
 * One encoded programme, whichever engine makes it. Outputs that begin, or come back, get the
 * pictures since the last key frame first, so nothing is missing from what they show.
 */
export class PacketFeed extends EventEmitter<{ format: []; packet: [packet: Packet] }> {
  format: PacketFormat | undefined;
  #group: Packet[] = [];
  readonly #last = { [PacketKind.PICTURE]: -Infinity, [PacketKind.SOUND]: -Infinity };

  constructor() {
    super();
    this.setMaxListeners(0); // one an output
  }

  take(packet: Packet): void {
    if (packet.kind === PacketKind.FORMAT) {
      this.#takeFormat(packet);
      return;
    }
    // the next engine may begin a moment before the last one ended
    const time = Math.max(packet.time, this.#last[packet.kind] + 1);
    this.#last[packet.kind] = time;
    const placed = { ...packet, time };
    if (packet.kind === PacketKind.PICTURE && packet.key) this.#group = [];
    this.#group.push(placed);
    this.emit("packet", placed);
  }

  /** What comes next has nothing to do with what came before. */
  clear(): void {
    this.#group = [];
  }

  /** The last key frame and all that came after it. */
  get sinceKeyFrame(): readonly Packet[] {
    return this.#group;
  }

  #takeFormat(packet: Packet): void {
    const format = JSON.parse(Buffer.from(packet.data).toString()) as PacketFormat;
    const before = this.format;
    this.format = format;
    // every picture has its time: another rate needs no new connection, which viewers would see
    if (isDeepStrictEqual({ ...format, fps: 0 }, { ...before, fps: 0 })) return;
    this.#group = []; // its pictures need the old decoder
    this.emit("format");
  }
}

const LOOK_EVERY = 20;
const LONGEST_PAUSE = 250;
/** What main was too busy to send is made up for so many times faster than it was made: outputs give up what is late. */
const FASTER = 4;

/** The same programme some time later. */
export class DelayedFeed extends PacketFeed {
  readonly #from: PacketFeed;
  /** With the time at which each was made, or came where that is sooner, by `steadyNow()`. */
  #waiting: (Packet & { readonly at: number })[] = [];
  #lookedAt = steadyNow();
  readonly #timer: NodeJS.Timeout;

  constructor(from: PacketFeed, milliseconds: number) {
    super();
    this.#from = from;
    this.format = from.format;
    from.on("packet", this.#keep);
    from.on("format", this.#change);
    this.#timer = setInterval(() => {
      const now = steadyNow();
      const most = FASTER * Math.min(now - this.#lookedAt, LONGEST_PAUSE);
      this.#lookedAt = now;
      const until = Math.min(now - milliseconds, (this.#waiting[0]?.at ?? 0) + most);
      while ((this.#waiting[0]?.at ?? Infinity) <= until) this.take(this.#waiting.shift()!);
    }, LOOK_EVERY);
  }

  close(): void {
    clearInterval(this.#timer);
    this.#from.off("packet", this.#keep);
    this.#from.off("format", this.#change);
  }

  readonly #keep = (packet: Packet): void => {
    this.#waiting = coverWaiting(this.#waiting, packet);
    // when main stands still many come at once: at their own times viewers miss nothing a second time
    this.#waiting.push({ ...packet, at: Math.min(packet.time, steadyNow()) });
  };

  readonly #change = (): void => {
    const data = Buffer.from(JSON.stringify(this.#from.format));
    const time = this.#waiting.at(-1)?.at ?? 0;
    this.#keep({ kind: PacketKind.FORMAT, stream: 0, key: false, time, data });
  };
}
