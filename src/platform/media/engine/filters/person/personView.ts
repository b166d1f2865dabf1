import {
  type People,
  type PeopleWishes,
  Tracker,
} from "#platform/media/engine/filters/person/tracker.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

/** The picture that filters may change, and who is known to be in it. */
export interface View {
  readonly texture: Texture;
  readonly work: Picture;
  readonly people: People;
}

const NOBODY: People = { faces: [], body: undefined };

/**
 * Copies a source's pictures for its filters and follows the person in them while a filter wants to know.
 * A mouth that talks and wears a lipstick is shown one picture late: by then its own points are known.
 */
export class PersonView {
  #shown = new Texture();
  /** The newest picture, untouched, while they are shown late. */
  #kept = new Texture();
  #tracker: Tracker | undefined;
  #isLate = false;
  #seen: { input: Texture; version: number } | undefined;

  begin(input: Texture, source: Picture, wishes: readonly PeopleWishes[]): View {
    const wished = {
      face: wishes.some(({ face }) => face),
      body: wishes.some(({ body }) => body),
      lips: wishes.some(({ lips }) => lips),
    };
    const isNew = this.#seen?.input !== input || this.#seen.version !== input.version;
    this.#seen = { input, version: input.version };
    if (!wished.face && !wished.body) {
      this.#tracker?.close();
      this.#tracker = undefined;
    } else this.#tracker ??= new Tracker();

    // settings that change while the picture stands still show at once, on that very picture
    const wasLate = this.#isLate && this.#isLike(input);
    this.#isLate = wished.lips;
    if (wished.lips && wasLate && isNew) {
      const faces = this.#tracker?.late() ?? [];
      const next = copy(input, source, this.#shown);
      const { body } = this.#tracker?.see(next, wished) ?? NOBODY;
      [this.#shown, this.#kept] = [this.#kept, this.#shown];
      const work = this.#shown.picture ?? next;
      return { texture: this.#shown, work, people: { faces, body } };
    }
    if (wished.lips) copy(input, source, this.#kept);
    const work = copy(input, source, this.#shown);
    return { texture: this.#shown, work, people: this.#tracker?.see(work, wished) ?? NOBODY };
  }

  /** Whether somebody may still be found for whom a filter waits. */
  get isSearching(): boolean {
    return this.#tracker?.seesNobody === false;
  }

  close(): void {
    this.#tracker?.close();
    this.#tracker = undefined;
    this.#shown.free();
    this.#kept.free();
    this.#seen = undefined;
  }

  #isLike({ columns, rows }: Texture): boolean {
    return this.#kept.columns === columns && this.#kept.rows === rows;
  }
}

function copy({ columns, rows }: Texture, source: Picture, into: Texture): Picture {
  const picture = into.prepare(columns, rows, source.alpha > 0);
  bytes.copyWithin(picture.y, source.y, source.y + source.size);
  return picture;
}
