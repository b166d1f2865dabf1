import type { People, PeopleWishes } from "#platform/media/engine/filters/person/tracker.ts";
import type { Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/**
 * What a filter does to a source's picture. It may need other threads or files: it works with what it
 * has got so far and never makes the programme wait.
 */
export interface Effect {
  /** With these settings it changes nothing and is passed over. */
  readonly isIdle: boolean;
  update(settings: Settings): void;
  /** What it has to know of the people before the camera, if anything. */
  readonly wishes?: PeopleWishes;
  /** In place. The picture's colours are not yet multiplied by what the matte takes away. */
  apply(picture: Picture, matte: Matte, people: People): void;
  close?(): void;
}

/** How much of each pixel remains: 255 everywhere until a filter takes something away. */
export interface Matte {
  /** A plane as large as the luma, and one as large as the colours, made on first use. */
  planes(): { full: number; half: number };
}
