import { expect, test } from "vitest";

import { type Grey, lookOf } from "#platform/media/programme/look.ts";

const WIDTH = 320;
const HEIGHT = 240;

function draw(value: (column: number, row: number) => number): Grey {
  const bytes = new Uint8Array(WIDTH * HEIGHT);
  for (let row = 0; row < HEIGHT; row++)
    for (let column = 0; column < WIDTH; column++) bytes[row * WIDTH + column] = value(column, row);
  return { width: WIDTH, height: HEIGHT, stride: WIDTH, bytes };
}

/** Bars that take so many pixels to change from dark to bright. */
const bars = (softness: number) =>
  draw((column) => {
    const place = column % 80;
    const rise = Math.min(1, Math.max(0, (place < 40 ? place : 80 - place) / softness - 0.5));
    return 40 + 160 * rise;
  });

test("black, white, sharp and blurred pictures are told apart", () => {
  expect(lookOf(draw(() => 17))).toMatchObject({ brightness: 17, contrast: 0, white: 0 });
  expect(lookOf(draw((column) => (column < 240 ? 235 : 90))).white).toBeCloseTo(0.75, 1);
  expect(lookOf(bars(1)).sharpness).toBeGreaterThan(0.9);
  expect(lookOf(bars(30)).sharpness).toBeLessThan(0.1);
});
