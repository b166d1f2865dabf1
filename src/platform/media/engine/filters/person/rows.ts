import type { RowPlan } from "#platform/media/engine/filters/person/bodyShape.ts";
import { pixels, Reserved } from "#platform/media/engine/filters/person/pixels.ts";
import { bytes, memory, type Picture, planesOf } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

/** Stretches a picture from top to bottom only: upright and level lines stay straight. */
export class Rows {
  readonly #before = new Texture();
  readonly #reserved = new Reserved();
  #room = { at: 0, rows: 0 };

  draw(picture: Picture, plan: RowPlan): void {
    const before = this.#before.prepare(picture.width, picture.height, picture.alpha > 0);
    bytes.copyWithin(before.y, picture.y, picture.y + picture.size);
    if (picture.height > this.#room.rows) {
      this.#reserved.free();
      this.#room = { at: this.#reserved.room(4 * picture.height), rows: picture.height };
    }
    const from = planesOf(before);
    for (const [index, [plane, stride, width, height]] of planesOf(picture).entries()) {
      const [copy = 0] = from[index] ?? [];
      new Int32Array(memory.buffer, this.#room.at, height).set(sourceRows(plan, height));
      pixels.stretch(copy, stride, width, height, plane, stride, height, this.#room.at);
    }
  }

  free(): void {
    this.#before.free();
    this.#reserved.free();
    this.#room = { at: 0, rows: 0 };
  }
}

/** For each row the one that it shows, in 16.16. */
function sourceRows(plan: RowPlan, height: number): Int32Array {
  const rows = new Int32Array(height);
  let step = 0;
  for (let row = 0; row < height; row++) {
    const place = (row + 0.5) / height;
    while (step + 2 < plan.length && place > (plan[step + 1]?.[0] ?? 1)) step++;
    const [[to, from], [nextTo, nextFrom]] = [plan[step] ?? [0, 0], plan[step + 1] ?? [1, 1]];
    const source = from + ((nextFrom - from) * (place - to)) / (nextTo - to);
    rows[row] = Math.max(0, Math.min(1, source) * height - 0.5) * 65_536;
  }
  return rows;
}
