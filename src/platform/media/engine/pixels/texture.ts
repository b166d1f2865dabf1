import {
  blitter,
  freePicture,
  newPicture,
  type Picture,
  planesOf,
} from "#platform/media/engine/pixels/picture.ts";

let changes = 0;

/** What a source shows: a picture that changes, with smaller copies for where it is shown small. */
export class Texture {
  /** The size in which placements count; the picture itself may hold fewer pixels. 0 until it has one. */
  width = 0;
  height = 0;
  /** How many pixels the picture really has; it may hold one column and row more. */
  columns = 0;
  rows = 0;
  /** Another one after each change, and never that of another texture. */
  version = 0;
  picture: Picture | undefined;
  /** Each half as large as the one before, made when asked for. */
  #smaller: { picture: Picture; version: number }[] = [];

  /** The picture to write into, of that size; call `touch` when it is written. */
  prepare(width: number, height: number, hasAlpha = false): Picture {
    this.columns = width;
    this.rows = height;
    const old = this.picture;
    const isSame =
      old?.width === even(width) && old.height === even(height) && old.alpha > 0 === hasAlpha;
    if (old && isSame) return old;
    this.free();
    return (this.picture = newPicture(width, height, hasAlpha));
  }

  touch(width: number, height: number): void {
    this.width = width;
    this.height = height;
    this.version = ++changes;
  }

  /** Half the size so many times. */
  reduced(times: number): Picture | undefined {
    let larger = this.picture;
    for (let index = 0; index < times && larger; index++) {
      if (larger.width < 8 || larger.height < 8) return larger;
      let smaller = this.#smaller[index];
      if (!smaller) {
        const [width, height] = [half(larger.width), half(larger.height)];
        smaller = { picture: newPicture(width, height, larger.alpha > 0), version: -1 };
        this.#smaller[index] = smaller;
      }
      if (smaller.version !== this.version) {
        const from = planesOf(larger);
        for (const [plane, [dst, ds, width, height]] of planesOf(smaller.picture).entries()) {
          const [src = 0, ss = 0] = from[plane] ?? [];
          blitter.halve(src, ss, dst, ds, width, height);
        }
        smaller.version = this.version;
      }
      larger = smaller.picture;
    }
    return larger;
  }

  /** Puts the other texture's picture in the place of this one's. */
  take(other: Texture): void {
    this.free();
    this.picture = other.picture;
    this.columns = other.columns;
    this.rows = other.rows;
    other.picture = undefined;
    this.touch(other.width, other.height);
  }

  free(): void {
    freePicture(this.picture);
    for (const { picture } of this.#smaller) freePicture(picture);
    this.picture = undefined;
    this.#smaller = [];
  }
}

function even(size: number): number {
  return size + (size & 1);
}

/** Even, and never more than the larger picture has. */
function half(size: number): number {
  return (size >> 2) << 1;
}
