import { finder } from "#platform/media/engine/filters/person/finder/finder.ts";
import {
  type BodyPoint,
  bodyFrame,
  type FacePoints,
  findBody,
  findFaces,
  type Frame,
  isSameFace,
} from "#platform/media/engine/filters/person/findPeople.ts";
import { FollowedFace } from "#platform/media/engine/filters/person/followedFace.ts";
import { Follower } from "#platform/media/engine/filters/person/follower.ts";
import type { Picture } from "#platform/media/engine/pixels/picture.ts";

/** What the effects of one camera need to know of the people before it. */
export interface PeopleWishes {
  readonly face: boolean;
  readonly body: boolean;
  /** A mouth that talks moves too fast to be followed: every picture is looked at. */
  readonly lips: boolean;
}

export interface KnownFace {
  /** The same as long as it is followed. */
  readonly id: number;
  readonly points: FacePoints;
}

/** What is known at a picture: all faces, and the body of the person in front. */
export interface People {
  readonly faces: readonly KnownFace[];
  readonly body: readonly BodyPoint[] | undefined;
}

/** A host with guests on a sofa. Each costs as much as the first one. */
const MOST_FACES = 3;
/** So large beside the largest face a guest joins, and so small he is far behind, or hangs on the wall. */
const GUEST = 0.45;
const FAR = 0.35;
/** Pictures between two looks: 8 a second at a face, 2 at a body, 2 for a face while there is none. */
const FACE_EVERY = 3;
const BODY_EVERY = 12;
const NOBODY_EVERY = 12;
/** Somebody who joins is seen within a second. */
const COMPANY_EVERY = 25;
/** The finder has failed: it is tried again after so many pictures. */
const AFTER_FAILURE = 25;
/** A body is seen twice a second: from picture to picture its points move on by this part of the way. */
const PACE = 0.15;
/** So many looks without it until a body counts as gone: it is often hidden for a moment. */
const BODY_MISSED = 3;

/**
 * Follows the people before one camera. It never waits: what the finder says belongs to an older picture and
 * is brought to the newest one.
 */
export class Tracker {
  readonly #endUse = finder.use();
  /** Of the pictures; with another one nothing that was known counts any more. */
  #size = "";
  #number = -1;
  #follower: Follower | undefined;
  #faces: { id: number; face: FollowedFace; turns: Turns }[] = [];
  #count = 0;
  #search = new Turns();
  #hasSearched = false;
  #body: { points: readonly BodyPoint[]; frame: Frame; missed: number } | undefined;
  #shownBody: readonly BodyPoint[] | undefined;
  #bodyTurns = new Turns();

  /** To be called with every new picture, before anything is changed in it. */
  see(picture: Picture, { face, body, lips }: PeopleWishes): People {
    const size = `${picture.width}x${picture.height}`;
    if (size !== this.#size) this.#begin(picture, size);
    const number = ++this.#number;
    const follower = this.#follower;
    follower?.see(picture, number);
    const faces = this.#faces.flatMap((one) => {
      const points = follower && one.face.follow(follower, number);
      return points ? [{ id: one.id, points }] : [];
    });
    if (face || body) {
      for (const one of this.#faces)
        one.turns.take(number, lips ? 1 : FACE_EVERY, async () => {
          const isThere = await one.face.look(picture, number, () => this.#number);
          if (!isThere || !this.#counts(one.face)) this.#lose(one.face);
        });
      if (this.#faces.length < MOST_FACES)
        this.#search.take(number, this.#faces.length > 0 ? COMPANY_EVERY : NOBODY_EVERY, () =>
          this.#lookForFaces(picture),
        );
    }
    if (body) this.#bodyTurns.take(number, BODY_EVERY, () => this.#lookAtBody(picture));
    return { faces, body: body ? this.#moveBody() : undefined };
  }

  /**
   * For a camera that is shown one picture late: what is known by now of the faces in the picture seen last.
   * Their own points as a rule, so that a lipstick sits on a mouth that talks.
   */
  late(): readonly KnownFace[] {
    return this.#faces.flatMap(({ id, face }) => {
      const points = face.late(this.#number);
      return points ? [{ id, points }] : [];
    });
  }

  /** It has looked, and there is nobody. */
  get seesNobody(): boolean {
    return this.#hasSearched && this.#faces.length === 0;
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
    this.#faces = [];
    this.#body = this.#shownBody = undefined;
    this.#search = new Turns();
    this.#bodyTurns = new Turns();
  }

  async #lookForFaces(picture: Picture): Promise<void> {
    const size = this.#size;
    const found = await findFaces(picture).finally(() => {
      this.#hasSearched = true;
    });
    if (size !== this.#size) return;
    const known = this.#faces.flatMap(({ face }) => face.frame ?? []);
    const largest = Math.max(...[...known, ...found].map((frame) => frame.size));
    for (const frame of found) {
      if (this.#faces.length >= MOST_FACES || frame.size < GUEST * largest) break;
      if (this.#faces.some(({ face }) => face.frame && isSameFace(face.frame, frame))) continue;
      this.#faces.push({ id: ++this.#count, face: new FollowedFace(frame), turns: new Turns() });
    }
  }

  /** Not one that is far behind; of two that have become the same, since one hides the other, the first. */
  #counts(face: FollowedFace): boolean {
    const known = this.#faces.flatMap((one) =>
      one.face.frame ? [{ face: one.face, frame: one.face.frame }] : [],
    );
    const own = known.find((one) => one.face === face)?.frame;
    if (!own) return false;
    const first = known.find(({ frame }) => isSameFace(frame, own));
    const largest = Math.max(...known.map(({ frame }) => frame.size));
    return first?.face === face && own.size > FAR * largest;
  }

  #lose(face: FollowedFace): void {
    this.#faces = this.#faces.filter((one) => one.face !== face);
    this.#search.now();
  }

  async #lookAtBody(picture: Picture): Promise<void> {
    const size = this.#size;
    const [face] = this.#faces
      .flatMap((one) => one.face.frame ?? [])
      .toSorted((a, b) => b.size - a.size);
    const found = await findBody(picture, this.#body?.frame ?? (face && bodyFrame(face)));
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

/** One look at a time, and so many pictures between two. The piece is cut out before `look` returns. */
class Turns {
  #isBusy = false;
  #next = 0;

  take(number: number, every: number, look: () => Promise<void>): void {
    if (this.#isBusy || number < this.#next) return;
    this.#isBusy = true;
    this.#next = number + Math.round(every * finder.spacing);
    look()
      .catch(() => {
        this.#next = number + AFTER_FAILURE; // the finder itself has told why
      })
      .finally(() => {
        this.#isBusy = false;
      });
  }

  now(): void {
    this.#next = 0;
  }
}
