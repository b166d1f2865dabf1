import type { Standstill } from "#platform/media/protocol.ts";

/** In milliseconds. Main speaks once a second. */
const LONG = 4000;
const LOOK_EVERY = 500;

/**
 * Main alone sends the streams on: while it stands still nothing leaves the machine, and it cannot say so itself.
 * The page that asks hears it from here.
 */
export class StandstillWatch {
  #asker: MessagePort | undefined;
  #heard: number | undefined;
  /** By main's own clock, when it said that; absent where it may have spoken unheard. */
  #said: number | undefined;
  #isLong = false;

  constructor() {
    let looked = performance.now();
    setInterval(() => {
      const now = performance.now();
      // the machine slept, or had no time for this worker either
      if (this.#heard !== undefined) this.#heard += Math.max(0, now - looked - 2 * LOOK_EVERY);
      looked = now;
      this.#look(now);
    }, LOOK_EVERY);
  }

  /** A page that is loaded again takes its own place. */
  answer(asker: MessagePort): void {
    this.#asker = asker;
  }

  /** Main has said what time it is there: how long it stood still it knows best, words can be late. */
  heard(time: number): void {
    const milliseconds = time - (this.#said ?? time);
    // when the machine slept nobody could tell before
    if (this.#isLong || milliseconds > LONG) this.#tell({ isOver: true, milliseconds });
    this.#heard = performance.now();
    this.#said = time;
    this.#isLong = false;
  }

  /** Without a line nobody knows. */
  lineLost(): void {
    this.#heard = this.#said = undefined;
  }

  #look(now: number): void {
    if (this.#isLong || this.#heard === undefined || now - this.#heard < LONG) return;
    this.#isLong = true;
    this.#tell({ isOver: false, milliseconds: now - this.#heard });
  }

  #tell(standstill: Standstill): void {
    this.#asker?.postMessage(standstill);
  }
}
