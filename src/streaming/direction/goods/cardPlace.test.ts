import { expect, test } from "vitest";

import { cardPlace } from "#streaming/direction/goods/cardPlace.ts";

test("a card stands where the service wants it, in every resolution", () => {
  const card = { width: 200, height: 100 };
  const wish = { scaleDefault: 0.5, centerX: 0.5, centerY: 0.25 };
  const full = { width: 1080, height: 1920 };
  expect(cardPlace(card, { width: 720, height: 1280 }, wish, { isFirst: true })).toEqual({
    scale: { x: 0.5, y: 0.5 },
    位置: { x: 310, y: 295 },
  });
  expect(cardPlace(card, full, wish, { isFirst: true })).toEqual({
    scale: { x: 0.75, y: 0.75 },
    位置: { x: 465, y: 442.5 },
  });
  expect(cardPlace(card, full, wish, { isFirst: false })).toEqual({ scale: { x: 0.75, y: 0.75 } });
  const wide = { width: 1920, height: 1080 };
  expect(cardPlace(card, wide, wish, { isFirst: true })).toEqual({
    scale: { x: 0.75, y: 0.75 },
    位置: { x: 885, y: 232.5 },
  });
  // drawn for the upright picture's upper part
  const tall = { width: 600, height: 900 };
  expect(
    cardPlace(tall, { width: 1280, height: 720 }, { centerY: 0.2 }, { isFirst: true }),
  ).toEqual({
    scale: { x: 0.8, y: 0.8 },
    位置: { x: 400, y: 0 },
  });
});

test.each([
  ["above what stands there", { x: 260, y: 330, width: 200, height: 100 }, 266],
  [
    "below the host's face where there is no room above",
    { x: 260, y: 30, width: 200, height: 300 },
    973,
  ],
  ["where the service wants it beside it", { x: 0, y: 270, width: 300, height: 100 }, 295],
  ["there too when nothing is free", { x: 0, y: 0, width: 720, height: 1280 }, 295],
])("a card stands %s", (_, other, y) => {
  const wish = { scaleDefault: 0.5, centerX: 0.5, centerY: 0.25 };
  const options = { isFirst: true, taken: [other] };
  const place = cardPlace({ width: 200, height: 100 }, { width: 720, height: 1280 }, wish, options);
  expect(place.位置).toEqual({ x: 310, y });
});
