import { expect, test } from "vitest";

import { LineRate } from "#platform/media/outputs/lineRate.ts";

const FULL = 1_500_000;
const AUDIO = 128_000;
/** What waits longer is given up. */
const MOST_WAITS = 6000;

/**
 * A line of these speeds, one for each second: what the rate was at the end of each. `before`: seconds that wait at
 * first; `held`: the share of its time for which the sender waits for a processor; `delay`: seconds by which the
 * programme is sent later than it is made; `isReceiver`: a speed of 0 is his fault, not the line's.
 */
function follow(
  speeds: readonly number[],
  { before = 0, held = 0, delay = 0, isReceiver = false } = {},
): { rates: number[]; longest: number } {
  const rate = new LineRate(FULL, AUDIO, delay * 1000);
  const made: number[] = [];
  let bitrate = FULL;
  const queue = Array.from({ length: before * 10 }, (_, index) => ({
    time: index * 100 - before * 1000,
    bits: (FULL + AUDIO) / 10,
  }));
  let bytes = 0;
  let longest = 0;
  const rates: number[] = [];
  for (let time = 0; time < speeds.length * 1000; time += 100) {
    made.push(bitrate);
    queue.push({ time, bits: ((made.at(-1 - delay * 10) ?? FULL) + AUDIO) / 10 });
    while (time - queue[0]!.time > MOST_WAITS) queue.shift();
    const speed = speeds[Math.floor(time / 1000)]!;
    let room = speed / 10;
    for (let first; room > 0 && (first = queue[0]);) {
      const sent = Math.min(room, first.bits);
      first.bits -= sent;
      room -= sent;
      bytes += sent / 8;
      if (first.bits <= 0) queue.shift();
    }
    const waiting = queue[0] ? time - queue[0].time : 0;
    longest = Math.max(longest, waiting);
    const connection = { bytes: queue.length, isCut: speed === 0 && !isReceiver };
    const reading = { time, waiting, bytes, dropped: 0, held: held * time, queue: connection };
    if (time % 500 === 0) ({ bitrate = FULL } = rate.take(reading));
    if (time % 1000 === 0) rates.push(bitrate);
  }
  return { rates, longest };
}

const seconds = (count: number, speed: number) => Array.from({ length: count }, () => speed);

test("a free line gets everything", () => {
  expect(new Set(follow(seconds(30, 5e6)).rates)).toEqual(new Set([FULL]));
  expect(new Set(follow(seconds(30, 5e6), { before: 2 }).rates)).toEqual(new Set([FULL]));
});

test.each([
  { cut: 2, isReceiver: false },
  { cut: 4, isReceiver: false },
  { cut: 2, isReceiver: true },
  { cut: 4, isReceiver: true },
])("a line that was cut gets everything again at once: %o", ({ cut, isReceiver }) => {
  const speeds = [...seconds(10, 5e6), ...seconds(cut, 0), ...seconds(20, 3e6)];
  expect(new Set(follow(speeds, { isReceiver }).rates)).toEqual(new Set([FULL]));
});

test("a machine that is too busy to send is no weak line", () => {
  expect(new Set(follow(seconds(30, 1e6), { held: 0.8 }).rates)).toEqual(new Set([FULL]));
  expect(follow(seconds(30, 1e6), { held: 0.1 }).rates.at(-1)).toBeLessThan(FULL);
});

test.each([
  { speed: 1_000_000, most: 1500 },
  { speed: 500_000, most: 3000 },
  { speed: 300_000, most: 5000 },
])("a line of $speed is followed within seconds, and its end too", ({ speed, most }) => {
  const { rates, longest } = follow([
    ...seconds(10, 5e6),
    ...seconds(60, speed),
    ...seconds(60, 5e6),
  ]);
  expect(rates[9]).toBe(FULL);
  expect(longest).toBeLessThan(most);
  const mean = rates.slice(16, 70).reduce((sum, rate) => sum + rate, 0) / 54;
  expect(mean).toBeGreaterThan(0.6 * (speed - AUDIO));
  expect(mean).toBeLessThan(speed - AUDIO);
  expect(rates.slice(-20)).toEqual(seconds(20, FULL));
});

test("a delayed programme is not made worse and worse before the first change arrives", () => {
  const speed = 500_000;
  const speeds = [...seconds(10, 5e6), ...seconds(150, speed), ...seconds(400, 5e6)];
  const { rates } = follow(speeds, { delay: 20 });
  expect(Math.min(...rates)).toBeGreaterThan(0.4 * (speed - AUDIO));
  expect(Math.max(...rates.slice(20, 50))).toBeLessThan(speed);
  expect(rates.at(-1)).toBe(FULL);
});
