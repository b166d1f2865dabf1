import type { FacePoints, FoundFace } from "#platform/media/engine/filters/person/findPeople.ts";
import { type Layer, pixels, Reserved } from "#platform/media/engine/filters/person/pixels.ts";
import { blitter, type Picture } from "#platform/media/engine/pixels/picture.ts";

/** So many pictures back an answer may belong. */
export const KEPT = 40;
/** Eyes, mouth, nose and where the brows begin: rich in detail, far apart, and not all equally deep. */
const PATCHES = [
  [33, 133],
  [362, 263],
  [61, 291],
  [4, 2],
  [55, 285],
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
 * Brings points that belong to an older picture to a newer one: a few patches of the face are looked for
 * again, and the head moves, turns and grows as they tell. No waiting and no guessing.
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
  bring(face: FoundFace, from: number, to: number, guess: Place): FacePoints | undefined {
    const { points, depths } = face;
    if (from === to) return points;
    const [old, now] = [this.#kept[from % KEPT], this.#kept[to % KEPT]];
    if (old?.number !== from || now?.number !== to) return undefined;
    const at = (i: number) => points[i] ?? 0;
    const wide = Math.hypot(at(66) - at(526), at(67) - at(527)) / 2;
    const side = Math.max(16, Math.min(64, 16 * Math.round(wide / 28)));
    const pairs: Moved[] = [];
    for (const [i, j] of PATCHES) {
      const middle: Place = [(at(2 * i) + at(2 * j)) / 4, (at(2 * i + 1) + at(2 * j + 1)) / 4];
      const moved = findAgain(old.luma, now.luma, middle, {
        side,
        far: Math.max(2, Math.round(wide / 20)),
        guess: [guess[0] / 2, guess[1] / 2],
      });
      if (moved)
        pairs.push({
          x: 2 * middle[0],
          y: 2 * middle[1],
          z: ((depths[i] ?? 0) + (depths[j] ?? 0)) / 2,
          dx: 2 * moved[0],
          dy: 2 * moved[1],
        });
    }
    return pairs.length < 3 ? undefined : turnHead(face, pairs);
  }

  free(): void {
    this.#reserved.free();
  }
}

/** A place of the face, and how far it has moved. */
interface Moved {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly dx: number;
  readonly dy: number;
}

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

/** How unwilling a head is to nod or turn, against what the patches say: they are never quite exact. */
const STIFF = 0.01;

/**
 * Moves, grows and turns the head as the patches tell, as well as one head can. Seen from far away what lies
 * deeper goes another way when it nods or turns; that is all that its depth does.
 */
function turnHead({ points, depths }: FoundFace, patches: readonly Moved[]): FacePoints {
  const mean = (pick: (one: Moved) => number) =>
    patches.reduce((sum, one) => sum + pick(one), 0) / patches.length;
  const [cx, cy, cz] = [mean(({ x }) => x), mean(({ y }) => y), mean(({ z }) => z)];
  const [mx, my] = [mean(({ dx }) => dx), mean(({ dy }) => dy)];
  const places = patches.map(({ x, y, z, dx, dy }) => ({
    x: x - cx,
    y: y - cy,
    z: z - cz,
    dx: dx - mx,
    dy: dy - my,
  }));
  // grow and roll, then turn and nod: what each does to a place, squared and summed
  let [flat, deep, xz, yz] = [0, 0, 0, 0];
  for (const { x, y, z } of places) {
    flat += x * x + y * y;
    deep += z * z;
    xz += x * z;
    yz += y * z;
  }
  const stiff = deep + STIFF * flat || 1;
  let [grow, roll, turn, nod] = [0, 0, 0, 0];
  for (let round = 0; round < 3; round++) {
    // a turned head is narrower, a nodding one lower
    const [narrow, low] = [Math.sqrt(1 - turn * turn) - 1, Math.sqrt(1 - nod * nod) - 1];
    let [a, b, c, d] = [0, 0, 0, 0];
    for (const place of places) {
      const { x, y, z } = place;
      const [dx, dy] = [place.dx - narrow * x, place.dy - low * y];
      a += x * dx + y * dy;
      b += x * dy - y * dx;
      c += z * dx;
      d += z * dy;
    }
    // the four equations fall into two pairs once turn and nod are put into the others
    const size = flat - (xz * xz + yz * yz) / stiff || 1;
    grow = (a - (xz * c + yz * d) / stiff) / size;
    roll = (b - (xz * d - yz * c) / stiff) / size;
    turn = within((c - xz * grow + yz * roll) / stiff);
    nod = within((d - yz * grow - xz * roll) / stiff);
  }
  const [narrow, low] = [Math.sqrt(1 - turn * turn), Math.sqrt(1 - nod * nod)];
  const out = new Float32Array(points.length);
  for (let i = 0; i < depths.length; i++) {
    const [x, y, z] = [
      (points[2 * i] ?? 0) - cx,
      (points[2 * i + 1] ?? 0) - cy,
      (depths[i] ?? 0) - cz,
    ];
    out[2 * i] = cx + mx + (narrow + grow) * x - roll * y + turn * z;
    out[2 * i + 1] = cy + my + (low + grow) * y + roll * x + nod * z;
  }
  return out;
}

const within = (sine: number) => Math.max(-0.7, Math.min(0.7, sine));
