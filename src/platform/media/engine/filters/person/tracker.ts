import { finder } from "#platform/media/engine/filters/person/finder/finder.ts";
import {
  type BodyPoint,
  bodyFrame,
  type FacePoints,
  findBody,
  findFace,
  findPoints,
  type Frame,
  frameOf,
} from "#platform/media/engine/filters/person/findPeople.ts";
import { Follower, KEPT } from "#platform/media/engine/filters/person/follower.ts";
import type { Picture } from "#platform/media/engine/pixels/picture.ts";

/** What the effects of one camera need to know of the person before it. */
export interface PersonWishes {
  readonly face: boolean;
  readonly body: boolean;
  /** A mouth that talks moves too fast to be followed: every picture is looked at. */
  readonly lips: boolean;
}

/** What is known at a picture; absent while there is nobody. */
export interface Person {
  readonly face: FacePoints | undefined;
  readonly body: readonly BodyPoint[] | undefined;
}

/** Pictures between two looks: 8 a second at a face, 2 at a body, 2 for a face while there is none. */
const FACE_EVERY = 3;
const BODY_EVERY = 12;
const NOBODY_EVERY = 12;
/** The finder has failed: it is tried again after so many pictures. */
const AFTER_FAILURE = 25;
/** How much of a small difference is taken over at once; a moved mouth or lid counts in full. */
const TRUST = 0.3;
/** A body is seen twice a second: from picture to picture its points move on by this part of the way. */
const PACE = 0.15;
/** So many looks without it until a body counts as gone: it is often hidden for a moment. */
const BODY_MISSED = 3;

/**
 * Follows the person before one camera. It never waits: what the finder says belongs to an older picture and
 * is brought to the newest one.
 */
export class Tracker {
  readonly #endUse = finder.use();
  /** Of the pictures; with another one nothing that was known counts any more. */
  #size = "";
  #number = -1;
  #follower: Follower | undefined;
  /** Points as they were found, and the picture that they belong to. */
  #known: { points: FacePoints; number: number } | undefined;
  /** What the last picture got, and how far the face had moved to there. */
  #last: { points: FacePoints; moved: readonly [x: number, y: number] } | undefined;
  /** Where a face is that has no points yet. */
  #found: Frame | undefined;
  #body: { points: readonly BodyPoint[]; frame: Frame; missed: number } | undefined;
  #shownBody: readonly BodyPoint[] | undefined;
  readonly #next = { face: 0, body: 0 };
  readonly #busy = { face: false, body: false };

  /** To be called with every new picture, before anything is changed in it. */
  see(picture: Picture, { face, body, lips }: PersonWishes): Person {
    const size = `${picture.width}x${picture.height}`;
    if (size !== this.#size) this.#begin(picture, size);
    const number = ++this.#number;
    this.#follower?.see(picture, number);
    const points = this.#follow(number);
    if (face || body)
      this.#look("face", lips ? 1 : FACE_EVERY, () => this.#lookAtFace(picture, number, points));
    if (body) this.#look("body", BODY_EVERY, () => this.#lookAtBody(picture, points));
    return { face: points, body: body ? this.#moveBody() : undefined };
  }

  /**
   * For a camera that is shown one picture late: what is known by now of the face in the picture seen last.
   * Its own points as a rule, so that a lipstick sits on a mouth that talks.
   */
  late(): FacePoints | undefined {
    return this.#known?.number === this.#number ? this.#known.points : this.#last?.points;
  }

  close(): void {
    this.#endUse();
    this.#follower?.free();
    this.#follower = undefined;
    this.#size = "";
  }

  #begin(picture: Picture, size: string): void {
    this.#size = size;
    this.#follower?.free();
    this.#follower = new Follower(picture);
    this.#known = this.#last = this.#found = this.#body = this.#shownBody = undefined;
    this.#next.face = this.#next.body = 0;
  }

  #follow(number: number): FacePoints | undefined {
    if (!this.#known) return (this.#last = undefined);
    const { points, number: from } = this.#known;
    const last = this.#last;
    const guess = last
      ? ([
          way(last.points, points, 2) + last.moved[0],
          way(last.points, points, 3) + last.moved[1],
        ] as const)
      : ([0, 0] as const);
    const now =
      this.#follower?.bring(points, from, number, guess) ??
      (last && this.#follower?.bring(last.points, number - 1, number, last.moved)) ??
      last?.points ??
      points;
    this.#last = {
      points: now,
      moved: last ? [way(now, last.points, 2), way(now, last.points, 3)] : [0, 0],
    };
    return now;
  }

  /** One look at a time; the piece of the picture is cut out before `find` returns. */
  #look(what: "face" | "body", every: number, find: () => Promise<void>): void {
    if (this.#busy[what] || this.#number < this.#next[what]) return;
    this.#busy[what] = true;
    this.#next[what] = this.#number + Math.round(every * finder.spacing);
    find()
      .catch(() => {
        this.#next[what] = this.#number + AFTER_FAILURE; // the finder itself has told why
      })
      .finally(() => {
        this.#busy[what] = false;
      });
  }

  async #lookAtFace(
    picture: Picture,
    number: number,
    before: FacePoints | undefined,
  ): Promise<void> {
    const size = this.#size;
    const frame = before ? frameOf(before) : this.#found;
    this.#found = undefined;
    if (frame) {
      const points = await findPoints(picture, frame);
      if (size !== this.#size) return;
      if (points && before) settle(points, before);
      const now = this.#last?.points;
      // too old to be followed to here: what it corrected back then is corrected now
      this.#known =
        points && before && now && this.#number - number >= KEPT - 1
          ? { points: points.map((at, i) => at + way(now, before, i)), number: this.#number }
          : points && { points, number };
    } else {
      const found = await findFace(picture);
      if (size !== this.#size) return;
      this.#found = found;
      this.#next.face = found ? 0 : this.#number + NOBODY_EVERY;
    }
  }

  async #lookAtBody(picture: Picture, face: FacePoints | undefined): Promise<void> {
    const size = this.#size;
    const frame = this.#body?.frame ?? (face && bodyFrame(frameOf(face)));
    const found = await findBody(picture, frame);
    if (size !== this.#size) return;
    if (found) this.#body = { ...found, missed: 0 };
    else if (this.#body && ++this.#body.missed >= BODY_MISSED) this.#body = undefined;
  }

  #moveBody(): readonly BodyPoint[] | undefined {
    const [to, from] = [this.#body?.points, this.#shownBody];
    this.#shownBody =
      to && from
        ? from.map(([x, y, sure], i) => {
            const [toX, toY, toSure] = to[i] ?? [x, y, sure];
            return [x + (toX - x) * PACE, y + (toY - y) * PACE, sure + (toSure - sure) * PACE];
          })
        : to;
    return this.#shownBody;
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
