import type { Rectangle } from "#platform/desktop/main/contract.ts";

/** In milliseconds: so long it stands where somebody has put it; what comes sooner belongs to one move. */
const STANDS_AFTER = 3000;

/**
 * Where a window belongs. When a display changes, the window system and the program move it, before and after they
 * tell so: that lasts as long as the display is like this, and then the window goes back.
 */
export class OwnPlace {
  #place: Rectangle;
  #now: Rectangle;
  #since = -Infinity;
  /** It stands where it does for the sake of a display. */
  #isPushed = false;
  #displaysChangedAt = -Infinity;

  constructor(place: Rectangle) {
    this.#place = this.#now = place;
  }

  moved(to: Rectangle, time = performance.now()): void {
    this.#place = this.at(time);
    this.#now = to;
    this.#since = time;
    this.#isPushed = time - this.#displaysChangedAt < STANDS_AFTER;
  }

  displaysChanged(time = performance.now()): void {
    this.#place = this.at(time);
    this.#displaysChangedAt = time;
    if (time - this.#since < STANDS_AFTER) this.#isPushed = true;
  }

  at(time = performance.now()): Rectangle {
    return !this.#isPushed && time - this.#since >= STANDS_AFTER ? this.#now : this.#place;
  }
}
