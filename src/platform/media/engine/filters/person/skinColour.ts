import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Place } from "#platform/media/engine/filters/person/faceShape.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";

export type Colour = readonly [u: number, v: number, luma: number];

/** Cheeks and forehead. */
export const SKIN_POINTS = [50, 280, 101, 330, 151, 205, 425];
/** So much of a change counts in each picture. */
const PACE = 0.05;

/** How far from grey. */
export const colourfulness = ([u, v]: Colour): number => Math.abs(u - 128) + Math.abs(v - 128);

/** Of the picture in these places; what was known `before` changes slowly. */
export function medianColour(
  { y, u, v, stride, halfStride, width, height }: Picture,
  places: readonly Place[],
  before?: Colour,
): Colour {
  const seen = places.map((place) => {
    const column = clamp(place[0] >> 1, 0, width / 2 - 1);
    const row = clamp(place[1] >> 1, 0, height / 2 - 1);
    const at = row * halfStride + column;
    return [u + at, v + at, y + 2 * row * stride + 2 * column].map((pixel) => bytes[pixel] ?? 0);
  });
  const part = (i: 0 | 1 | 2) => {
    const sorted = seen.map((colour) => colour[i] ?? 0).toSorted((a, b) => a - b);
    const now = sorted[seen.length >> 1] ?? 0;
    const old = before?.[i] ?? now;
    return old + (now - old) * PACE;
  };
  return [part(0), part(1), part(2)];
}
