import { expect, test } from "vitest";

import { shareCovered } from "#streaming/preview/coverage.ts";

const output = { width: 1080, height: 1920 };

test.each([
  ["the upper half", { x: 0, y: 0, width: 1080, height: 960 }, 0.5],
  ["half of that outside", { x: 540, y: 0, width: 1080, height: 960 }, 0.25],
  ["off the top left", { x: -2000, y: -3000, width: 1080, height: 960 }, 0],
  ["wide and mostly outside", { x: -540, y: 0, width: 5000, height: 1920 }, 1],
])("a video covers %s", (_, box, share) => {
  expect(shareCovered(box, output)).toBe(share);
});
