/*
 * Keeps the last known list of displays and picks from it the one nearest to a point or sharing
 * most with a rectangle. `refresh` replaces the list; everything else but the pointer is answered
 * from it at once.
 */
import type { Display, Rectangle, Screen } from "#platform/desktop/main/contract.ts";
import { distance, sharedArea } from "#platform/desktop/main/rectangles.ts";

/** The displays as Chromium sees them, read at its start and whenever they change. */
export class Displays implements Screen {
  readonly #pointer: () => Promise<{ x: number; y: number }>;
  readonly #read: () => Promise<readonly Display[]>;
  #displays: readonly Display[] = [NONE];

  constructor(
    pointer: () => Promise<{ x: number; y: number }>,
    read: () => Promise<readonly Display[]>,
  ) {
    this.#pointer = pointer;
    this.#read = read;
  }

  async refresh(): Promise<readonly Display[]> {
    const displays = await this.#read();
    // An empty answer keeps the old list, because `#best` reduces without a first value and would
    // throw on an empty one.
    if (displays.length > 0) this.#displays = displays;
    return this.#displays;
  }

  get displays(): readonly Display[] {
    return this.#displays;
  }

  get primary(): Display {
    return this.#displays[0] ?? NONE;
  }

  nearest(point: { x: number; y: number }): Display {
    // Negated, so that the smallest distance is worth most.
    return this.#best((display) => -distance(point, display.bounds));
  }

  matching(bounds: Rectangle): Display {
    return this.#best((display) => sharedArea(bounds, display.bounds));
  }

  cursor(): Promise<{ x: number; y: number }> {
    return this.#pointer();
  }

  #best(worth: (display: Display) => number): Display {
    // On a tie the earlier display stays, which favours the primary one.
    return this.#displays.reduce((best, each) => (worth(each) > worth(best) ? each : best));
  }
}

const WHOLE = { x: 0, y: 0, width: 1920, height: 1080 };
/** Until the first answer. */
const NONE: Display = { id: 0, bounds: WHOLE, workArea: WHOLE, scaleFactor: 1, rotation: 0 };
