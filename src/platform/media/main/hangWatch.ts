import type { SendQueue } from "#platform/system/sendQueue.ts";

/** Milliseconds of the programme that wait. */
const LONG = 700;
/** Milliseconds for which that was the sender's fault. */
const SURE = 500;
/** One that runs, or waits for a processor, for more than this share of the time is only slow. */
const BUSY = 0.2;
/** Who looks more seldom was held up himself, and has not served the sender either. */
const LOOKS_WITHIN = 400;

interface Reading {
  /** By `performance.now()`. */
  readonly time: number;
  /** Milliseconds of the programme that wait for the receiver. */
  readonly waiting: number;
  /** He does nothing and wants nothing at present. */
  readonly isResting: boolean;
  /** Milliseconds for which he has run since he began, and for which he has waited for a processor. */
  readonly ran: number;
  readonly held: number;
  /** Absent where nobody knows. */
  readonly queue?: SendQueue | undefined;
}

/** Finds a sender that hangs: he has work and a free line, and does nothing. */
export class HangWatch {
  #since: Reading | undefined;
  #lookedAt = 0;

  take(reading: Reading): boolean {
    const { time, waiting, ran, held, queue, isResting } = reading;
    if (time - this.#lookedAt > LOOKS_WITHIN) this.#since = undefined;
    this.#lookedAt = time;
    if (waiting === 0 || queue?.bytes !== 0 || !isResting) {
      this.#since = undefined;
      return false;
    }
    const since = this.#since;
    const busy = since ? ran + held - since.ran - since.held : 0;
    if (!since || busy > BUSY * (time - since.time)) this.#since = reading;
    return waiting > LONG && time - this.#since!.time > SURE;
  }
}
