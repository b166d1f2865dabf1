/*
 * Lets a fresh HangWatch look eight times at a sender whose waiting programme grows, where each
 * case but the first spoils one condition of a hang.
 */
import { expect, test } from "vitest";

import { HangWatch } from "#platform/media/main/hangWatch.ts";

const free = { bytes: 0, isCut: false };

const rests = { ran: 0, held: 0, isResting: true, every: 250 };

test.each([
  ["nothing is sent though the line is free", {}, free, true],
  ["the line takes nothing", {}, { bytes: 40_000, isCut: true }, false],
  ["the line is slow", {}, { bytes: 40_000, isCut: false }, false],
  ["other programs have the processors", { held: 0.6 }, free, false],
  ["he has waited for a processor all the time", { isResting: false }, free, false],
  ["who feeds him has no processor either", { every: 3000 }, free, false],
  ["he has much to do", { ran: 0.9 }, free, false],
  ["nobody knows the line", {}, undefined, false],
])("a sender hangs, or does not, when %s", (_, sender, queue, hangs) => {
  const { ran, held, isResting, every } = { ...rests, ...sender };
  const watch = new HangWatch();
  // With a look every 250 ms, the watch counts from 250, the first look with something waiting. At
  // 750 only 500 ms have passed, which is not yet more than SURE; at 1000 it answers true.
  const seen = Array.from({ length: 8 }, (_look, index) => {
    const time = index * every;
    const processor = { ran: ran * time, held: held * time, isResting };
    return watch.take({ time, waiting: time, ...processor, queue });
  });
  expect(seen.includes(true)).toBe(hangs);
});
