import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { type Face, placeOf } from "#platform/media/engine/filters/person/faceShape.ts";
import { pixels, Reserved, room } from "#platform/media/engine/filters/person/pixels.ts";
import {
  type Colour,
  colourfulness,
  medianColour,
  SKIN_POINTS,
} from "#platform/media/engine/filters/person/skinColour.ts";
import { blitter, bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** Outer and inner edge of the upper lip, then of the lower one, side by side. */
const LIPS = [
  [
    [37, 82],
    [0, 13],
    [267, 312],
    [39, 81],
    [269, 311],
  ],
  [
    [84, 87],
    [17, 14],
    [314, 317],
    [181, 178],
    [405, 402],
  ],
] as const;
const CORNERS = [61, 291, 0, 17];
/** From the outer edge, where a mouth that opens shows no teeth yet. */
const INWARD = 0.3;
/** Lips have at least so much of the skin's colour; teeth have less. */
const LEAST = 0.8;
/** How much of their lip's colour pixels have that get all of a lipstick, and those that get none. */
const ALL = 0.7;
const NONE = 0.4;
/** What is darker than this part of its lip lies in the mouth. */
const DARK = 0.45;

/** How much of a painting each pixel takes, in planes laid out as a picture's own. */
export interface PlaneMasks {
  readonly full: number;
  readonly half: number;
}

/**
 * Tells lips from teeth and from what is dark between them, by their colours: a mouth that talks is never
 * quite where its points are, and on a busy machine they are those of a moment ago.
 */
export class Lips {
  readonly #reserved = new Reserved();
  #masks: { size: string; full: number; half: number; luma: number } | undefined;
  readonly #colours = new Map<number, readonly Colour[]>();

  /** Where a lipstick belongs. */
  masksFor(picture: Picture, id: number, { points }: Face): PlaneMasks {
    const masks = this.#masksLike(picture);
    const { y, u, v, stride, halfStride, height } = picture;
    const corners = CORNERS.map((point) => placeOf(points, point));
    const reach =
      0.3 * Math.hypot(corners[0]![0] - corners[1]![0], corners[0]![1] - corners[1]![1]);
    const [xs, ys] = [corners.map(([x]) => x / 2), corners.map(([, row]) => row / 2)];
    const left = clamp(Math.floor((Math.min(...xs) - reach) / 16) * 16, 0, halfStride - 16);
    const right = clamp(Math.ceil((Math.max(...xs) + reach) / 16) * 16, left + 16, halfStride);
    const top = clamp(Math.floor(Math.min(...ys) - reach), 0, height / 2 - 1);
    const bottom = clamp(Math.ceil(Math.max(...ys) + reach), top + 1, height / 2);
    const [w, h] = [right - left, bottom - top];
    const at = top * halfStride + left;
    blitter.halve(y + 2 * top * stride + 2 * left, stride, masks.luma + at, halfStride, w, h);
    for (let row = top; row < bottom; row++)
      bytes.fill(0, masks.half + row * halfStride + left, masks.half + row * halfStride + right);
    const colours = this.#coloursOf(picture, id, points);
    for (const [colourU, colourV, light] of colours) {
      // the middle lies beyond the lip's colour: more of it is never too much
      const far = [colourU, colourV].map((part) =>
        clamp(Math.round(128 + 1.5 * (part - 128)), 0, 255),
      );
      const own = colourfulness([colourU, colourV, light]);
      const core = Math.round((1.5 - ALL) * own);
      const steep = Math.ceil(255 / Math.max(1, (1.5 - NONE) * own - core));
      pixels.skin(
        ...([masks.luma + at, u + at, v + at, halfStride, w, h] as const),
        ...far,
        core,
        steep,
        Math.round(DARK * light),
        masks.half + at,
      );
    }
    const into = masks.full + 2 * top * stride + 2 * left;
    pixels.widen(masks.half + at, halfStride, w, h, into, stride, room);
    return masks;
  }

  free(): void {
    this.#reserved.free();
    this.#masks = undefined;
  }

  #masksLike({ width, height, stride, halfStride }: Picture) {
    const size = `${width}x${height}`;
    if (this.#masks?.size === size) return this.#masks;
    this.free();
    const half = () => this.#reserved.room((halfStride * height) / 2);
    const full = this.#reserved.room(stride * height);
    return (this.#masks = { size, full, half: half(), luma: half() });
  }

  #coloursOf(picture: Picture, id: number, points: Face["points"]): readonly Colour[] {
    const before = this.#colours.get(id);
    const skin = medianColour(
      picture,
      SKIN_POINTS.map((point) => placeOf(points, point)),
    );
    const colours = LIPS.map((lip, i) => {
      const places = lip.map(([outer, inner]) => {
        const [[ax, ay], [bx, by]] = [placeOf(points, outer), placeOf(points, inner)];
        return [ax + (bx - ax) * INWARD, ay + (by - ay) * INWARD] as const;
      });
      const found = medianColour(picture, places, before?.[i]);
      const least = LEAST * colourfulness(skin);
      if (colourfulness(found) >= least) return found;
      const [u, v] = skin.map((part) => 128 + (part - 128) * LEAST) as [number, number];
      return [u, v, found[2]] as const;
    });
    this.#colours.set(id, colours);
    return colours;
  }
}
