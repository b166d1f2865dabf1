import type { LineState } from "#platform/system/lineWatch.ts";

export interface LineOptions {
  /** Milliseconds there and back. */
  readonly trip?: number;
  /** Bytes that wait before its slowest part; what comes then is lost, and connections send less. */
  readonly router?: number;
  /** From which second until which another upload takes what it can get. */
  readonly others?: readonly [from: number, until: number];
}

/** One connection: what it may have on its way, what of that waits at the router, and when it last lost something. */
interface Flow {
  window: number;
  flying: number;
  queued: number;
  lostAt: number;
}

const newFlow = (): Flow => ({ window: 40_000, flying: 0, queued: 0, lostAt: -Infinity });
/** Bytes that the sender's system takes. */
const SOCKET = 70_000;
const PACKET = 1448;

/** A TCP connection over a line, for tests of what a push makes of it. All sizes are bytes, all times milliseconds. */
export class SimulatedLine {
  readonly #trip: number;
  readonly #router: number;
  readonly #others: readonly [number, number];
  readonly #own = newFlow();
  readonly #other = newFlow();
  #unsent = 0;
  #arrived = 0;
  readonly #acknowledged: { readonly at: number; readonly own: number; readonly other: number }[] =
    [];

  constructor({ trip = 40, router = 60_000, others = [0, 0] }: LineOptions) {
    this.#trip = trip;
    this.#router = router;
    this.#others = others;
  }

  get takesMore(): boolean {
    return this.#unsent + this.#own.flying < SOCKET;
  }

  give(size: number): void {
    this.#unsent += size;
  }

  stateAt(time: number): LineState {
    const queue = Math.round(this.#unsent + this.#own.flying);
    return { time, queue, arrived: Math.round(this.#arrived), trip: this.#trip };
  }

  /** `speed`: bits a second. Returns what has reached the other side. */
  pass(time: number, span: number, speed: number): number {
    const [own, other] = [this.#own, this.#other];
    const [from, until] = this.#others;
    const isShared = time >= from * 1000 && time < until * 1000;
    other.window = isShared ? Math.max(other.window, 15_000) : 0;
    const isFull = this.#unsent > own.window - own.flying;
    this.#unsent -= send(own, this.#unsent);
    send(other, Infinity);

    const queued = own.queued + other.queued;
    for (const flow of [own, other])
      if (queued > this.#router && flow.queued > 0 && time - flow.lostAt > this.#trip + 200) {
        flow.window = Math.max(6000, 0.7 * flow.window);
        flow.lostAt = time;
      } else if (flow === other || isFull)
        flow.window = Math.min(
          400_000,
          flow.window + (4 * PACKET * span) / Math.max(this.#trip, 40),
        );

    const passed = Math.min(queued, (speed * span) / 8000);
    const ours = queued > 0 ? (passed * own.queued) / queued : 0;
    own.queued -= ours;
    other.queued -= passed - ours;
    this.#acknowledged.push({ at: time + this.#trip, own: ours, other: passed - ours });
    while (this.#acknowledged[0]!.at <= time) {
      const known = this.#acknowledged.shift()!;
      own.flying -= known.own;
      other.flying -= known.other;
      this.#arrived += known.own;
    }
    return ours;
  }
}

/** As much as its window allows. */
function send(flow: Flow, size: number): number {
  const sent = Math.min(size, Math.max(0, flow.window - flow.flying));
  flow.flying += sent;
  flow.queued += sent;
  return sent;
}
