/*
 * Checks where the arrow lands on a bubble and what path is drawn, with the default arrow size 8
 * and corner radius 16.
 */
import { expect, test } from "vitest";

import { bubbleArrow, bubblePath } from "#renderer/ui/guide/bubblePath.ts";

/**
 * An arrow keeps 8 + 16 = 24 from the corners, so x stays within 24 to 176 and y within 24 to 76.
 */
const box = { width: 200, height: 100 };

test.each([
  ["the nearest side", { x: 100, y: 30 }, { side: "top", x: 100, y: 30 }],
  ["beyond a corner it is held back", { x: 300, y: 50 }, { side: "right", x: 176, y: 50 }],
  ["at a corner the position itself decides", { x: 12, y: 3 }, { side: "top", x: 24, y: 24 }],
  ["or so", { x: 3, y: 12 }, { side: "left", x: 24, y: 24 }],
  ["at the other end too", { x: 198, y: 95 }, { side: "right", x: 176, y: 76 }],
])("%s", (_, arrowPosition, arrow) => {
  expect(bubbleArrow({ ...box, arrowPosition })).toEqual(arrow);
});

test("the arrow points out of the box on every side", () => {
  const path = (arrowSide: "top" | "right" | "bottom" | "left") =>
    bubblePath({ ...box, arrowSide, arrowPosition: { x: 100, y: 50 } });
  // The base runs from 100 - 8 to 100 + 8, and the tip's control point lies 8 outside the box.
  expect(path("top")).toContain("M16 0L92 0L98 -6Q100 -8 102 -6L108 0L184 0");
  expect(path("right")).toContain("Q208 50 ");
  expect(path("bottom")).toContain("Q100 108 ");
  expect(path("left")).toContain("Q-8 50 ");
  expect(bubblePath(box)).toBe(
    "M16 0L184 0Q200 0 200 16L200 84Q200 100 184 100L16 100Q0 100 0 84L0 16Q0 0 16 0Z",
  );
});
