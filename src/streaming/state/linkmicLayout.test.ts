/*
 * Checks the layout's arithmetic: where host and guests stand, how many seats a room gets, and how
 * a narrow room is fitted before it is laid out.
 */
import { expect, test } from "vitest";

import { fitLinkmic, layOutLinkmic, seatCount } from "#streaming/state/linkmicLayout.ts";

const box = (width: number, height: number) => ({ x: 0, y: 0, width, height });

test("one guest is as large as the host and stands right of him, in the middle of the room", () => {
  // Of the height 100 the buttons take 60, which leaves 40; each picture is 40 * 9 / 16 = 22.5
  // wide, so the pair starts at (400 - 45) / 2 = 177.5.
  const layout = layOutLinkmic(box(400, 100), seatCount(false, undefined), false);
  expect(layout.tileHeight).toBe(40);
  expect(layout.preview).toEqual({ x: 177.5, y: 0, width: 22.5, height: 40 });
  expect(layout.guests).toEqual({ x: 200, y: 0, width: 22.5, height: 40 });
});

// The host is counted in maxUsers, so 4 gives 3 seats. A missing or unreadable number falls back
// to 6 users, and a huge one is cut to 20.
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
  // Rounding down costs less than one pixel per seat: 19 seats of 34 make 646, less 60 is 586
  // instead of 600.
  expect(Math.abs(layout.preview.height - 600)).toBeLessThan(seats);
});

test.each([
  [1, false],
  [3, true],
  [6, true],
])("%i guests never stand wider than a narrow room, and in its middle", (seats, isForSeveral) => {
  const room = { x: 0, y: 44, width: 392, height: 490 };
  const fitted = fitLinkmic(room, seats, isForSeveral);
  const { preview, guests } = layOutLinkmic(fitted, seats, isForSeveral);
  expect(preview.x).toBeGreaterThan(-seats);
  expect(guests.x + guests.width).toBeLessThan(392 + seats);
  expect(fitted.y - 44).toBeCloseTo(44 + 490 - fitted.y - fitted.height);
  // At width 1000 the height is the limit in all three cases, so the room comes back unchanged.
  expect(fitLinkmic({ ...room, width: 1000 }, seats, isForSeveral)).toEqual({
    ...room,
    width: 1000,
  });
});
