import {
  type FacePoints,
  findPoints,
  type FoundFace,
  type Frame,
  frameOf,
} from "#platform/media/engine/filters/person/findPeople.ts";
import { type Follower, KEPT } from "#platform/media/engine/filters/person/follower.ts";
import type { Picture } from "#platform/media/engine/pixels/picture.ts";

/** How much of a small difference is taken over at once; a moved mouth or lid counts in full. */
const TRUST = 0.3;

/** One face before a camera. What the finder says of it belongs to an older picture and is brought to the newest. */
export class FollowedFace {
  /** Where it has been seen, until its points are known. */
  #seen: Frame | undefined;
  /** Points as they were found, and the picture that they belong to. */
  #known: { face: FoundFace; number: number } | undefined;
  /** What the last picture got, and how far the face had moved to there. */
  #last: { points: FacePoints; moved: readonly [x: number, y: number] } | undefined;

  constructor(seen: Frame) {
    this.#seen = seen;
  }

  get frame(): Frame | undefined {
    return this.#last ? frameOf(this.#last.points) : this.#seen;
  }

  /** Its points in the newest picture. */
  follow(follower: Follower, number: number): FacePoints | undefined {
    if (!this.#known) return undefined;
    const { face, number: from } = this.#known;
    const { points, depths } = face;
    const last = this.#last;
    const guess = last
      ? ([
          way(last.points, points, 2) + last.moved[0],
          way(last.points, points, 3) + last.moved[1],
        ] as const)
      : ([0, 0] as const);
    const now =
      follower.bring(face, from, number, guess) ??
      (last && follower.bring({ points: last.points, depths }, number - 1, number, last.moved)) ??
      last?.points ??
      points;
    this.#last = {
      points: now,
      moved: last ? [way(now, last.points, 2), way(now, last.points, 3)] : [0, 0],
    };
    return now;
  }

  /** What is known by now of the picture that was seen last: its own points as a rule. */
  late(number: number): FacePoints | undefined {
    return this.#known?.number === number ? this.#known.face.points : this.#last?.points;
  }

  /** False when it is no longer there. `newest` tells the picture's number that has been reached by then. */
  async look(picture: Picture, number: number, newest: () => number): Promise<boolean> {
    const before = this.#last?.points;
    const frame = before ? frameOf(before) : this.#seen;
    const found = frame && (await findPoints(picture, frame));
    if (!found) return false;
    const { points, depths } = found;
    if (before) settle(points, before);
    const now = this.#last?.points;
    // too old to be followed to here: what it corrected back then is corrected now
    this.#known =
      before && now && newest() - number >= KEPT - 1
        ? {
            face: { points: points.map((at, i) => at + way(now, before, i)), depths },
            number: newest(),
          }
        : { face: found, number };
    return true;
  }
}

/** How far one number of a point has moved. */
function way(to: FacePoints, start: FacePoints, i: number): number {
  return (to[i] ?? 0) - (start[i] ?? 0);
}

/** Small differences to where the points were are mostly the network's own unrest. */
function settle(points: FacePoints, before: FacePoints): void {
  const at = (i: number) => points[i] ?? 0;
  const size = Math.hypot(at(468) - at(908), at(469) - at(909)) || 1;
  for (let i = 0; i < points.length; i += 2) {
    const [x, y] = [before[i] ?? 0, before[i + 1] ?? 0];
    const far = Math.hypot(at(i) - x, at(i + 1) - y) / size;
    const k = Math.min(1, Math.max(TRUST, 60 * far));
    points[i] = x + (at(i) - x) * k;
    points[i + 1] = y + (at(i + 1) - y) * k;
  }
}
