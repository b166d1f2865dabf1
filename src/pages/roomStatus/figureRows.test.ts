/*
 * Pins the level judges on both sides of their bounds, such as noise of -35 as ok and -34.9 as
 * warn.
 */
import { expect, test } from "vitest";

import { echoLevel, noiseLevel, speechLevel } from "#pages/roomStatus/figureRows.ts";

test.each([
  [noiseLevel, { "-100.1": "danger", "-100": "ok", "-35": "ok", "-34.9": "warn", "-25": "warn" }],
  [noiseLevel, { "-24.9": "danger" }],
  [speechLevel, { "-15": "warn", "-14.9": "ok", "-3": "ok", "-2.9": "danger" }],
  [echoLevel, { "30": "ok", "31": "danger" }],
])("%o judges at its bounds", (judge, expected) => {
  // Object keys are texts, so each is turned back into a number.
  const judged = Object.keys(expected).map((value) => [value, judge(Number(value)).level]);
  expect(Object.fromEntries(judged)).toEqual(expected);
});
