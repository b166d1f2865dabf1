import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { blitter, bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** Luma between which a room is lit as it should be. */
const [DARK, BRIGHT] = [95, 150];
/** Neither noise nor a wall that is white anyway is made of it. */
const [LEAST, MOST] = [0.7, 1.8];
/** Share of the way that is gone with each picture: towards the room's own light, and to the wished one. */
const ROOM = 0.01;
const GAIN = 0.25;
/** Every so many pixels and rows one is looked at. */
const STEP = 16;

/** Keeps the light of a picture even where the camera's own hunts, and lifts a room that is too dark. */
export class SteadyLight {
  /** What the room's light is in the long run. */
  #room: number | undefined;
  #gain = 1;

  apply(picture: Picture): void {
    const seen = meanLuma(picture);
    this.#room = this.#room === undefined ? seen : this.#room + ROOM * (seen - this.#room);
    const wished = clamp(clamp(this.#room, DARK, BRIGHT) / Math.max(1, seen), LEAST, MOST);
    this.#gain += GAIN * (wished - this.#gain);
    const factor = Math.round(4096 * this.#gain);
    if (Math.abs(factor - 4096) < 40) return;
    const { y, stride, u, v, halfStride, width, height } = picture;
    const black = Math.round(16 * (1 - this.#gain));
    blitter.convert(
      ...([y, stride, u, v, halfStride, width, height, factor, 0, 0, black] as const),
      ...([factor, 0, 0, factor] as const),
    );
  }

  /** The next picture begins anew. */
  forget(): void {
    this.#room = undefined;
    this.#gain = 1;
  }
}

function meanLuma({ y, stride, width, height }: Picture): number {
  let sum = 0;
  let count = 0;
  for (let row = STEP / 2; row < height; row += STEP)
    for (let column = STEP / 2; column < width; column += STEP, count++)
      sum += bytes[y + row * stride + column] ?? 0;
  return count > 0 ? sum / count : 0;
}
