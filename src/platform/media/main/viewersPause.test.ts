import { expect, test } from "vitest";

import { ViewersPause } from "#platform/media/main/viewersPause.ts";

/** Each row: in which seconds pictures left, since when he asks and when, and the seconds that he is told. */
test.each<[string, readonly [from: number, until: number][], since: number, now: number, number]>([
  ["nothing was missed", [[10, 30]], 20, 30, 0],
  [
    "a pause is as long as it was",
    [
      [10, 20],
      [24, 30],
    ],
    20,
    30,
    4,
  ],
  [
    "one that was over before does not count",
    [
      [10, 20],
      [24, 30],
    ],
    26,
    30,
    0,
  ],
  [
    "a few pictures from a dead line do not end it",
    [
      [10, 20],
      [23.5, 23.5],
      [33, 35],
    ],
    22,
    35,
    13,
  ],
  [
    "one that goes on lasts until now",
    [
      [10, 20],
      [23.5, 23.5],
    ],
    20,
    27,
    7,
  ],
  ["who has had none yet misses none", [], 20, 27, 0],
  ["nor does who has just had his first", [[20, 27]], 10, 27, 0],
])("%s", (_, runs, since, now, seconds) => {
  const pause = new ViewersPause();
  for (const [from, until] of runs)
    for (let time = from; time <= until; time += 0.5) pause.take(1000 * time);
  expect(pause.lengthSince(1000 * since, 1000 * now)).toBe(1000 * seconds);
});
