import type { FacePoints } from "#platform/media/engine/filters/person/findPeople.ts";
import { type Layer, pixels, Reserved } from "#platform/media/engine/filters/person/pixels.ts";
import { blitter, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** So many pictures back an answer may belong. */
export const KEPT = 16;
/** Outer eye corners and the mouth: far apart, and rich in detail. */
const PATCHES = [
  [33, 133],
  [362, 263],
  [61, 291],
] as const;
const AROUND = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
  [-1, -1],
  [1, 1],
  [-1, 1],
  [1, -1],
] as const;
const NOWHERE = 1e9;

type Place = readonly [x: number, y: number];

/**
 * Brings points that belong to an older picture to a newer one: three patches of the face are looked for
 * again, and all points move, turn and grow as the patches did. No waiting and no guessing.
 */
export class Follower {
  readonly #reserved = new Reserved();
  readonly #kept: { number: number; luma: Layer }[];

  constructor({ width, height }: Picture) {
    this.#kept = Array.from({ length: KEPT }, () => ({
      number: -1,
      luma: this.#reserved.layer(width >> 1, height >> 1),
    }));
  }

  /** To be told of every picture, before anything is changed in it. */
  see({ y, stride }: Picture, number: number): void {
    const kept = this.#kept[number % KEPT];
    if (!kept) return;
    kept.number = number;
    const { at, stride: ds, width, height } = kept.luma;
    blitter.halve(y, stride, at, ds, width, height);
  }

  /** Nothing when they cannot be followed; `guess`: about how far the face has moved. */
  bring(points: FacePoints, from: number, to: number, guess: Place): FacePoints | undefined {
    if (from === to) return points;
    const [old, now] = [this.#kept[from % KEPT], this.#kept[to % KEPT]];
    if (old?.number !== from || now?.number !== to) return undefined;
    const at = (i: number) => points[i] ?? 0;
    const wide = Math.hypot(at(66) - at(526), at(67) - at(527)) / 2;
    const side = Math.max(16, Math.min(64, 16 * Math.round(wide / 28)));
    const pairs: [Place, Place][] = [];
    for (const [i, j] of PATCHES) {
      const middle: Place = [(at(2 * i) + at(2 * j)) / 4, (at(2 * i + 1) + at(2 * j + 1)) / 4];
      const moved = findAgain(old.luma, now.luma, middle, {
        side,
        far: Math.max(2, Math.round(wide / 20)),
        guess: [guess[0] / 2, guess[1] / 2],
      });
      if (moved) pairs.push([middle, [middle[0] + moved[0], middle[1] + moved[1]]]);
    }
    if (pairs.length < 2) return undefined;
    return moveAlong(
      points,
      pairs.map(([a, b]) => [double(a), double(b)] as const),
    );
  }

  free(): void {
    this.#reserved.free();
  }
}

const double = ([x, y]: Place): Place => [2 * x, 2 * y];

/** How far the patch around a place has moved, to parts of a pixel; `far`: how much further than guessed. */
function findAgain(
  old: Layer,
  now: Layer,
  [x, y]: Place,
  { side, far, guess }: { side: number; far: number; guess: Place },
): Place | undefined {
  const [left, top] = [Math.round(x - side / 2), Math.round(y - side / 2)];
  const isInside = (column: number, row: number) =>
    column >= 0 && row >= 0 && column + side <= now.width && row + side <= now.height;
  if (!isInside(left, top)) return undefined;
  const patch = old.at + top * old.stride + left;
  const differenceAt = (dx: number, dy: number) => {
    const [column, row] = [left + dx, top + dy];
    if (!isInside(column, row)) return NOWHERE;
    const place = now.at + row * now.stride + column;
    return pixels.apart(patch, old.stride, place, now.stride, side, side);
  };
  let [bestX, bestY] = [Math.round(guess[0]), Math.round(guess[1])];
  let best = differenceAt(bestX, bestY);
  for (let step = far; step >= 1; step = Math.floor(step / 2))
    for (let tries = 4, again = true; again && tries > 0; tries--) {
      again = false;
      const [fromX, fromY] = [bestX, bestY];
      for (const [dx, dy] of AROUND) {
        const difference = differenceAt(fromX + dx * step, fromY + dy * step);
        if (difference >= best) continue;
        [best, bestX, bestY, again] = [difference, fromX + dx * step, fromY + dy * step, true];
      }
    }
  // differences fall and rise in straight lines around the best place
  const between = (before: number, after: number) =>
    before === NOWHERE || after === NOWHERE
      ? 0
      : (0.5 * (before - after)) / (Math.max(before, after) - best || 1);
  return [
    bestX + between(differenceAt(bestX - 1, bestY), differenceAt(bestX + 1, bestY)),
    bestY + between(differenceAt(bestX, bestY - 1), differenceAt(bestX, bestY + 1)),
  ];
}

/** Moves, turns and sizes the points as the pairs say, as well as one such change can. */
function moveAlong(points: FacePoints, pairs: readonly (readonly [Place, Place])[]): FacePoints {
  const mean = (pick: (pair: readonly [Place, Place]) => number) =>
    pairs.reduce((sum, pair) => sum + pick(pair), 0) / pairs.length;
  const [ax, ay] = [mean(([a]) => a[0]), mean(([a]) => a[1])];
  const [bx, by] = [mean(([, b]) => b[0]), mean(([, b]) => b[1])];
  let [cos, sin, size] = [0, 0, 0];
  for (const [a, b] of pairs) {
    const [x, y, u, v] = [a[0] - ax, a[1] - ay, b[0] - bx, b[1] - by];
    cos += x * u + y * v;
    sin += x * v - y * u;
    size += x * x + y * y;
  }
  [cos, sin] = [cos / (size || 1), sin / (size || 1)];
  const out = new Float32Array(points.length);
  for (let i = 0; i < points.length; i += 2) {
    const [x, y] = [(points[i] ?? 0) - ax, (points[i + 1] ?? 0) - ay];
    out[i] = bx + cos * x - sin * y;
    out[i + 1] = by + sin * x + cos * y;
  }
  return out;
}
