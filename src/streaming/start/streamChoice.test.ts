import { expect, test } from "vitest";

import { FrameRate, Resolution } from "#common/streamSettings.ts";
import { chooseAudio, chooseFrameRate, chooseResolution } from "#streaming/start/streamChoice.ts";

const { FRAME_15FPS, FRAME_20FPS, FRAME_25FPS, FRAME_30FPS, FRAME_60FPS } = FrameRate;
const full = { has1080: true, has60fps: true, current: FRAME_25FPS, limit: undefined };

test.each([
  ["15 a second is a choice like any other", { ...full, cached: FRAME_15FPS }, FRAME_15FPS],
  ["without a choice", { ...full, cached: undefined }, FRAME_25FPS],
  ["the service's limit", { ...full, cached: FRAME_30FPS, limit: 20 }, FRAME_20FPS],
  ["a limit down to 15", { ...full, cached: FRAME_30FPS, limit: "15" }, FRAME_15FPS],
  ["a limit that nobody knows", { ...full, cached: FRAME_30FPS, limit: 24 }, FRAME_30FPS],
  ["60 without the right", { ...full, cached: FRAME_60FPS, has60fps: false }, FRAME_25FPS],
  ["30 on a weak machine", { ...full, cached: FRAME_30FPS, has1080: false }, FRAME_25FPS],
  [
    "60 on a weak machine with the right",
    { ...full, cached: FRAME_60FPS, has1080: false },
    FRAME_60FPS,
  ],
])("frame rate: %s", (_, about, expected) => {
  expect(chooseFrameRate(about)).toBe(expected);
});

const { RESOLUTION_1080X1920: P1080, RESOLUTION_720X1280: P720, RESOLUTION_4K: P4K } = Resolution;
const strong = { has1080: true, has4k: false, current: P720, limit: undefined };

test.each([
  ["a strong machine's host who has chosen nothing", { ...strong, cached: undefined }, P1080],
  ["his own choice", { ...strong, cached: P720 }, P720],
  ["a weak machine, whatever was chosen", { ...strong, cached: P1080, has1080: false }, P720],
  ["the service's limit", { ...strong, cached: P1080, limit: 720 }, P720],
  ["4K without the switch", { ...strong, cached: P4K }, P720],
  ["4K with it", { ...strong, cached: P4K, has4k: true }, P4K],
])("resolution: %s", (_, about, expected) => {
  expect(chooseResolution(about)).toBe(expected);
});

test("what the host has chosen for his sound comes before the service's defaults", () => {
  const service = { current: 0, hasDualChannel: true, hasMusicMode: false };
  const none = { mode: undefined, channels: undefined };
  expect(chooseAudio({ chosen: none, ...service })).toEqual({ audioMode: 1, audioChannels: 2 });
  expect(chooseAudio({ chosen: { mode: 0, channels: 1 }, ...service })).toEqual({
    audioMode: 0,
    audioChannels: 1,
  });
});
