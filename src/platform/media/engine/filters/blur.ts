import type { BACKGROUND_BLUR_FILTER } from "#common/filters.ts";
import { allRead, type HostValues } from "#common/filterSettings.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Effect } from "#platform/media/engine/filters/effect.ts";
import { drawScaled, upright } from "#platform/media/engine/pixels/drawing.ts";
import {
  blitter,
  bytes,
  freePicture,
  newPicture,
  type Picture,
  planesOf,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { numberOf } from "#platform/media/programme/settingValues.ts";

const row = reserve(16 * 1024);

/** The whole picture out of focus: made small, smoothed there, and large again. */
export class Blur implements Effect {
  #strength = 0;
  readonly #copy = new Texture();
  #soft: Picture | undefined;

  get isIdle(): boolean {
    return this.#strength <= 0;
  }

  update({ blur, ...rest }: HostValues<typeof BACKGROUND_BLUR_FILTER>): void {
    allRead(rest);
    this.#strength = clamp(numberOf(blur, 20), 0, 100);
  }

  apply(picture: Picture): void {
    const { width, height, size, alpha } = picture;
    const copy = this.#copy.prepare(width, height, alpha > 0);
    bytes.copyWithin(copy.y, picture.y, picture.y + size);
    this.#copy.touch(width, height);
    // each halving doubles the reach; smoothing again and again fills the steps between
    const halvings = Math.min(4, Math.floor(this.#strength / 20) + 1);
    const small = this.#copy.reduced(halvings);
    if (!small) return;
    if (this.#soft?.width !== small.width || this.#soft.height !== small.height) {
      freePicture(this.#soft);
      this.#soft = newPicture(small.width, small.height, alpha > 0);
    }
    const soft = planesOf(this.#soft);
    const times = 1 + Math.floor((this.#strength % 20) / 7);
    for (const [index, [plane, stride, w, h]] of planesOf(small).entries()) {
      const [other = 0] = soft[index] ?? [];
      for (let time = 0; time < times; time++) {
        blitter.smooth(plane, stride, other, stride, w, h, row);
        blitter.smooth(other, stride, plane, stride, w, h, row);
      }
    }
    const part = 2 ** halvings;
    const from = { x: 0, y: 0, width: width / part, height: height / part };
    const to = { x: 0, y: 0, width, height };
    drawScaled(picture, small, upright(from, to));
  }

  close(): void {
    this.#copy.free();
    freePicture(this.#soft);
    this.#soft = undefined;
  }
}
