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
  #sent = 0;
  #most = 0;
  /** Until when things arrived, as far as was seen, and since when nothing has been on its way. */
  #at: number;
  #free = Infinity;
  isDoubtful = false;

  constructor(time: number) {
    this.#at = time;
  }

  /**
   * `bytes`: sent, as the sender says a little later; he counts more than his line carries. Where nobody knows the
   * queue all has arrived.
   */
  take(time: number, bytes: number, queue: SendQueue | undefined): void {
    const waiting = queue?.bytes ?? 0;
    const arrived = bytes - waiting;
    const wasDoubtful = this.isDoubtful;
    const isTaken = arrived - this.#most > (bytes - this.#sent) / 2;
    this.isDoubtful = waiting > 0 && (queue?.isCut === true || !isTaken);
    this.#sent = bytes;
    if (!wasDoubtful || !this.isDoubtful) this.#at = time;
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
