/*
 * Checks the degrade rules as pure functions, without an engine or a store. A table runs judge
 * over one base machine and host, with each row overriding only what its verdict depends on; two
 * more tests cover the order of the steps and the reading of frame rates.
 */
import { expect, test } from "vitest";

import { FrameRate, Resolution } from "#common/streamSettings.ts";
import {
  frameRateOf,
  judge,
  type LoadFigures,
  type Situation,
  stepsOf,
} from "#streaming/diagnostics/degrade/degradeRules.ts";
import type { DegradeEntry } from "#windows/roomStatus.ts";

/**
 * The base is a busy machine. At 99 per cent system load the slow camera is not blamed, so the row
 * that expects "apply" lowers it to 70.
 */
const figures: LoadFigures = {
  cpuUsage: 80,
  cpuSystemUsage: 99,
  cameraFps: 25,
  targetFps: 20,
  renderFps: 14,
  isSupportHardEnc: "true",
};
/**
 * A host at 1080 x 1920 with makeup on, so that the costly steps have something to take away.
 * Level 5 is above the maxAnchorLevel of 4 in one row, and the text "8" must match the number 8 in
 * another.
 */
const situation: Situation = {
  resolution: Resolution.RESOLUTION_1080X1920,
  encodesOnAdapter: false,
  hasMakeup: true,
  hasBlurAi: false,
  anchorLevel: 5,
  userIds: ["7", "8"],
};
const makeup = { perf: { closeMeizhuang: true } };
/**
 * For closeCurrentAppFeature the camera gives 25 and the target is 20, so 20 counts and the limit
 * is 14: renderFps 14 passes, 13 applies. With cameraFps 0 the target alone is used.
 */
const cases: readonly [
  name: string,
  entry: DegradeEntry,
  figures: Partial<LoadFigures>,
  situation: Partial<Situation>,
  verdict: string,
][] = [
  ["closeExternalApp", { perf: { currentCpu: 50 } }, {}, {}, "pass"],
  ["closeExternalApp", { perf: { currentCpu: 50 } }, { cpuUsage: 49 }, {}, "apply"],
  [
    "lowCameraFpsTips",
    { perf: { minFpsForCamera: 15 }, tooltip: "x" },
    { cameraFps: 0 },
    {},
    "pass",
  ],
  [
    "lowCameraFpsTips",
    { perf: { minFpsForCamera: 15 }, tooltip: "x" },
    { cameraFps: 9, cpuSystemUsage: 70 },
    {},
    "apply",
  ],
  [
    "lowCameraFpsTips",
    { perf: { minFpsForCamera: 15 }, tooltip: "x" },
    { cameraFps: 9 }, // nor would another one give more
    {},
    "pass",
  ],
  ["switchH265Codec", { tooltip: "x" }, {}, {}, "apply"],
  ["switchH265Codec", { tooltip: "x" }, {}, { encodesOnAdapter: true }, "pass"],
  ["closeCurrentAppFeature", makeup, {}, {}, "pass"], // 14 is 0.7 x 20
  ["closeCurrentAppFeature", makeup, { renderFps: 13 }, {}, "apply"],
  ["closeCurrentAppFeature", makeup, { renderFps: 4, cameraFps: 0 }, {}, "apply"],
  ["closeCurrentAppFeature", makeup, { renderFps: 13 }, { hasMakeup: false }, "spend"],
  ["lowerResolution_V1", {}, {}, {}, "apply"],
  ["lowerResolution_V1", {}, {}, { resolution: Resolution.RESOLUTION_720X1280 }, "pass"],
  ["lowerResolution_V1", { maxAnchorLevel: 4 }, {}, {}, "spend"],
  ["lowerResolution_V1", { blackUidList: [8] }, {}, {}, "spend"],
  ["somethingNew", {}, {}, {}, "spend"],
];

test.each(cases)("%s %j with %j and %j: %s", (name, entry, otherFigures, other, verdict) => {
  const step = { name, entry };
  expect(judge(step, { ...figures, ...otherFigures }, { ...situation, ...other })).toBe(verdict);
});

// The entries are listed out of order on purpose, and "true" as text counts as on.
test("steps come by their level, and only those that are on", () => {
  const setting = {
    late: { enable: "true", level: 9 },
    off: { enable: false, level: 1 },
    early: { enable: true, level: 2 },
  };
  expect(stepsOf(setting).map(({ name }) => name)).toEqual(["early", "late"]);
  expect(stepsOf(undefined)).toEqual([]);
});

// 18 falls to the next lower rate, 15. The number 1 is matched as the setting's own value before
// it could be read as one picture a second.
test("frame rates are named in pictures a second or by their number", () => {
  expect([20, "18", 1, "", undefined].map(frameRateOf)).toEqual([
    FrameRate.FRAME_20FPS,
    FrameRate.FRAME_15FPS,
    FrameRate.FRAME_20FPS,
    undefined,
    undefined,
  ]);
});
