import type { SendQueue } from "#platform/system/sendQueue.ts";

/** What is seen of a push's line, twice a second. */
export interface LineReading {
  /** By `performance.now()`. */
  readonly time: number;
  /** Milliseconds of the programme that wait for the receiver. */
  readonly waiting: number;
  /** Sent since the push began. */
  readonly bytes: number;
  /** Pictures that were given up. */
  readonly dropped: number;
  /** Milliseconds for which whoever sends them has waited for a processor, since he began. */
  readonly held: number;
  /** Absent where nobody knows. */
  readonly queue?: SendQueue | undefined;
}

export interface LineWish {
  /** Bits a second of the picture; absent: as many as it has. */
  readonly bitrate?: number;
  /** A key frame is needed at once: those before it were given up. */
  readonly key: boolean;
}

/** With less than this nothing could be recognised. */
const LEAST = 100_000;
/** Milliseconds that wait on a line that is too slow, and on one that has caught up. */
const SLOW = 400;
const FREE = 150;
/**
 * The speed of a line is judged over so many milliseconds. What waits when a connection begins, or when nobody
 * could look for a while, says nothing of the line yet.
 */
const SPAN = 1000;
const LEAST_SPAN = 700;
/** Of that time, how long the sender may have been held up by a busy machine; else the line is not to blame. */
const MOST_HELD = 0.4;
/** A lower rate needs this time to show. */
const EFFECT = 1500;
/** How long a rate must hold before a higher one is tried; twice as long each time when that was too much. */
const TRIAL = 3000;
const LONGEST_TRIAL = 16_000;

/**
 * The rate that a line can carry, found by trying: what waits tells that it is too much, and what went
 * through meanwhile how much it can be.
 */
export class LineRate {
  readonly full: number;
  readonly #audio: number;
  readonly #delay: number;
  #bitrate: number;
  #readings: LineReading[] = [];
  /** When something last went through. */
  #moved = { time: -Infinity, bytes: 0 };
  #dropped = Infinity;
  #loweredAt = -Infinity;
  #raisedAt = -Infinity;
  #trial = TRIAL;

  /** `delay`: milliseconds until a change of the rate reaches the line. */
  constructor(full: number, audio: number, delay = 0) {
    this.full = full;
    this.#audio = audio;
    this.#delay = delay;
    this.#bitrate = full;
  }

  /** Another connection: what waits when it begins says nothing of its speed. */
  connect(): void {
    this.#readings = [];
  }

  take(reading: LineReading): LineWish {
    const { time, waiting, dropped, bytes, queue } = reading;
    const moves = bytes !== this.#moved.bytes;
    const stoodStill = time - this.#moved.time > SPAN;
    if (moves) this.#moved = reading;
    // a line that is cut, or has nothing to carry, has no speed: it is judged by what goes through afterwards
    const hasSpeed = !queue || (queue.bytes > 0 && !queue.isCut);
    if (!hasSpeed || stoodStill) this.#readings = [];
    this.#readings = this.#readings.filter((old) => time - old.time <= SPAN);
    if (hasSpeed) this.#readings.push(reading);
    if (waiting > SLOW) {
      const first = this.#readings[0] ?? reading;
      const span = time - first.time;
      const isLine = span >= LEAST_SPAN && reading.held - first.held < MOST_HELD * span;
      if (isLine && moves && time - this.#loweredAt > EFFECT + this.#delay) this.#lower(time);
    } else if (waiting < FREE && this.#bitrate < this.full) {
      const changedAt = Math.max(this.#loweredAt, this.#raisedAt);
      if (time - changedAt > this.#trial + this.#delay) this.#raise(time);
    }
    const key = dropped > this.#dropped;
    this.#dropped = dropped;
    return this.#bitrate < this.full ? { bitrate: this.#bitrate, key } : { key };
  }

  #lower(time: number): void {
    const [first, last] = [this.#readings[0]!, this.#readings.at(-1)];
    const speed = (8000 * (last.bytes - first.bytes)) / Math.max(1, last.time - first.time);
    const carried = 0.8 * speed - this.#audio;
    if (carried >= this.full) return; // it catches up
    // it had just been raised: the line carries no more than before
    this.#trial =
      time - this.#raisedAt < 2 * TRIAL + this.#delay
        ? Math.min(LONGEST_TRIAL, 2 * this.#trial)
        : TRIAL;
    this.#bitrate = Math.round(Math.max(LEAST, Math.min(0.8 * this.#bitrate, carried)));
    this.#loweredAt = time;
  }

  #raise(time: number): void {
    this.#bitrate = Math.min(this.full, Math.round(1.35 * this.#bitrate));
    if (time - this.#raisedAt < 2 * this.#trial + this.#delay) this.#trial = TRIAL; // the one before was right
    this.#raisedAt = time;
  }
}
