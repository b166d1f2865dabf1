import { expect, test } from "vitest";

import { SlowSources, type SourceSecond } from "#platform/media/engine/composing/slowSources.ts";

const camera = (came: number): SourceSecond => ({
  source: "camera",
  camera: { came, wanted: 25 },
  cost: 0.1,
});
const film = (cost: number): SourceSecond => ({ source: "film", cost });

test.each<[string, SourceSecond, boolean, object[]]>([
  ["a camera that gives too few pictures", camera(10), false, [{ source: "camera", stage: 0 }]],
  ["a good camera", camera(24), false, []],
  ["a camera that gives nothing is told as lost", camera(0), false, []],
  ["a slow camera on a machine that is too busy", camera(10), true, []],
  ["a film that the programme waits for", film(0.8), true, [{ source: "film", stage: 2 }]],
  ["a dear film that holds nothing up", film(0.8), false, []],
])("%s", (_, second, isLate, found) => {
  const slow = new SlowSources();
  const told = Array.from({ length: 30 }, () => slow.second([second], isLate));
  expect(told.flat()).toEqual(found);
});
