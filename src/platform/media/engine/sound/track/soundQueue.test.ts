import { expect, test } from "vitest";

import { SoundQueue } from "#platform/media/engine/sound/track/soundQueue.ts";

const RATE = 48_000;
const QUANTUM = 128;
/** What the mix takes at once, and how often, in seconds. */
const BATCH = 0.05;

interface Course {
  /** Samples a second as the microphone says, and as they really are. */
  rate?: number;
  speed?: number;
  /** Samples of a block. */
  block?: number;
  /** When nothing comes, and then all of it at once. */
  heldUp?: readonly [from: number, until: number];
  /** When the mix rests. */
  rests?: readonly [from: number, until: number];
}

const isIn = (time: number, [from, until]: readonly [number, number] = [0, 0]) =>
  time >= from && time < until;

/** Plays it for so many seconds; gives how late it is heard at the end, in seconds, and how many holes it has. */
function course(seconds: number, { rate = RATE, speed = 1, block = 480, ...pauses }: Course) {
  const queue = new SoundQueue(RATE);
  let written = 0;
  let taken = 0;
  let holes = 0;
  let late = Number.NaN;
  let wasSilent = true;
  for (let now = BATCH; now < seconds; now += BATCH) {
    const heard = isIn(now, pauses.heldUp) ? pauses.heldUp![0] : now;
    while ((written + block) / (rate * speed) <= heard) {
      // each sample says when it was made
      const samples = Float32Array.from(
        { length: block },
        (_, i) => (written + i) / (rate * speed),
      );
      queue.put([samples], rate);
      written += block;
    }
    if (isIn(now, pauses.rests)) {
      taken = now * RATE;
      continue;
    }
    for (; taken < now * RATE; taken += QUANTUM) {
      const out = new Float32Array(QUANTUM);
      queue.take([out], now);
      const isSilent = out[0] === 0;
      if (isSilent && !wasSilent) holes++;
      wasSilent = isSilent;
      if (!isSilent) late = taken / RATE + BATCH - out[0]!;
    }
  }
  return { late, holes };
}

/** The mix takes 50 ms at once, and the microphone brings up to 23. */
const SOON = 0.09;

test.each<[string, number, Course, holes: number]>([
  ["as it comes", 5, {}, 0],
  ["at another rate", 5, { rate: 44_100, block: 1024 }, 0],
  ["whose beginning has waited", 5, { heldUp: [0, 0.8] }, 0],
  ["that comes all at once soon after its beginning", 8, { heldUp: [0.7, 1.9] }, 1],
  ["that was held up once", 60, { heldUp: [10, 10.35] }, 1],
  ["by a clock that is faster", 300, { speed: 1.0005 }, 0],
  ["by a clock that is slower", 300, { speed: 0.9995 }, 0],
  ["for a mix that has rested", 20, { rests: [5, 10] }, 1],
])("a sound %s is heard in time", (_, seconds, how, holes) => {
  const found = course(seconds, how);
  expect(found.late).toBeLessThan(SOON);
  expect(found.holes).toBe(holes);
});
