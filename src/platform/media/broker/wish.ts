import type { Uuid } from "#platform/media/programme/programme.ts";

/** What a page can have from the engine without main in between. */
export type Wish =
  /** The picture of a display in the programme: `ToSurface` and `FromSurface` on the port. */
  | { display: Uuid }
  /** A source's own picture, before or after its filters: the same on the port. */
  | { source: Uuid; filtered: boolean }
  /**
   * The levels of everything that can be heard: `Levels` on the port, some 20 times a second, as long as
   * messages on it say that they are read.
   */
  | { levels: true }
  /** `Standstill` on the port when nothing leaves the machine for seconds, and when that is over. */
  | { standstill: true };
