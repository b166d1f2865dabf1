import { expect, onTestFinished, test } from "vitest";

import { FACE_BEAUTY_ITEMS } from "#common/filters/beautyItems.ts";
import figure from "#platform/media/engine/devices/people/figure.webm?url";
import portrait from "#platform/media/engine/devices/people/portrait.webm?url";
import { Beauty } from "#platform/media/engine/filters/beauty.ts";
import { placeOf } from "#platform/media/engine/filters/person/faceShape.ts";
import { finder, painter } from "#platform/media/engine/filters/person/finder/finder.ts";
import { startFinder } from "#platform/media/engine/filters/person/finder/startFinder.ts";
import { findPoints, frameOf } from "#platform/media/engine/filters/person/findPeople.ts";
import { PersonView } from "#platform/media/engine/filters/person/personView.ts";
import type { Person } from "#platform/media/engine/filters/person/tracker.ts";
import { copyFrame } from "#platform/media/engine/pixels/frames.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

const finders: Worker[] = [];
finder.start = (port) => {
  const worker = startFinder(port);
  finders.push(worker);
  return () => worker.terminate();
};
painter.start = (port) => {
  const worker = startFinder(port);
  return () => worker.terminate();
};

const noMatte = {
  planes(): never {
    throw new Error("nothing is cut out");
  },
};
const open = { isOpenSkinBeauty: true, isOpenFaceShape: true, isOpenBeautyBody: true };

/** A film before a camera that wears the settings; a picture more each time. */
async function camera(film: string, start: number) {
  const video = document.createElement("video");
  video.muted = true;
  video.src = film;
  const input = new Texture();
  const view = new PersonView();
  const beauty = new Beauty(() => {});
  onTestFinished(() => {
    view.close();
    beauty.close();
    input.free();
  });
  const seek = async (time: number) => {
    video.currentTime = time;
    await new Promise((resolve) => {
      video.addEventListener("seeked", resolve, { once: true });
    });
    const frame = new VideoFrame(video, { timestamp: 0 });
    await copyFrame(frame, input);
    frame.close();
  };
  await seek(start);
  const next = (settings: Settings): { picture: Picture; person: Person; raw: Picture } => {
    if (!input.picture) throw new Error("no picture");
    beauty.update({ ...open, ...settings });
    input.touch(input.width, input.height);
    const { work, person } = view.begin(input, input.picture, [beauty.wishes]);
    beauty.apply(work, noMatte, person);
    return { picture: work, person, raw: input.picture };
  };
  /** Shows the same picture again until what `isDone` wants is known of it. */
  const until = async (settings: Settings, isDone: (person: Person) => boolean) => {
    await expect.poll(() => isDone(next(settings).person), { timeout: 50_000 }).toBe(true);
  };
  /** A change counts fully after some pictures. */
  const settled = async (settings: Settings) => {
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
  await new Promise((resolve) => {
    setTimeout(resolve, 3000);
  });
  next({ ...all, blurAlphaType: 2 });

  const plain = await settled({ Pupil: 0.001 });
  const before = lumaOf(plain.picture);
  const { face } = plain.person;
  if (!face) throw new Error("no face");
  const { stride, width, height } = plain.picture;
  const [[left], [right]] = [placeOf(face, 234), placeOf(face, 454)];
  const size = Math.max(right - left, 0.82 * (placeOf(face, 152)[1] - placeOf(face, 10)[1]));

  const found = Object.values(FACE_BEAUTY_ITEMS)
    .flat()
    .map(({ propertyName }) => propertyName);
  expect(Object.keys(places)).toEqual(found);
  const faults: string[] = [];
  for (const [name, [reach, ...points]] of Object.entries(places)) {
    // with a shape that changes nothing, so that the face is followed all the time
    const strong = { Pupil: 0.001, [name]: 1, blurAlphaType: 1, uniAlphaType: 1 };
    const after = lumaOf((await settled(strong)).picture);
    let [inside, outside, room] = [0, 0, 0];
    for (let y = 0; y < height; y += 2)
      for (let x = 0; x < width; x += 2) {
        const change = Math.abs((after[y * stride + x] ?? 0) - (before[y * stride + x] ?? 0));
        if (change < 3) continue;
        if (x > 0.88 * width && y < 0.4 * height) room += change; // wall and door frame
        const isNear = points.some((point) => {
          const [px, py] = placeOf(face, point);
          return Math.hypot(px - x, py - y) < reach * size;
        });
        if (isNear) inside += change;
        else outside += change;
      }
    const isClear = name === "resolution"; // of the whole picture
    if (inside < 300 || outside > 0.12 * inside || (room > 500 && !isClear))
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
  expect(next(look).person.face).toBeDefined();
  await expect.poll(() => next(look) && finders.length, { timeout: 40_000 }).toBe(count + 1);
  await until(look, ({ face }) => face !== undefined);
}, 120_000);

test("a slimmer waist moves the figure's outline and leaves the door frame", async () => {
  const { until, settled } = await camera(figure, 1);
  await until({ ThinWaist: 0.001 }, ({ body }) => body !== undefined);
  const { picture, person } = await settled({ ThinWaist: 0.001 });
  const before = lumaOf(picture);
  const after = lumaOf((await settled({ ThinWaist: 1 })).picture);
  const { stride, width } = picture;
  const [shoulder, hip] = [person.body?.[11]?.[1] ?? 0, person.body?.[23]?.[1] ?? 0];
  const row = Math.round(shoulder + 0.66 * (hip - shoulder));
  const changed = (from: number, to: number) => {
    let sum = 0;
    for (let x = Math.round(from * width); x < to * width; x++)
      sum += Math.abs((after[row * stride + x] ?? 0) - (before[row * stride + x] ?? 0));
    return sum;
  };
  expect(changed(0.3, 0.65)).toBeGreaterThan(500);
  expect(changed(0.82, 1)).toBeLessThan(100);
}, 120_000);

/** How red the lower lip is, between its two edges. */
function redOf({ v, halfStride }: Picture, face: Float32Array): number {
  const [[ax, ay], [bx, by]] = [placeOf(face, 14), placeOf(face, 17)];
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
    .poll(
      () => {
        const { picture, person } = next(look);
        return person.face ? redOf(picture, person.face) : 0;
      },
      { timeout: 20_000 },
    )
    .toBeGreaterThan(165);

  const reds: number[] = [];
  const bare = redOf(next(look).raw, next(look).person.face ?? new Float32Array(936));
  let points = next(look).person.face;
  for (let time = 0.4; time < 1.6; time += 0.04) {
    await seek(time);
    const { picture, raw } = next(look); // shows the picture before this one
    if (points) reds.push(redOf(picture, points));
    points = points && (await findPoints(raw, frameOf(points)));
  }
  expect(reds.length).toBe(30);
  expect(Math.min(...reds.slice(2)) - bare).toBeGreaterThan(12);
}, 120_000);
