import type { SendQueue } from "#platform/system/sendQueue.ts";

/** Milliseconds without a word of the receiver's, though it owes one. */
const SILENCE = 1000;
/** For how long all must have arrived before nobody but the sender can be to blame. */
const SURE = 750;

/**
 * What of a push has arrived. Whoever sends it counts as sent what the system has taken from him, and of a picture
 * that hardly changes that takes half a minute's worth.
 */
export class Receipt {
  #most = 0;
  /** When something last arrived, and since when nothing has been on its way. */
  #at: number;
  #free = Infinity;
  isDoubtful = false;

  constructor(time: number) {
    this.#at = time;
  }

  /** `bytes`: sent, as the sender says a little later. Where nobody knows the queue all has arrived. */
  take(time: number, bytes: number, queue: SendQueue | undefined): void {
    const waiting = queue?.bytes ?? 0;
    const arrived = bytes - waiting;
    this.isDoubtful = waiting > 0 && arrived <= this.#most;
    if (!this.isDoubtful) this.#at = time;
    this.#most = Math.max(this.#most, arrived);
    this.#free = queue && waiting === 0 ? Math.min(this.#free, time) : Infinity;
  }

  /** When the last picture arrived that left at that time. */
  arrivalOf(sentAt: number, now: number): number {
    return this.isDoubtful && now - this.#at > SILENCE ? Math.min(sentAt, this.#at) : sentAt;
  }

  isLineFree(now: number): boolean {
    return now - this.#free >= SURE;
  }
}
