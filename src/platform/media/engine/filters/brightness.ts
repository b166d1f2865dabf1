import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Effect } from "#platform/media/engine/filters/effect.ts";
import { blitter, type Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { numberOf } from "#platform/media/programme/settingValues.ts";

/** Cameras count their brightness from 0 to 255; this one leaves the picture as it is. */
const PLAIN = 128;
/** What the ends of the scale add to the luma, of 219 steps. */
const MOST = 64;

/** A camera's own setting: it works with every camera, whatever its driver can do. */
export class Brightness implements Effect {
  #offset = 0;

  get isIdle(): boolean {
    return this.#offset === 0;
  }

  update(settings: Settings): void {
    const value = clamp(numberOf(settings["brightness"], PLAIN), 0, 255);
    this.#offset = Math.round(((value - PLAIN) / PLAIN) * MOST);
  }

  apply({ y, stride, u, v, halfStride, width, height }: Picture): void {
    const plain = 4096;
    blitter.convert(
      ...([y, stride, u, v, halfStride, width, height, plain, 0, 0, this.#offset] as const),
      ...([plain, 0, 0, plain] as const),
    );
  }
}
