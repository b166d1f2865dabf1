import { expect, test } from "vitest";

import { screenSettings } from "#platform/media/engine/filters/findScreen.ts";
import { Keying } from "#platform/media/engine/filters/keying.ts";
import { greenScreenPlan } from "#platform/media/engine/filters/keyPlans.ts";
import { FACE_OVAL } from "#platform/media/engine/filters/person/faceOutline.ts";
import type { FacePoints } from "#platform/media/engine/filters/person/findPeople.ts";
import { type Rgb, toYuv } from "#platform/media/engine/filters/yuv.ts";
import { bytes, newPicture, type Picture } from "#platform/media/engine/pixels/picture.ts";

const [WIDTH, HEIGHT] = [320, 180];
const SKIN: Rgb = [0.8, 0.58, 0.47];
const SHIRT: Rgb = [0.75, 0.73, 0.7];

const isPerson = (x: number, y: number) => Math.hypot((x - 160) / 45, (y - 100) / 70) < 1;

/** A person before a cloth or wall that a lamp lights from the left: its right side lies in the dark. */
function draw(cloth: Rgb, darkest: number, skin = SKIN, shirt = SHIRT): Picture {
  const picture = newPicture(WIDTH, HEIGHT);
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++) {
      const light = 1 - (1 - darkest) * (x / WIDTH);
      const grain = 1 + 0.04 * Math.sin(x * 12.9 + y * 78.2);
      const lit = cloth.map((part) => part * light * grain) as unknown as Rgb;
      paint(picture, x, y, isPerson(x, y) ? (y < 90 ? skin : shirt) : lit);
    }
  return picture;
}

function paint(picture: Picture, x: number, y: number, colour: Rgb): void {
  const [luma, u, v] = toYuv(colour);
  bytes[picture.y + y * picture.stride + x] = Math.round(luma);
  const half = (y >> 1) * picture.halfStride + (x >> 1);
  bytes[picture.u + half] = Math.round(u);
  bytes[picture.v + half] = Math.round(v);
}

/** How much remains of the cloth and of the person, from 0 to 1. */
function remaining(picture: Picture, settings: object, points?: FacePoints) {
  const faces = points ? [{ id: 1, points }] : [];
  const keying = new Keying(greenScreenPlan);
  keying.update({ is_open: true, ...settings });
  const copy = newPicture(WIDTH, HEIGHT);
  bytes.copyWithin(copy.y, picture.y, picture.y + picture.size);
  const full = newPicture(WIDTH, HEIGHT).y;
  const half = newPicture(WIDTH, HEIGHT).y;
  bytes.fill(255, full, full + copy.stride * HEIGHT);
  bytes.fill(255, half, half + copy.halfStride * HEIGHT);
  keying.apply(copy, { planes: () => ({ full, half }) }, { faces, body: undefined });
  keying.close();
  const sums = { cloth: 0, person: 0 };
  const counts = { cloth: 0, person: 0 };
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++) {
      const what = isPerson(x, y) ? "person" : "cloth";
      sums[what] += (bytes[full + y * copy.stride + x] ?? 0) / 255;
      counts[what]++;
    }
  return { cloth: sums.cloth / counts.cloth, person: sums.person / counts.person };
}

test("each badly lit cloth gets strengths of its own, with which it goes and the person stays", () => {
  const cloths = [
    { colour: [0.12, 0.59, 0.2] as const, darkest: 0.05, prefix: "" },
    { colour: [0.1, 0.2, 0.62] as const, darkest: 0.08, prefix: "1_" },
  ];
  const found = cloths.map(({ colour, darkest, prefix }) => {
    const picture = draw(colour, darkest);
    const settings = screenSettings(picture);
    const { color_r, color_g, color_b, color_type, screen_type } = settings;
    const cloth = { color_r, color_g, color_b, color_type, screen_type };
    const before = remaining(picture, cloth); // with the strengths that everybody begins with
    const after = remaining(picture, settings);
    expect(before.cloth).toBeGreaterThan(0.04);
    expect(after.cloth).toBeLessThan(before.cloth / 3);
    expect(after.person).toBeGreaterThan(0.95);
    return ["similarity", "smoothness", "deshadow"].map((name) => settings[prefix + name]);
  });
  expect(found[0]).not.toEqual(found[1]);
});

test.each<[string, wall: Rgb, shirt: Rgb]>([
  ["a blue shirt before a grey wall", [0.62, 0.64, 0.66], [0.15, 0.3, 0.7]],
  ["a green shirt before a warm wall", [0.8, 0.68, 0.52], [0.1, 0.5, 0.2]],
])("without a cloth the settings are those of a plain green one: %s", (_, wall, shirt) => {
  const picture = draw(wall, 0.6, SKIN, shirt);
  // she sits close: her shoulders reach both edges
  for (let y = 120; y < HEIGHT; y++) for (let x = 0; x < WIDTH; x++) paint(picture, x, y, shirt);
  expect(screenSettings(picture)).toEqual(screenSettings(undefined));
});

test("a face stays whole though all of it shines of the cloth", () => {
  const cloth: Rgb = [0.12, 0.59, 0.2];
  const picture = draw(cloth, 1, cloth, cloth);
  const face = new Float32Array(936);
  for (const [index, point] of FACE_OVAL.entries()) {
    const angle = (2 * Math.PI * index) / FACE_OVAL.length;
    face.set([160 + 45 * Math.sin(angle), 100 - 70 * Math.cos(angle)], 2 * point);
  }
  const settings = { ...screenSettings(picture), face_protect: true };
  const { cloth: around, person } = remaining(picture, settings, face);
  expect(around).toBeLessThan(0.01);
  expect(person).toBeGreaterThan(0.85);
});
