import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { Deinterlacing } from "#platform/media/engine/filters/deinterlacing.ts";
import { bytes, clear, newPicture } from "#platform/media/engine/pixels/picture.ts";
import { DeinterlaceMode } from "#platform/media/programme/pictureForms.ts";
import { newSource } from "#platform/media/programme/programme.ts";

const { DISABLE, DISCARD, BLEND, LINEAR, YADIF } = DeinterlaceMode;

/** The lower half has moved since the picture before, so its odd lines show something else. */
const lines = [40, 40, 40, 40, 100, 200, 140, 200];

test.each([
  ["the upper field alone", DISCARD, 0, [40, 40, 40, 40, 100, 100, 140, 140]],
  ["the lower field alone", DISCARD, 1, [40, 40, 40, 40, 200, 200, 200, 200]],
  ["both mixed", BLEND, 0, [40, 40, 40, 70, 150, 170, 170, 200]],
  ["lines between those of the upper field", LINEAR, 0, [40, 40, 40, 70, 100, 120, 140, 140]],
  ["new lines only where it moves", YADIF, 0, [40, 40, 40, 70, 100, 120, 140, 140]],
])("%s", (_, deinterlaceMode, deinterlaceFieldOrder, expected) => {
  const effect = new Deinterlacing();
  const source = newSource("film", SourceType.MEDIA, "film");
  effect.set({ ...source, deinterlaceMode, deinterlaceFieldOrder });
  const picture = newPicture(16, 8);
  clear(picture);
  bytes.fill(40, picture.y, picture.u);
  effect.apply(picture);
  for (const [row, value] of lines.entries())
    bytes.fill(value, picture.y + row * 16, picture.y + (row + 1) * 16);
  effect.apply(picture);
  expect(lines.map((_line, row) => bytes[picture.y + row * 16])).toEqual(expected);
  effect.set({ ...source, deinterlaceMode: DISABLE });
  expect(effect.isIdle).toBe(true);
});
