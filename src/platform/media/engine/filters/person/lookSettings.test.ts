import { expect, test } from "vitest";

import { longLegs, stretchedSegments } from "#platform/media/engine/filters/person/bodyShape.ts";
import { lookIn } from "#platform/media/engine/filters/person/lookSettings.ts";

test("a strength counts only while its switch is on", () => {
  const set = { blurAlpha: "0.5", ThinFace: 0.4, ThinWaist: 3, BigEye: 0, SmallHead: 1 };
  expect(lookIn(set)).toMatchObject({ skin: undefined, face: {}, body: {}, legs: undefined });
  const on = { isOpenSkinBeauty: "true", isOpenFaceShape: true, isOpenBeautyBody: true };
  expect(lookIn({ ...set, ...on })).toMatchObject({
    skin: { smoothness: 0.5, whiteness: 0 },
    face: { ThinFace: 0.4, SmallHead: 1 },
    body: { ThinWaist: 1 },
  });
});

test("a face wears a whole look or makeup by parts, never both, and nothing once it is off", () => {
  const paths = { MakeUpMaterialPath: "/look", LipstickMaterialPath: "/lips" };
  const foldersOf = (settings: object) =>
    lookIn({ isEnableMakeUp: true, ...paths, ...settings }).makeup.flatMap(
      ({ folder }) => folder || [],
    );
  expect(foldersOf({})).toEqual(["/look"]);
  expect(foldersOf({ makeUpType: 1 })).toEqual(["/lips"]);
  expect(foldersOf({ isRemoveMakeUpMaterial: true })).toEqual([]);
});

test.each([
  ["", undefined],
  ["{", undefined],
  ['{"position":[0.4,0.6],"intensity":[0]}', undefined],
  [
    '{"position":[0.6,0.4],"intensity":[9,9],"startpos":0.1}',
    { position: [0.4, 0.6], intensity: [1], startpos: 0.1 },
  ],
])("legs by areas from %j", (SegmentlongLegInfo, legs) => {
  const settings = { isOpenBeautyBody: true, LongLegType: 2, SegmentlongLegInfo };
  expect(lookIn(settings).legs).toEqual(legs);
});

const rounded = (plan: readonly (readonly number[])[]) =>
  plan.map((row) => row.map((place) => Number(place.toFixed(3))));

test("a longer picture shows what the host scrolled to, a shorter one is filled from above", () => {
  const from = { position: [0.5, 0.7], startpos: 0.1 };
  expect(rounded(stretchedSegments({ ...from, intensity: [1] }))).toEqual([
    [-0.1, 0],
    [0.4, 0.5],
    [0.8, 0.7],
    [1.1, 1],
  ]);
  expect(rounded(stretchedSegments({ ...from, intensity: [-0.5] }))).toEqual([
    [0, 0],
    [0.6, 0.5],
    [0.7, 0.7],
    [1, 1],
  ]);
});

test("legs that are not in the picture stay as they are", () => {
  const body = Array.from({ length: 33 }, () => [100, 900, 1] as const);
  expect(longLegs(body, 1000, 1)).toEqual([]);
});
