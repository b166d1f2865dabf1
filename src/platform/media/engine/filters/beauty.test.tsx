/*
 * Runs filmed people through the beauty filter and measures what it does to the picture's bytes.
 * The camera helper seeks a video and copies its frame into a texture; each call of its next
 * function then sends that picture through the person view and the filter. Faces are found by
 * workers and effects fade in, so the tests first repeat a picture until a face or body is known
 * and the strengths have risen. Some tests compare luma taken at a tiny strength with luma at full
 * strength, others read the red chroma at points of the face, count workers or check followed
 * points against freshly found ones.
 */
import { expect, onTestFinished, test } from "vitest";

import { FACE_BEAUTY_ITEMS } from "#common/looks.ts";
import figure from "#platform/media/engine/devices/people/figure.webm?url";
import portrait from "#platform/media/engine/devices/people/portrait.webm?url";
import { Beauty } from "#platform/media/engine/filters/beauty.ts";
import { placeOf } from "#platform/media/engine/filters/person/faceShape.ts";
import { finder, painter } from "#platform/media/engine/filters/person/finder/finder.ts";
import { startFinder } from "#platform/media/engine/filters/person/finder/startFinder.ts";
import {
  type BodyPoint,
  type FacePoints,
  findFaces,
  findPoints,
  frameOf,
} from "#platform/media/engine/filters/person/findPeople.ts";
import { Follower } from "#platform/media/engine/filters/person/follower.ts";
import { PersonView } from "#platform/media/engine/filters/person/personView.ts";
import type { KnownFace } from "#platform/media/engine/filters/person/tracker.ts";
import { copyFrame } from "#platform/media/engine/pixels/frames.ts";
import {
  bytes,
  freePicture,
  newPicture,
  type Picture,
} from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/**
 * Holds the finder's workers in the order they were started, so that a test can end the newest one
 * and count whether another was started.
 */
const finders: Worker[] = [];
finder.start = (port) => {
  const worker = startFinder(port);
  finders.push(worker);
  return () => worker.terminate();
};
// Painter workers are not gathered, or the count of finders and the pick of the last one would mix
// the two kinds.
painter.start = (port) => {
  const worker = startFinder(port);
  return () => worker.terminate();
};

/**
 * The filter takes a matte but has no need of it; a read of its planes would throw and so fail the
 * test.
 */
const noMatte = {
  planes(): never {
    throw new Error("nothing is cut out");
  },
};
/**
 * Spread before a test's own settings, which therefore win where both name the same key.
 */
const open = { isOpenSkinBeauty: true, isOpenFaceShape: true, isOpenBeautyBody: true };

interface Seen {
  readonly picture: Picture;
  readonly raw: Picture;
  readonly face: FacePoints | undefined;
  readonly faces: readonly KnownFace[];
  readonly body: readonly BodyPoint[] | undefined;
}

/**
 * A film before a camera that wears the settings; a picture more each time. `arrange`: what the camera sees, if
 * it is more than the film.
 */
async function camera(
  film: string,
  start: number,
  arrange: (film: HTMLVideoElement) => CanvasImageSource = (one) => one,
) {
  const video = document.createElement("video");
  video.muted = true;
  video.src = film;
  const input = new Texture();
  const view = new PersonView();
  const beauty = new Beauty(() => {});
  // Registered before the first seek, so that everything is freed even if loading the film or a
  // later check fails.
  onTestFinished(() => {
    view.close();
    beauty.close();
    input.free();
  });
  const seek = async (time: number) => {
    // The listener is added in the same turn that sets the time, before the event can be
    // delivered, so it cannot be missed.
    video.currentTime = time;
    await new Promise((resolve) => {
      video.addEventListener("seeked", resolve, { once: true });
    });
    // A frame made from a canvas must be given a timestamp, whereas one from a video could do
    // without. The frame holds media memory until it is closed, which has to wait for the copy.
    const frame = new VideoFrame(arrange(video), { timestamp: 0 });
    await copyFrame(frame, input);
    frame.close();
  };
  await seek(start);
  const next = (settings: Settings): Seen => {
    if (!input.picture) throw new Error("no picture");
    beauty.update({ ...open, ...settings });
    input.touch(input.width, input.height);
    // The wishes are worked out from the look that update has just stored, so update must come
    // before this.
    const { work, people } = view.begin(input, input.picture, [beauty.wishes]);
    beauty.apply(work, noMatte, people);
    const { faces, body } = people;
    return { picture: work, raw: input.picture, face: faces[0]?.points, faces, body };
  };
  /** Shows the same picture again until what `isDone` wants is known of it. */
  const until = async (settings: Settings, isDone: (seen: Seen) => boolean) => {
    // Every try shows one more picture, and the pause between tries lets the workers' answers
    // arrive.
    await expect.poll(() => isDone(next(settings))).toBe(true);
  };
  /** A change counts fully after some pictures. */
  const settled = async (settings: Settings) => {
    // A strength grows by 0.2 a picture and is full after five; these six and the one returned
    // leave two to spare. The short wait hands the thread back, so that messages from workers get
    // in between.
    for (let i = 0; i < 6; i++) {
      next(settings);
      await new Promise((resolve) => {
        setTimeout(resolve, 5);
      });
    }
    return next(settings);
  };
  return { seek, next, until, settled };
}

/**
 * Slice copies the plane, so later pictures cannot alter a result that is kept for comparison. The
 * padding at the end of each row stays in, which is why pixels are looked up with the stride.
 */
const lumaOf = ({ y, stride, height }: Picture) => bytes.slice(y, y + stride * height);

/** Where each item works: around these points of the face, as far as so many widths of it. */
const places: Readonly<Record<string, [reach: number, ...points: number[]]>> = {
  uniAlpha: [1.7, 152],
  blurAlpha: [1.7, 152],
  resolution: [9, 4],
  ThinFace: [0.5, 172, 397, 132, 361],
  LongFace: [1.2, 4],
  CutFace: [1.2, 4],
  CutCheek: [0.35, 234, 454, 93, 323],
  ThinMandible: [0.35, 58, 288, 172, 397],
  HigherJaw: [0.4, 152],
  VFace: [0.45, 136, 365, 152],
  Calvaria: [0.85, 10],
  ForeHead: [0.65, 10],
  Philtrum: [0.4, 13],
  BigEye: [0.25, 159, 386],
  Canthus: [0.3, 159, 386],
  EyeHeight: [0.3, 159, 386],
  LowEyelid: [0.25, 145, 374],
  Pupil: [0.15, 159, 386],
  InnerCanthus: [0.18, 133, 362],
  OuterCanthus: [0.2, 33, 263],
  pouch: [0.25, 119, 348],
  brightEyes: [0.2, 159, 386],
  EyeBrowHeight: [0.32, 105, 334],
  EyeBrowThick: [0.32, 105, 334],
  ThinNose: [0.42, 4],
  LongNose: [0.32, 4],
  Nosewing: [0.2, 129, 358],
  NoseBridge: [0.36, 195],
  Nasal: [0.22, 168],
  NoseAll: [0.5, 4],
  NoseTip: [0.2, 4],
  nasolabialFolds: [0.3, 206, 426],
  MouthSize: [0.42, 13],
  Lip: [0.35, 13],
  SmileMouth: [0.22, 61, 291],
  whitenTeeth: [0.25, 13],
};

test("each item changes its part of the face, and nothing of the room", async () => {
  const { next, until, settled } = await camera(portrait, 4.3);
  // the shapes that light and skin need are painted when they are first asked for
  const all = Object.fromEntries(Object.keys(places).map((name) => [name, 0.01]));
  await until({ ...all, blurAlphaType: 2 }, ({ face }) => face !== undefined);
  next({ ...all, blurAlphaType: 2 });

  // The baseline wears the same tiny shape as the pictures compared with it, so that the two
  // differ by the tested item alone.
  const plain = await settled({ Pupil: 0.001 });
  const before = lumaOf(plain.picture);
  const { face } = plain;
  if (!face) throw new Error("no face");
  const { stride, width, height } = plain.picture;
  const [[left], [right]] = [placeOf(face, 234), placeOf(face, 454)];
  // The width shrinks when the head turns, so the height stands in for it if that gives more. A
  // face 200 wide and 300 high counts as 246, since 0.82 * 300 is more than 200.
  const size = Math.max(right - left, 0.82 * (placeOf(face, 152)[1] - placeOf(face, 10)[1]));

  const found = Object.values(FACE_BEAUTY_ITEMS)
    .flat()
    .map(({ propertyName }) => propertyName);
  // Names and order must both match, so an item that is added to the list without a place here
  // fails the test.
  expect(Object.keys(places)).toEqual(found);
  const faults: string[] = [];
  // Sums the luma changes near the item's points, elsewhere, and in the corner of the room. For
  // Pupil itself the computed key comes later and replaces the tiny strength with 1.
  const changesOf = async (name: string, [reach, ...points]: readonly [number, ...number[]]) => {
    // with a shape that changes nothing, so that the face is followed all the time
    const strong = { Pupil: 0.001, [name]: 1 };
    const after = lumaOf((await settled(strong)).picture);
    let [inside, outside, room] = [0, 0, 0];
    // Every second pixel of every second row is enough: the limits below are meant for sums over a
    // quarter of the picture.
    for (let y = 0; y < height; y += 2)
      for (let x = 0; x < width; x += 2) {
        const change = Math.abs((after[y * stride + x] ?? 0) - (before[y * stride + x] ?? 0));
        // Tiny differences are dropped, because summed over a whole picture they would outweigh a
        // small real change.
        if (change < 3) continue;
        // The room is counted on top of inside or outside, not instead of them.
        if (x > 0.88 * width && y < 0.4 * height) room += change; // wall and door frame
        const isNear = points.some((point) => {
          const [px, py] = placeOf(face, point);
          return Math.hypot(px - x, py - y) < reach * size;
        });
        if (isNear) inside += change;
        else outside += change;
      }
    return { inside, outside, room };
  };
  for (const [name, place] of Object.entries(places)) {
    let changes = { inside: 0, outside: 0, room: 0 };
    // Keeps the sums of the latest try, so that the checks after the poll judge the very pictures
    // that passed it.
    const paint = async () => (changes = await changesOf(name, place)).inside;
    // A material may not be ready at the first try, so the item is painted again until it shows.
    await expect.poll(paint, { message: name }).toBeGreaterThanOrEqual(300);
    const { inside, outside, room } = changes;
    const isClear = name === "resolution"; // of the whole picture
    // Faults are collected instead of asserted, so that one run names every item that spills over.
    // With 1000 inside, up to 120 may lie outside.
    if (outside > 0.12 * inside || (room > 500 && !isClear))
      faults.push(`${name} ${inside} ${outside} ${room}`);
  }
  expect(faults).toEqual([]);
}, 120_000);

test("the finder dies: pictures go on at once, and faces are found again", async () => {
  const { next, until } = await camera(portrait, 2);
  const look = { BigEye: 1 };
  await until(look, ({ face }) => face !== undefined);
  const count = finders.length;
  finders.at(-1)?.terminate();
  // Asked in the same turn as the end of the worker, so this face can only come from what was
  // known before.
  expect(next(look).face).toBeDefined();
  // The object from next is truthy, so the expression yields the count, while each try shows a
  // picture that can bring about the restart. Exactly one new worker may appear.
  await expect.poll(() => next(look) && finders.length).toBe(count + 1);
  await until(look, ({ face }) => face !== undefined);
}, 120_000);

test("a slimmer waist and body move the figure's outline, and the door frame stays upright", async () => {
  const { until, settled } = await camera(figure, 1);
  await until({ ThinWaist: 0.001 }, ({ body }) => body !== undefined);
  const { picture, body } = await settled({ ThinWaist: 0.001 });
  const before = lumaOf(picture);
  const after = lumaOf((await settled({ ThinWaist: 1 })).picture);
  const { stride, width, height } = picture;
  const [shoulder, hip] = [body?.[11]?.[1] ?? 0, body?.[23]?.[1] ?? 0];
  // About two thirds of the way down from shoulder to hip: with 200 and 500 it is row 398.
  const row = Math.round(shoulder + 0.66 * (hip - shoulder));
  // Adds up how much the luma of this one row differs between two shares of the width.
  const changed = (from: number, to: number) => {
    let sum = 0;
    for (let x = Math.round(from * width); x < to * width; x++)
      sum += Math.abs((after[row * stride + x] ?? 0) - (before[row * stride + x] ?? 0));
    return sum;
  };
  expect(changed(0.3, 0.65)).toBeGreaterThan(500);
  // The strip at the right edge must hardly move, or the waist would be pulling the room along.
  expect(changed(0.82, 1)).toBeLessThan(100);

  const slim = lumaOf((await settled({ ThinBody: 1 })).picture);
  /** Where the white frame ends and the door begins. */
  const frameAt = (part: number) => {
    const from = Math.round(part * height) * stride;
    let [best, most] = [0, 0];
    for (let x = Math.round(0.6 * width); x < 0.8 * width; x++) {
      // Compares the luma two pixels to each side, so a soft edge still gives one clear peak.
      // Without any drop the column stays 0.
      const drop = (slim[from + x - 2] ?? 0) - (slim[from + x + 2] ?? 0);
      if (drop > most) [most, best] = [drop, x];
    }
    return best;
  };
  // The edge is looked up at five heights, and its columns may lie at most three pixels apart.
  const frames = [0.05, 0.2, 0.3, 0.6, 0.7].map(frameAt);
  expect(Math.max(...frames) - Math.min(...frames)).toBeLessThan(4);
  // Without this the upright frame would prove nothing, as a setting without effect leaves it
  // upright too.
  expect(slim).not.toEqual(before);
}, 120_000);

/** How red the lower lip is, between its two edges. */
function redOf({ v, halfStride }: Picture, face: Float32Array): number {
  const [[ax, ay], [bx, by]] = [placeOf(face, 14), placeOf(face, 17)];
  // Divided by four: by two for the middle of the points, and by two again because the chroma
  // plane has half the size. For x of 300 and 304 that gives column 151.
  const [x, y] = [Math.round((ax + bx) / 4), Math.round((ay + by) / 4)];
  return bytes[v + y * halfStride + x] ?? 0;
}

test("a mouth keeps its lipstick while the head turns and talks", async () => {
  const { seek, next, until } = await camera(portrait, 0.4);
  const look = {
    isEnableMakeUp: true,
    MakeUpMaterialPath: new URL("./lipstick", import.meta.url).href,
    makeupFactor: 1,
  };
  await until({ BigEye: 0.01 }, ({ face }) => face !== undefined);
  // it is read from its folder first
  await expect
    .poll(() => {
      // No face counts as 0, so the poll goes on instead of failing.
      const { picture, face } = next(look);
      return face ? redOf(picture, face) : 0;
    })
    .toBeGreaterThan(165);

  const reds: number[] = [];
  // Taken from the raw picture, which the lipstick has not touched, as the level to compare with.
  const bare = redOf(next(look).raw, next(look).face ?? new Float32Array(936));
  let points = next(look).face;
  for (let time = 0.4; time < 1.6; time += 0.04) {
    await seek(time);
    const { picture, raw } = next(look); // shows the picture before this one
    // Measured with the points from the round before, so this must stay ahead of the line that
    // renews them.
    if (points) reds.push(redOf(picture, points));
    // The search starts from where the face last was. Once it is lost the points stay undefined
    // and no more reds are added.
    points = points && (await findPoints(raw, frameOf(points)))?.points;
  }
  // Steps of 0.04 from 0.4 up to 1.6 make thirty, so fewer would mean that the face was lost on
  // the way.
  expect(reds.length).toBe(30);
  // The first two pictures are left out; after them even the palest lip must be clearly redder
  // than the bare one.
  expect(Math.min(...reds.slice(2)) - bare).toBeGreaterThan(12);
}, 120_000);

test("teeth stay white in a mouth that opens before its lips are found again", async () => {
  const { seek, next, until } = await camera(portrait, 4.5);
  const look = {
    isEnableMakeUp: true,
    MakeUpMaterialPath: new URL("./lipstick", import.meta.url).href,
    makeupFactor: 1,
  };
  await until({ BigEye: 0.01 }, ({ face }) => face !== undefined);
  const points = next({ BigEye: 0.01 }).face;
  if (!points) throw new Error("no face");
  // The points above belong to the moment before this seek and are kept on purpose: the mouth has
  // opened, but the lips are not found again.
  await seek(4.66);
  const { raw } = next({ BigEye: 0.01 });
  const copy = newPicture(raw.width, raw.height);
  // A filter of its own, apart from the camera's, can be handed the old points directly.
  const beauty = new Beauty(() => {});
  onTestFinished(() => {
    freePicture(copy);
    beauty.close();
  });
  beauty.update(look);
  /** How much redder teeth and lips have become. */
  const reddened = () => {
    // Starts each try from the untouched picture; otherwise the lipstick of several tries would
    // pile up in the copy.
    bytes.copyWithin(copy.y, raw.y, raw.y + raw.size);
    // The id stays the same, so the fade continues from try to try: 0.2 at the first, full at the
    // fifth.
    beauty.apply(copy, noMatte, { faces: [{ id: 1, points }], body: undefined });
    // Point 61 marks one side of the mouth and 17 its middle, so twice their distance spans it
    // all. With x of 300 and 350 the columns from 300 to 400 are searched.
    const [[left, top], [right, bottom]] = [placeOf(points, 61), placeOf(points, 17)];
    const width = 2 * (right - left);
    // Each list starts with a zero, because the maximum of an empty list would be minus infinity.
    // The count is therefore one more than the tooth pixels found.
    const found = { teeth: [0], lips: [0] };
    for (let y = (top - 20) >> 1; y < (bottom + 20) >> 1; y++)
      for (let x = left >> 1; x < (left + width) >> 1; x++) {
        const at = y * raw.halfStride + x;
        const [v = 0, u = 0] = [bytes[raw.v + at], bytes[raw.u + at]];
        // Near 128 in both chroma planes means almost grey: 130 and 125 are 5 away in sum and
        // pass, while lips are too red.
        const isTooth = Math.abs(v - 128) + Math.abs(u - 128) < 8;
        const change = (bytes[copy.v + at] ?? 0) - v;
        // Chroma has half the resolution, hence the doubled row and column in the luma. The
        // brightness keeps the dark inside of the mouth from counting as teeth.
        if (isTooth && (bytes[raw.y + 2 * y * raw.stride + 2 * x] ?? 0) > 110)
          found.teeth.push(change);
        else if (change > 0) found.lips.push(change);
      }
    return {
      teeth: Math.max(...found.teeth),
      count: found.teeth.length,
      lips: Math.max(...found.lips),
    };
  };
  // Waits until the lips are visibly red, since teeth would also stay white if no lipstick were
  // laid.
  await expect.poll(() => reddened().lips).toBeGreaterThan(20);
  const { teeth, count } = reddened();
  expect(count).toBeGreaterThan(100);
  expect(teeth).toBeLessThan(5);
}, 120_000);

test("a guest on the sofa gets the look too, and takes it with her when she goes", async () => {
  const canvas = new OffscreenCanvas(1280, 720);
  const context = canvas.getContext("2d");
  let hasGuest = true;
  const { seek, until, next, settled } = await camera(portrait, 2.5, (film) => {
    // Clears the mirroring left by the last drawing as well as its pixels.
    context?.reset();
    context?.drawImage(film, 0, 200, 720, 840, 0, 0, 617, 720);
    // From here x counts from the right edge: what is drawn at 0 to 617 lands at 663 to 1280, as a
    // mirrored guest.
    context?.translate(1280, 0);
    context?.scale(-1, 1);
    if (hasGuest) context?.drawImage(film, 0, 200, 720, 840, 0, 0, 617, 720);
    context?.drawImage(film, 0, 200, 720, 840, 580, 0, 154, 180); // hangs on the wall
    return canvas;
  });
  // Three faces are drawn, yet two must be known: the small one on the wall is not a guest.
  await until({ BigEye: 0.001 }, ({ faces }) => faces.length === 2);
  const before = lumaOf((await settled({ BigEye: 0.001 })).picture);
  const { picture, faces } = await settled({ BigEye: 1 });
  const after = lumaOf(picture);
  const changeAt = (points: FacePoints, now: Uint8Array) => {
    const [x, y] = placeOf(points, 159).map(Math.round) as [number, number];
    let sum = 0;
    // Steps by whole rows through a block of 30 by 30 pixels around an eye, with x already in the
    // offset.
    for (let i = (y - 15) * picture.stride + x; i < (y + 15) * picture.stride; i += picture.stride)
      for (let j = -15; j < 15; j++) sum += Math.abs((now[i + j] ?? 0) - (before[i + j] ?? 0));
    return sum;
  };
  // Sorted from left to right, because the order in which faces were found says nothing about who
  // is who.
  const [host, guest] = faces.toSorted((a, b) => placeOf(a.points, 1)[0] - placeOf(b.points, 1)[0]);
  if (!host || !guest) throw new Error("somebody is missing");
  expect(changeAt(host.points, after)).toBeGreaterThan(2000);
  expect(changeAt(guest.points, after)).toBeGreaterThan(2000);

  hasGuest = false;
  // The film stands at the same time, but seeking draws the canvas anew, now without the guest.
  await seek(2.5);
  await until({ BigEye: 1 }, (seen) => seen.faces.length === 1);
  // The host must keep the id he had, or his look would fade in again as if he were new.
  expect(next({ BigEye: 1 }).faces[0]?.id).toBe(host.id);
  expect(changeAt(host.points, lumaOf((await settled({ BigEye: 1 })).picture))).toBeGreaterThan(
    2000,
  );
}, 120_000);

test("a face that was found a while ago still sits on a head that has turned since", async () => {
  const { seek, next } = await camera(portrait, 0.6);
  const { raw } = next({});
  const [frame] = await findFaces(raw);
  const face = frame && (await findPoints(raw, frame));
  if (!face) throw new Error("no face");
  const follower = new Follower(raw);
  onTestFinished(() => follower.free());
  // Number 0 is the picture in which the face was found; bring refers back to it below.
  follower.see(raw, 0);
  let points: FacePoints | undefined = face.points;
  for (let number = 1; number <= 15; number++) {
    await seek(0.6 + 0.04 * number);
    follower.see(next({}).raw, number);
    const [x, y] = placeOf(points, 1);
    const [startX, startY] = placeOf(face.points, 1);
    // Always starts from the face as first found. The shift of point 1 reached in the last round
    // goes along as a hint, so it has to be read before the points are replaced.
    points = follower.bring(face, 0, number, [x - startX, y - startY]);
    if (!points) throw new Error("lost");
  }
  const now = (await findPoints(next({}).raw, frameOf(points)))?.points ?? points;
  const size = placeOf(now, 152)[1] - placeOf(now, 10)[1];
  // Distances are shares of the face's height: at 300 pixels the limit of 0.05 is 15 pixels.
  const off = [1, 33, 263, 61, 291].map((point) => {
    const [[ax, ay], [bx, by]] = [placeOf(points, point), placeOf(now, point)];
    return Math.hypot(ax - bx, ay - by) / size;
  });
  // Makes sure that the head really moved, since otherwise a follower that does nothing would
  // pass.
  const turned = Math.abs(placeOf(now, 1)[0] - placeOf(face.points, 1)[0]) / size;
  expect(turned).toBeGreaterThan(0.05);
  expect(Math.max(...off)).toBeLessThan(0.05);
}, 120_000);
