import type { COLOR_ENHANCE_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { allRead, type HostValues } from "#common/filterSettings.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Effect } from "#platform/media/engine/filters/effect.ts";
import { blitter, type Picture, release, reserve } from "#platform/media/engine/pixels/picture.ts";
import { isOn, numberOf } from "#platform/media/programme/settingValues.ts";

/** How much is added at full strength. */
const DETAIL = 1.2;
const CONTRAST = 0.08;
const SATURATION = 0.18;
const COLOURFULNESS = 0.6;

/** A clearer picture: details, a little contrast, a little more colour. */
export class Enhancement implements Effect {
  #strength = 0;
  #room = { at: 0, size: 0 };

  get isIdle(): boolean {
    return this.#strength === 0;
  }

  update(settings: HostValues<typeof PUHUI_FILTER>): void {
    const { isOpenVideoEnhance, mVideoEnhance, ...rest } = settings;
    allRead(rest);
    this.#strength = isOn(isOpenVideoEnhance) ? clamp(numberOf(mVideoEnhance, 0.3), 0, 1) : 0;
  }

  apply(picture: Picture): void {
    const { y, stride, width, height } = picture;
    const size = stride * height;
    const all = size + 2 * stride + 128;
    if (this.#room.size < all) {
      this.close();
      this.#room = { at: reserve(all), size: all };
    }
    const soft = this.#room.at + 2 * stride + 64;
    blitter.smooth(y, stride, soft, stride, width, height, this.#room.at);
    blitter.sharpen(y, soft, size, Math.round(64 * DETAIL * this.#strength));
    colour(picture, 1 + CONTRAST * this.#strength, 1 + SATURATION * this.#strength);
  }

  close(): void {
    if (this.#room.size) release(this.#room.at);
    this.#room = { at: 0, size: 0 };
  }
}

/** Stronger colours, nothing else. */
export class ColourEnhancement implements Effect {
  #strength = 0;

  get isIdle(): boolean {
    return this.#strength === 0;
  }

  update(settings: HostValues<typeof COLOR_ENHANCE_FILTER>): void {
    const { isOpenColorEnhance, mColorEnhance, ...rest } = settings;
    allRead(rest);
    this.#strength = isOn(isOpenColorEnhance) ? clamp(numberOf(mColorEnhance, 0.5), 0, 1) : 0;
  }

  apply(picture: Picture): void {
    colour(picture, 1, 1 + COLOURFULNESS * this.#strength);
  }
}

/** Contrast around the middle grey, and saturation; 1 leaves them as they are. */
function colour(picture: Picture, contrast: number, saturation: number): void {
  const { y, stride, u, v, halfStride, width, height } = picture;
  const gain = Math.round(4096 * contrast);
  const offset = Math.round(126 * (1 - contrast));
  const factor = Math.round(4096 * saturation);
  blitter.convert(
    ...([y, stride, u, v, halfStride, width, height, gain, 0, 0, offset] as const),
    ...([factor, 0, 0, factor] as const),
  );
}
