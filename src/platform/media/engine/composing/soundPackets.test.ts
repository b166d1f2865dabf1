import { expect, test } from "vitest";

import { SoundClock } from "#platform/media/engine/composing/soundPackets.ts";

/** Blocks of 10 ms that arrive up to 30 ms late, the first of them latest. */
function play(clock: SoundClock, blocks: number, begin: number, rate = 48_000) {
  return Array.from({ length: blocks }, (_, index) => {
    const late = index === 0 ? 30 : (index * 7) % 20;
    return clock.timeOf(begin + (index + 1) * 10 + late, rate / 100, rate);
  });
}

test("sound gets the times of the blocks that were not held up, without gaps", () => {
  const clock = new SoundClock();
  play(clock, 300, 1000);
  const times = play(clock, 100, 4000);
  expect(times[0]).toBeCloseTo(4000, 5);
  for (const [index, time] of times.entries()) expect(time).toBeCloseTo(4000 + index * 10, 5);
});

test("after a standstill the times follow the clock again", () => {
  const clock = new SoundClock();
  play(clock, 400, 1000);
  play(clock, 200, 9000);
  expect(play(clock, 1, 11_000)[0]).toBeCloseTo(11_000, 5);
});

test("what had waited when its reader began has no time, and takes the right one from nobody", () => {
  const clock = new SoundClock();
  for (let block = 0; block < 30; block++) expect(clock.timeOf(1300, 480, 48_000)).toBeUndefined();
  const times = play(clock, 30, 1300);
  expect(times.slice(0, 10).every((time) => time === undefined)).toBe(true);
  expect(times[25]).toBeCloseTo(1550, 5);
});
