/*
 * Runs the input rules on plain data: camera sizes against the chosen output and the known models,
 * then sounds against the conditions for an echo.
 */
import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isHeardTwice, judgeCameras } from "#streaming/state/inputRules.ts";

const models = [{ name: "ZV-E10", maxResolution: "1920x1080" }];
const camera = (resolution: string, maxResolution = "", deviceId = "Sony ZV-E10:1") => ({
  resolution,
  maxResolution,
  deviceId,
});

// The output needs 1080 * 1920 = 2073600 pixels, and 1280x720 gives 921600. Only then does the
// model count: a device maximum below the model's is below-model, an equal one at-model. Without a
// known model or a stated maximum the verdict stays too-small.
test.each([
  ["no camera", [], "enough"],
  ["large enough", [camera("1920x1080")], "enough"],
  [
    "width of one and height of another count together",
    [camera("1920x100"), camera("100x1080")],
    "enough",
  ],
  ["the model could do more", [camera("1280x720", "1280x720")], "below-model"],
  ["the model can do no more", [camera("1280x720", "1920x1080")], "at-model"],
  ["an unknown model", [camera("1280x720", "1280x720", "Other")], "too-small"],
  ["one that cannot be read", [camera("")], "too-small"],
] as const)("camera input: %s", (_, cameras, verdict) => {
  expect(judgeCameras(cameras, models, Resolution.RESOLUTION_1080X1920)).toBe(verdict);
});

test("an echo needs two open microphones that hear something", () => {
  // This sound meets every condition, so each case below changes one thing in its copy.
  const sound = { sourceType: SourceType.AUDIO_INPUT, muted: false, peak: 3, peakHold: 3 };
  expect(isHeardTwice([sound, { ...sound, sourceType: SourceType.CAMERA }])).toBe(true);
  expect(isHeardTwice([sound, { ...sound, muted: true }])).toBe(false);
  expect(isHeardTwice([sound, { ...sound, peak: 0 }])).toBe(false);
  expect(isHeardTwice([sound, { ...sound, sourceType: SourceType.MEDIA }])).toBe(false);
});
