/*
 * Checks the rules of choices.ts on plain setting objects, without a store or a page: what a new
 * resolution brings along, which rates and sizes are offered, and how short delays are raised.
 */
import { expect, test } from "vitest";

import {
  DEFAULT_GLOBAL_SETTING,
  type GlobalStreamSetting,
  FrameRate,
  Resolution,
} from "#common/streamSettings.ts";
import {
  changeResolution,
  delayOf,
  offeredRates,
  offeredResolutions,
} from "#pages/liveSettings/choices.ts";

const { RESOLUTION_720X1280: small, RESOLUTION_1080X1920: large, RESOLUTION_4K: huge } = Resolution;
const { FRAME_20FPS, FRAME_25FPS, FRAME_30FPS, FRAME_60FPS } = FrameRate;
/**
 * A case names the fields it is about; the rest come from the defaults, so a changed default can
 * change the results below.
 */
const setting = (fields: Partial<GlobalStreamSetting>): GlobalStreamSetting => ({
  ...DEFAULT_GLOBAL_SETTING,
  ...fields,
});

// The last column is the rate in the returned change; undefined means that the rate is left alone.
// A limit of 60 gives 25, since 30 needs no limit or a limit of exactly 30.
test.each([
  [{ fpsType: FRAME_20FPS, has30fps: true }, large, FRAME_30FPS],
  [{ fpsType: FRAME_20FPS, has30fps: true, maxFps: 30 }, large, FRAME_30FPS],
  [{ fpsType: FRAME_20FPS, has30fps: true, maxFps: 60 }, large, FRAME_25FPS],
  [{ fpsType: FRAME_20FPS }, large, FRAME_25FPS],
  [{ fpsType: FRAME_30FPS }, small, FRAME_25FPS],
  [{ fpsType: FRAME_25FPS }, small, undefined],
  [{ fpsType: FRAME_60FPS }, small, undefined],
])("with %j the size %j brings the rate %j", (before, resolution, fpsType) => {
  expect(changeResolution(setting(before), resolution, false).fpsType).toBe(fpsType);
});

test("4K is encoded by the graphics card", () => {
  expect(changeResolution(setting({}), huge, true)).toMatchObject({ openHwEncode: true });
});

// In the last row the limit of 25 drops 30, and 20 is missing because the size is not 720P.
test.each([
  [{}, "25 20"],
  [{ resolutionType: large, has1080: true, has30fps: true, has60fps: true }, "60 30 25"],
  [{ resolutionType: large, has1080: true, has30fps: true, maxFps: 25 }, "25"],
])("with %j the rates %s are offered", (fields, rates) => {
  const offered = offeredRates(setting(fields)).map(({ label }) => label);
  expect(offered.join(" ")).toBe(rates);
});

/**
 * A choice without a disabled flag reads as undefined, not false.
 */
const names = (fields: Partial<GlobalStreamSetting>) =>
  offeredResolutions(setting(fields), false).map(({ label, disabled }) => [label, disabled]);

test("a size beyond the limit is not offered, one that the machine cannot do is shown", () => {
  expect(names({ maxResolution: 720 })).toEqual([["720P", undefined]]);
  expect(names({})).toEqual([
    ["1080P", true],
    ["720P", undefined],
  ]);
});

test("a delay of one or two seconds is three", () => {
  expect([0, 1, 2, 3, 10].map(delayOf)).toEqual([0, 3, 3, 3, 10]);
});
