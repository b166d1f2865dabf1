import type { Effect } from "#platform/media/engine/filters/effect.ts";
import {
  blitter,
  bytes,
  type Picture,
  release,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import { DeinterlaceFieldOrder, DeinterlaceMode } from "#platform/media/programme/pictureForms.ts";
import type { Source } from "#platform/media/programme/programme.ts";

/** How the blitter makes the lines of the field that is not kept. */
const [AGAIN, MEAN_OF_BOTH, BETWEEN, WHERE_IT_MOVES] = [0, 1, 2, 3] as const;

/** The stream has one picture for two fields, so what would double the rate shows the first one. */
const ways: Partial<Record<DeinterlaceMode, number>> = {
  [DeinterlaceMode.DISCARD]: AGAIN,
  [DeinterlaceMode.RETRO]: AGAIN,
  [DeinterlaceMode.BLEND]: MEAN_OF_BOTH,
  [DeinterlaceMode.BLEND_2X]: MEAN_OF_BOTH,
  [DeinterlaceMode.LINEAR]: BETWEEN,
  [DeinterlaceMode.LINEAR_2X]: BETWEEN,
  [DeinterlaceMode.YADIF]: WHERE_IT_MOVES,
  [DeinterlaceMode.YADIF_2X]: WHERE_IT_MOVES,
};

/** Whole pictures out of the two halves that old cameras and films give one after the other. */
export class Deinterlacing implements Effect {
  #way: number | undefined;
  #kept: DeinterlaceFieldOrder = DeinterlaceFieldOrder.FIELD_ORDER_TOP;
  /** The picture before, as it came. */
  #before = { at: 0, size: 0 };

  get isIdle(): boolean {
    return this.#way === undefined;
  }

  set({ deinterlaceMode, deinterlaceFieldOrder }: Source): void {
    this.#way = ways[deinterlaceMode as DeinterlaceMode];
    this.#kept = deinterlaceFieldOrder as DeinterlaceFieldOrder;
  }

  update(): void {}

  apply({ y, u, v, stride, halfStride, width, height }: Picture): void {
    const size = stride * height + halfStride * height;
    if (this.#way === WHERE_IT_MOVES && this.#before.size !== size) {
      this.close();
      this.#before = { at: reserve(size), size };
      bytes.copyWithin(this.#before.at, y, y + size);
    }
    const planes = [
      [y, stride, width, height],
      [u, halfStride, width / 2, height / 2],
      [v, halfStride, width / 2, height / 2],
    ] as const;
    for (const [plane, step, w, h] of planes) {
      const before = this.#before.at + plane - y;
      blitter.deinterlace(plane, step, w, h, this.#kept, this.#way ?? AGAIN, before);
    }
  }

  close(): void {
    if (this.#before.size) release(this.#before.at);
    this.#before = { at: 0, size: 0 };
  }
}
