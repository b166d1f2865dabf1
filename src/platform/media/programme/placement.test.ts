/*
 * Checks the arithmetic that lands a picture on the base picture and sizes it for sending. Each
 * placement case lays a few members over `plainTransform`, so whatever it leaves out stays
 * unscaled, unbounded and anchored at the top left. The turned case goes on from the placement to
 * its corners.
 */
import { expect, test } from "vitest";

import { cornersOf, placementOf, sentSize } from "#platform/media/programme/placement.ts";
import {
  Alignment,
  Bounds,
  plainTransform,
  type Transform,
} from "#platform/media/programme/programme.ts";

const picture = { width: 200, height: 100 };
const in300x300 = { boundsWidth: 300, boundsHeight: 300 };

// With bounds, one factor scales both sides: covering takes max(300/200, 300/100) = 3, so 600 by
// 300, and the centred default `boundsAlignment` gives x = (300 - 600) / 2 = -150.
test.each<[string, Partial<Transform>, [x: number, y: number, width: number, height: number]]>([
  ["at its own size", { x: 10, y: 20 }, [10, 20, 200, 100]],
  ["scaled and mirrored", { scaleX: -2, scaleY: 0.5 }, [0, 0, 400, 50]],
  ["by its centre", { x: 100, y: 100, alignment: Alignment.CENTER }, [0, 50, 200, 100]],
  ["by its lower right corner", { alignment: Alignment.BOTTOM_RIGHT }, [-200, -100, 200, 100]],
  ["cropped", { crop: { left: 50, top: 10, right: 50, bottom: 0 } }, [0, 0, 100, 90]],
  ["stretched", { ...in300x300, bounds: Bounds.STRETCH }, [0, 0, 300, 300]],
  ["fitted in", { ...in300x300, bounds: Bounds.INSIDE }, [0, 75, 300, 150]],
  [
    "fitted in at the top",
    { ...in300x300, bounds: Bounds.INSIDE, boundsAlignment: Alignment.TOP },
    [0, 0, 300, 150],
  ],
  ["covering", { ...in300x300, bounds: Bounds.OUTSIDE }, [-150, 0, 600, 300]],
  ["never enlarged", { ...in300x300, bounds: Bounds.AT_MOST }, [50, 100, 200, 100]],
])("places a picture %s", (_, transform, [x, y, width, height]) => {
  expect(placementOf({ ...plainTransform, ...transform }, picture)?.to).toEqual({
    x,
    y,
    width,
    height,
  });
});

// A difference below 2 on both sides keeps scale 1. Otherwise the picture is fitted, then rounded
// to even, which may pass the place by a pixel: 605 becomes 606.
test.each([
  ["one that was composed for the place", [122, 606], [121, 605], [122, 606]],
  ["a larger one", [1080, 1920], [341, 605], [340, 606]],
  ["one of another shape", [1920, 1080], [341, 605], [342, 192]],
] as const)("sends %s in an even size", (_, [width, height], place, sent) => {
  const size = sentSize({ width, height }, { width: place[0], height: place[1] });
  expect([size.width, size.height]).toEqual(sent);
});

test("turns around the alignment point", () => {
  const placement = placementOf({ ...plainTransform, x: 100, y: 100, rotation: 90 }, picture);
  // Rounded because the cosine of 90 degrees is not exactly 0 in floating point.
  const corners =
    placement && cornersOf(placement).map(({ x, y }) => [Math.round(x), Math.round(y)]);
  expect(corners).toEqual([
    [100, 100],
    [100, 300],
    [0, 300],
    [0, 100],
  ]);
});

test("has no place while it has no size or is cropped away", () => {
  expect(placementOf(plainTransform, { width: 0, height: 0 })).toBeUndefined();
  // 200 - 150 - 50 leaves a width of exactly 0, which already counts as nothing.
  const crop = { left: 150, right: 50, top: 0, bottom: 0 };
  expect(placementOf({ ...plainTransform, crop }, picture)).toBeUndefined();
});
