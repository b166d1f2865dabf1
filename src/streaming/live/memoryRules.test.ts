import { expect, test } from "vitest";

import { countMemory, NO_READINGS } from "#streaming/live/memoryRules.ts";

const limits = { warning: 500, exit: 200, swapExit: 200, mayExit: true };
const ENOUGH = 4000;

/** In which readings, the first one is 1, the host is warned and the program leaves. */
function after(readings: readonly number[], mayExit = true) {
  const warned: number[] = [];
  const left: number[] = [];
  let counts = NO_READINGS;
  for (const [index, free] of readings.entries()) {
    const outcome = countMemory(counts, { free, swapFree: ENOUGH }, { ...limits, mayExit });
    counts = outcome.counts;
    if (outcome.warns) warned.push(index + 1);
    if (outcome.exits) left.push(index + 1);
  }
  return { warned, left };
}
const times = (count: number, free: number) => Array<number>(count).fill(free);

test.each([
  ["ten low readings and a good one", [...times(10, 400), ENOUGH, ...times(10, 400)], [], []],
  ["eleven low readings in a row", times(11, 400), [11], []],
  ["then nothing for the next 290", times(312, 400), [11, 312], []],
  ["six critical readings, once only", times(14, 100), [11], [6]],
  ["five critical readings and a good one", [...times(5, 100), ENOUGH, ...times(5, 100)], [], []],
])("%s", (_name, readings, warned, left) => {
  expect(after(readings)).toEqual({ warned, left });
});

test("a program that may not leave stays, whatever the readings", () => {
  expect(after(times(20, 10), false).left).toEqual([]);
});
