/** In milliseconds: one hears twice a second of what has left; a longer time between two pictures is a pause. */
const EVEN = 1000;
/** Pictures must leave for so long before a pause is over: who gives up a dead line reports some once more. */
const PROOF = 1000;

/** How long viewers had no new picture, by when those that they got have left the machine. */
export class ViewersPause {
  /** The last picture before the newest pause, the first after it, and the last so far. */
  #before = 0;
  #begun = 0;
  #last = 0;

  take(sentAt: number): void {
    if (this.#last === 0) this.#before = sentAt;
    if (sentAt - this.#last > EVEN) {
      if (this.#isProven) this.#before = this.#last;
      this.#begun = sentAt;
    }
    this.#last = sentAt;
  }

  isOver(now: number): boolean {
    return this.#isProven && now - this.#last <= EVEN;
  }

  /** Of the newest one, which may go on, if it has lasted beyond that time; else 0. */
  lengthSince(time: number, now: number): number {
    if (this.#last === 0) return 0;
    if (!this.isOver(now)) return now - (this.#isProven ? this.#last : this.#before);
    return this.#begun > time ? this.#begun - this.#before : 0;
  }

  get #isProven(): boolean {
    return this.#last - this.#begun >= PROOF;
  }
}
