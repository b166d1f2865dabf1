import { expect, test } from "vitest";

import { layOutLinkmic, seatCount } from "#streaming/state/linkmicLayout.ts";

const box = (width: number, height: number) => ({ x: 0, y: 0, width, height });

test("one guest is as large as the host and stands right of him, in the middle of the room", () => {
  const layout = layOutLinkmic(box(400, 100), seatCount(false, undefined), false);
  expect(layout.tileHeight).toBe(40);
  expect(layout.preview).toEqual({ x: 177.5, y: 0, width: 22.5, height: 40 });
  expect(layout.guests).toEqual({ x: 200, y: 0, width: 22.5, height: 40 });
});

test.each([
  [undefined, 5],
  [4, 3],
  ["7", 6],
  ["much", 5],
  [1e9, 19],
])("a room for %j has %i square seats that fill the host's height", (maxUsers, seats) => {
  const layout = layOutLinkmic(box(1000, 660), seatCount(true, maxUsers), true);
  expect(layout.seats).toHaveLength(seats);
  expect(layout.seats.every(({ width, height }) => width === height)).toBe(true);
  const last = layout.seats.at(-1)!;
  expect(last.y + last.height).toBeCloseTo(layout.preview.height);
  expect(Math.abs(layout.preview.height - 600)).toBeLessThan(seats);
});
