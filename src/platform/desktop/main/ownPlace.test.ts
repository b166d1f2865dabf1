/*
 * Plays moves and display changes to an OwnPlace at given times, without a real clock, and checks
 * where the window belongs in the end.
 */
import { expect, test } from "vitest";

import { OwnPlace } from "#platform/desktop/main/ownPlace.ts";

const at = (x: number) => ({ x, y: 0, width: 600, height: 300 });
const MINUTE = 60_000;

type Step = readonly [time: number, to?: number];
/** Without a place: the displays change. */
test.each<[string, readonly Step[], number]>([
  ["where the host has put it", [[MINUTE, 700]], 700],
  [
    "where it stood before a smaller screen, whoever moves it for that",
    [[MINUTE, 700], [2 * MINUTE, 400], [2 * MINUTE + 50], [2 * MINUTE + 90, 300]],
    700,
  ],
  [
    "there also when the window system brings it back first",
    [[MINUTE, 700], [2 * MINUTE], [2 * MINUTE + 50, 300], [3 * MINUTE, 690], [3 * MINUTE + 50]],
    700,
  ],
  [
    "where the host has put it on the smaller screen",
    [[MINUTE, 700], [2 * MINUTE], [2 * MINUTE + 50, 300], [3 * MINUTE, 100]],
    100,
  ],
])("a window belongs %s", (_where, steps, expected) => {
  const place = new OwnPlace(at(0));
  // In the second case 700 has stood for a minute when 400 comes, so it is kept; the display
  // change 50 ms later marks 400 as pushed, and 300 after another 40 ms too.
  for (const [time, to] of steps)
    if (to === undefined) place.displaysChanged(time);
    else place.moved(at(to), time);
  expect(place.at(10 * MINUTE)).toEqual(at(expected));
});
