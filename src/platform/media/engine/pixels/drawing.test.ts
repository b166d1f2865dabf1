/*
 * Draws small pictures of flat colours and reads single Y, U and V values back from the blitter's
 * memory to see which colour landed where. Upright drawings go straight into the target, which
 * keeps what lies around them. Turned ones take the longer path: the area is worked out first, a
 * layer of that size with alpha is drawn, then laid over the target.
 */
import { expect, test } from "vitest";

import { areaOf, drawScaled, drawTurned, lay } from "#platform/media/engine/pixels/drawing.ts";
import {
  blitter,
  bytes,
  clear,
  newPicture,
  type Picture,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import type { Box, Placement } from "#platform/media/programme/placement.ts";

/** A picture from RGBA colours, one a cell. */
function pictureOf(
  cells: readonly (readonly number[])[][],
  cell: number,
  hasAlpha = false,
): Picture {
  // The width comes from the first row, so all rows need the same number of cells.
  const [height, width] = [cells.length * cell, (cells[0]?.length ?? 0) * cell];
  const pixels = reserve(width * height * 4);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      bytes.set(
        cells[Math.floor(y / cell)]?.[Math.floor(x / cell)] ?? [],
        pixels + (y * width + x) * 4,
      );
  const picture = newPicture(width, height, hasAlpha);
  const { y, stride, u, v, halfStride, alpha, halfAlpha } = picture;
  blitter.fromRgba(
    ...([pixels, width, height, y, stride, u, v, halfStride, alpha, halfAlpha] as const),
    width,
    height,
  );
  return picture;
}

function colourAt(picture: Picture, x: number, y: number): number[] {
  // Colour planes have half the size both ways, so four neighbouring pixels share one U and one V.
  const half = (y >> 1) * picture.halfStride + (x >> 1);
  return [picture.y + y * picture.stride + x, picture.u + half, picture.v + half].map(
    (at) => bytes[at] ?? -1,
  );
}

function placed(from: Box, to: Box, rest: Partial<Placement> = {}): Placement {
  // Unless `rest` says otherwise, a rotation turns around the upper left corner of `to`.
  const pivot = { x: to.x, y: to.y };
  return { from, to, frame: to, mirrorX: false, mirrorY: false, rotation: 0, pivot, ...rest };
}

const RED = [255, 0, 0, 255];
const GREEN = [0, 255, 0, 255];
const BLUE = [0, 0, 255, 255];
const WHITE = [255, 255, 255, 255];
/**
 * Y, U and V in limited range: luma runs from 16 to 235, and 128 means no colour. Red's luma is 16
 * + 0.2126 * 219, rounded to 63.
 */
const [red, green, blue, white, black] = [
  [63, 102, 240],
  [173, 42, 26],
  [32, 240, 118],
  [235, 128, 128],
  [16, 128, 128],
];

const quarters = pictureOf(
  [
    [RED, GREEN],
    [BLUE, WHITE],
  ],
  64,
);
const all = { x: 0, y: 0, width: 128, height: 128 };
/**
 * Covers x 20 to 100 and y 40 to 160, so the four colours meet at (60, 100) and each point read
 * below lies well inside one of them. The box from -60 to 180 has the same middle, hence the same
 * colours.
 */
const box = { x: 20, y: 40, width: 80, height: 120 };

test.each([
  ["as it is", placed(all, box), [red, green, blue, white]],
  ["mirrored", placed(all, box, { mirrorX: true }), [green, red, white, blue]],
  ["upside down", placed(all, box, { mirrorY: true }), [blue, white, red, green]],
  ["cropped", placed({ ...all, x: 64, width: 64 }, box), [green, green, white, white]],
  [
    "reaching out of the picture",
    placed(all, { ...box, x: -60, width: 240 }),
    [red, green, blue, white],
  ],
])("a scaled picture lands in its place: %s", (_name, placement, expected) => {
  for (const taps of [1, 2, 4, 6] as const) {
    const target = newPicture(160, 200);
    clear(target);
    drawScaled(target, quarters, placement, taps);
    const seen = [
      colourAt(target, 30, 60),
      colourAt(target, 90, 60),
      colourAt(target, 30, 150),
      colourAt(target, 90, 150),
    ];
    for (const [index, colour] of seen.entries())
      for (const [plane, value] of colour.entries())
        expect(Math.abs(value - (expected[index]?.[plane] ?? 0))).toBeLessThanOrEqual(1);
    // Four pixels above and below the box, where the cleared target must show through.
    expect(colourAt(target, 30, 36)).toEqual(black);
    expect(colourAt(target, 30, 164)).toEqual(black);
  }
});

test.each([
  [1, "sharp", [16, 16, 16, 235, 235, 235]],
  [2, "a straight line", [16, 43, 98, 153, 208, 235]],
  [4, "steeper, and darker and lighter beside it", [6, 37, 91, 160, 214, 245]],
] as const)("an edge scaled by %i pixels is %s", (taps, _name, expected) => {
  const target = newPicture(64, 64);
  const source = pictureOf([[[0, 0, 0, 255], WHITE]], 8);
  // Four times larger, the edge falls at x = 32. Pixel 31 has its centre at 31.5 / 4 - 0.5 = 7.375
  // in the source, so two taps give 16 + 0.375 * 219, about 98.
  drawScaled(
    target,
    source,
    placed({ ...all, width: 16, height: 8 }, { ...all, width: 64, height: 32 }),
    taps,
  );
  const seen = [29, 30, 31, 32, 33, 34].map((x) => bytes[target.y + 16 * target.stride + x]);
  expect(seen).toEqual(expected);
});

test("a picture turned by a quarter lands where its corners lie", () => {
  const target = newPicture(200, 200);
  clear(target);
  // Turned around (100, 20), the box from x 100 to 180 swings over to x 20 to 100.
  const placement = placed(all, { x: 100, y: 20, width: 80, height: 80 }, { rotation: 90 });
  const area = areaOf(placement, target);
  if (!area) throw new Error("nothing to draw");
  expect(area).toEqual({ x: 20, y: 20, width: 80, height: 80 });
  const layer = newPicture(area.width, area.height, true);
  drawTurned(layer, area, quarters, placement);
  lay(target, layer, area);
  // clockwise: the left column comes to the top
  expect(colourAt(target, 40, 40)).toEqual(blue);
  expect(colourAt(target, 80, 40)).toEqual(red);
  expect(colourAt(target, 40, 80)).toEqual(white);
  expect(colourAt(target, 80, 80)).toEqual(green);
  // Inside the box before the turn, but outside it afterwards.
  expect(colourAt(target, 110, 40)).toEqual(black);
});

test("half-transparent white over black is a middle grey", () => {
  const target = newPicture(64, 64);
  clear(target);
  lay(target, pictureOf([[[255, 255, 255, 128]]], 32, true), { x: 16, y: 16 });
  // 16 + 219 * 128 / 255 is about 126; neither white nor black has colour, so U and V stay at 128.
  expect(colourAt(target, 20, 20)).toEqual([126, 128, 128]);
  expect(colourAt(target, 10, 20)).toEqual(black);
});
