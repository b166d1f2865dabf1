import { expect, test } from "vitest";

import { LineRate } from "#platform/media/main/lineRate.ts";
import { type LineOptions, SimulatedLine } from "#platform/media/main/simulatedLine.ts";

const FULL = 1_500_000;
const AUDIO = 128_000;
/** In milliseconds. */
const STEP = 10;
const PICTURE = 40;
/** Pictures from one key frame to the next, which has so many times the bytes of the others. */
const KEY_EVERY = 50;
const KEY_SIZE = 6;
/** Bytes that ffmpeg is given ahead, and of the raw sound in them for each picture. */
const UNREAD = 30_000;
const SOUND = 192 * PICTURE;

interface Circumstances extends LineOptions {
  /** The sender gets no processor now and then, for so many seconds at most. */
  readonly busy?: number;
  /** Seconds after which a change of the rate reaches the line. */
  readonly delay?: number;
}

interface Picture {
  readonly time: number;
  readonly size: number;
}

/** Chance that comes out the same each time. */
function dice(): () => number {
  let seed = 7;
  return () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647;
}

/** Pictures as an encoder makes them that is told its rate. */
function encoder(
  delay: number,
): (time: number, bitrate: number, key: boolean) => Picture & { key: boolean } {
  const chance = dice();
  const rates: number[] = [];
  let toKey = 0;
  return (time, bitrate, wanted) => {
    rates.push(bitrate);
    const key = wanted || toKey === 0;
    toKey = key ? KEY_EVERY - 1 : toKey - 1;
    const rate = rates.at(-1 - (delay * 1000) / PICTURE) ?? FULL;
    const usual = ((rate / 8000) * KEY_EVERY * PICTURE) / (KEY_EVERY - 1 + KEY_SIZE);
    const size = (key ? KEY_SIZE : 1) * usual * (0.7 + 0.6 * chance());
    return { time, key, size: size + (AUDIO / 8000) * PICTURE };
  };
}

/**
 * A push over a line of these speeds, for so many seconds each. Gives for each second the rate at its end, and by how
 * many milliseconds its latest picture was late.
 */
function follow(
  speeds: readonly (readonly [seconds: number, speed: number])[],
  { busy = 0, delay = 0, ...options }: Circumstances = {},
): { rates: number[]; late: number[] } {
  const rule = new LineRate(FULL, AUDIO, delay * 1000);
  const line = new SimulatedLine(options);
  const encode = encoder(delay);
  const chance = dice();
  const perSecond = speeds.flatMap(([seconds, speed]) => Array<number>(seconds).fill(speed));
  const rates: number[] = [];
  const late = perSecond.map(() => 0);
  let wish: ReturnType<LineRate["take"]> = { key: false };
  let dropped = 0;
  let isSkipping = false;
  let waiting: Picture[] = [];
  const given: Picture[] = [];
  const sent: Picture[] = [];
  let unsaid = 0;
  let seen = line.stateAt(0);
  let passed = 0;
  let heldUntil = 0;

  for (let time = 0; time < perSecond.length * 1000; time += STEP) {
    const second = Math.floor(time / 1000);
    if (time % PICTURE === 0) {
      const picture = encode(time, wish.bitrate ?? FULL, wish.key);
      wish = { ...wish, key: false };
      if (picture.key) isSkipping = false;
      if (isSkipping) dropped++;
      else waiting.push(picture);
      const usual = wish.bitrate === undefined ? 3000 : 600;
      const patience = delay === 0 ? usual : 10_000;
      if (time - (waiting[0]?.time ?? time) > patience) {
        dropped += waiting.length;
        waiting = [];
        isSkipping = true;
      }
    }
    const isRead = () => given.reduce((sum, { size }) => sum + size + SOUND, 0) < UNREAD;
    while (waiting[0] && isRead()) given.push(waiting.shift()!);
    if (time >= heldUntil) {
      if (busy > 0 && chance() < 0.01) heldUntil = time + 2000 * busy * chance();
      while (given[0] && line.takesMore) {
        line.give(given[0].size);
        sent.push(given.shift()!);
      }
    }
    passed += line.pass(time, STEP, perSecond[second]!);
    for (let first; (first = sent[0]) && passed >= first.size - 1e-6; sent.shift()) {
      passed -= first.size;
      late[second] = Math.max(late[second]!, time - first.time);
    }
    if (time % 500 === 0) unsaid = given.length * PICTURE;
    if (time % 250 === 0) {
      const before = unsaid + (waiting[0] ? time - waiting[0].time : 0);
      if (!rule.isFree || waiting.length > 1) seen = line.stateAt(time);
      wish = rule.take({ line: seen, before, dropped });
    }
    if (time % 1000 === 990) rates.push(wish.bitrate ?? FULL);
  }
  return { rates, late };
}

const most = (values: readonly number[]) => Math.max(...values);
const least = (values: readonly number[]) => Math.min(...values);

test.each<[string, (readonly [number, number])[], Circumstances]>([
  ["free", [[60, 20e6]], {}],
  ["free and far away", [[60, 20e6]], { trip: 200 }],
  ["free, from a machine that is too busy to send", [[60, 20e6]], { busy: 0.7 }],
  ["cut for a while", [12, 2, 20, 7, 20].map((seconds, part) => [seconds, part % 2 ? 0 : 5e6]), {}],
])("a line that is %s gets everything", (_, speeds, circumstances) => {
  expect(least(follow(speeds, circumstances).rates)).toBe(FULL);
});

test.each<[speed: number, latest: number, line: LineOptions]>([
  [1_000_000, 600, {}],
  [1_000_000, 600, { router: 256_000 }],
  [1_000_000, 700, { trip: 200 }],
  [300_000, 1200, {}],
])(
  "a weak line of %d is filled and no more, and its end is followed: at most %d ms late, %o",
  (speed, latest, line) => {
    const speeds = [
      [10, 20e6],
      [50, speed],
      [40, 5e6],
    ] as const;
    const { rates, late } = follow(speeds, line);
    const steady = rates.slice(20, 60);
    expect(least(steady)).toBeGreaterThan(0.8 * (speed - AUDIO));
    expect(most(steady)).toBeLessThan(1.15 * (speed - AUDIO));
    expect(most(late.slice(16, 60))).toBeLessThan(latest);
    expect(least(rates.slice(66))).toBe(FULL);
  },
);

test("another upload beside it takes its share and no more", () => {
  const { rates } = follow([[80, 2.5e6]], { others: [15, 60], router: 100_000 });
  expect(least(rates)).toBeGreaterThan(400_000);
  expect(least(rates.slice(66))).toBe(FULL);
});

test("a delayed programme is not made worse and worse before the first change arrives, and comes back in few steps", () => {
  const speeds = [
    [10, 20e6],
    [150, 0.5e6],
    [120, 5e6],
  ] as const;
  const { rates } = follow(speeds, { delay: 20 });
  expect(least(rates)).toBeGreaterThan(300_000);
  expect(most(rates.slice(20, 150))).toBeLessThan(450_000);
  expect(rates.at(-1)).toBe(FULL);
});
