import { expect, test } from "vitest";

import { layOutTimer } from "#streaming/direction/timerPicture/timerLayout.ts";

test.each([
  ["left", [0, 0], [50, 0]],
  ["right", [90, 0], [0, 0]],
  ["top", [20, 0], [0, 30]],
  ["bottom", [20, 30], [0, 0]],
] as const)("a title at the %s of its time", (position, title, time) => {
  expect(layOutTimer(position, 20, { title: 40, time: 80 })).toEqual({ title, time });
});
