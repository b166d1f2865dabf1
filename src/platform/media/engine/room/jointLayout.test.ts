import { expect, test } from "vitest";

import { jointLayout } from "#platform/media/engine/room/jointLayout.ts";

const upright = { width: 720, height: 1280 };

test("one guest is as large as the host, several are squares beside him", () => {
  const [own, guest] = [
    { x: 0, y: 320, width: 360, height: 640 },
    { x: 360, y: 320, width: 360, height: 640 },
  ];
  expect(jointLayout(upright, 1)).toEqual({ own, guests: [guest] });
  const { own: beside, guests } = jointLayout(upright, 3);
  expect(guests.reduce((sum, { height }) => sum + height, 0)).toBe(beside.height);
  for (const { width, height } of guests) expect(Math.abs(width - height)).toBeLessThan(4);
});
