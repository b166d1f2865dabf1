import { pixels, Reserved } from "#platform/media/engine/filters/person/pixels.ts";
import { bytes, type Picture, planesOf } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";

/** Knots of the net lie so many pixels apart. */
const CELL = 16;
/** A pixel may come from outside the net, but not from further away. */
const MARGIN = 128;

/** A pull on the picture that fades out towards the edge of an ellipse. */
export interface Pull {
  readonly x: number;
  readonly y: number;
  /** Half axes of the ellipse, the first in the direction (ux, uy). */
  readonly along: number;
  readonly across: number;
  readonly ux: number;
  readonly uy: number;
  /** How far its middle moves. */
  readonly dx: number;
  readonly dy: number;
  /** How much wider in the direction, and higher across it; below 0 narrower. */
  readonly wider: number;
  readonly higher: number;
}

/** Pulls on a picture, gathered first, so that only what they reach is drawn anew, and once. */
export class Net {
  readonly #before = new Texture();
  readonly #reserved = new Reserved();
  #room = { at: 0, knots: 0 };
  #pulls: Pull[] = [];

  pull(pull: Pull): void {
    this.#pulls.push(pull);
  }

  draw(picture: Picture): void {
    const pulls = this.#pulls;
    this.#pulls = [];
    if (pulls.length === 0) return;
    const { width, height } = picture;
    const [left, top, right, bottom] = reachOf(pulls);
    const first = (edge: number, most: number) =>
      Math.max(0, Math.min(most, Math.floor(edge / CELL) * CELL));
    const [x, y] = [first(left, width), first(top, height)];
    const columns = Math.ceil((Math.min(right, width) - x) / CELL) + 1;
    const rows = Math.ceil((Math.min(bottom, height) - y) / CELL) + 1;
    if (columns < 2 || rows < 2) return;
    const net = this.#roomFor(columns * rows);
    pixels.rest(net, columns, rows, CELL, x, y);
    for (const one of pulls)
      pixels.pull(
        ...([net, columns, rows, CELL, x, y, one.x, one.y, one.along, one.across] as const),
        ...([one.ux, one.uy, one.dx, one.dy] as const),
        ...matrixOf(one),
      );
    const before = planesOf(this.#before.prepare(width, height, picture.alpha > 0));
    for (const [index, [plane, stride, w, h]] of planesOf(picture).entries()) {
      const part = width / w;
      const [copy = 0] = before[index] ?? [];
      const from = Math.max(0, Math.floor((y - MARGIN) / part));
      const to = Math.min(h, Math.ceil((y + rows * CELL + MARGIN) / part));
      bytes.copyWithin(copy + from * stride, plane + from * stride, plane + to * stride);
      pixels.warp(
        ...([copy, stride, w, h, plane, stride, net, columns, rows] as const),
        ...([CELL / part, x / part, y / part, 1 / part] as const),
      );
    }
  }

  free(): void {
    this.#before.free();
    this.#reserved.free();
    this.#room = { at: 0, knots: 0 };
  }

  #roomFor(knots: number): number {
    if (knots > this.#room.knots) {
      this.#reserved.free();
      this.#room = { at: this.#reserved.room(8 * knots), knots };
    }
    return this.#room.at;
  }
}

function reachOf(pulls: readonly Pull[]): [number, number, number, number] {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, along, across, ux, uy } of pulls) {
    const wide = Math.hypot(along * ux, across * uy);
    const high = Math.hypot(along * uy, across * ux);
    [left, top] = [Math.min(left, x - wide), Math.min(top, y - high)];
    [right, bottom] = [Math.max(right, x + wide), Math.max(bottom, y + high)];
  }
  return [left, top, right, bottom];
}

/** Wider and higher in the pull's own directions, as they change x and y. */
function matrixOf({ ux, uy, wider, higher }: Pull): [number, number, number, number] {
  const both = (wider - higher) * ux * uy;
  return [wider * ux * ux + higher * uy * uy, both, both, wider * uy * uy + higher * ux * ux];
}
