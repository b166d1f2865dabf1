import { expect, test } from "vitest";

import { HangWatch } from "#platform/media/outputs/hangWatch.ts";

const free = { bytes: 0, isCut: false };

test.each([
  ["nothing is sent though the line is free", 0, 0, free, true],
  ["the line takes nothing", 0, 0, { bytes: 40_000, isCut: true }, false],
  ["the line is slow", 0, 0, { bytes: 40_000, isCut: false }, false],
  ["other programs have the processors", 0, 0.6, free, false],
  ["he has much to do", 0.9, 0, free, false],
  ["nobody knows the line", 0, 0, undefined, false],
])("a sender hangs, or does not, when %s", (_, ran, held, queue, hangs) => {
  const watch = new HangWatch();
  const seen = Array.from({ length: 8 }, (_look, index) => {
    const time = index * 250;
    const processor = { ran: ran * time, held: held * time };
    return watch.take({ time, waiting: time, bytes: 0, dropped: 0, ...processor, queue });
  });
  expect(seen.includes(true)).toBe(hangs);
});
