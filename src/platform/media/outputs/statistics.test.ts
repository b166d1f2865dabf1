/*
 * The real reader runs against a made-up push and engine, and its rate is noted at each callback
 * while the push goes through three states: not begun, begun, cut.
 */
import { tmpdir } from "node:os";

import { expect, onTestFinished, test } from "vitest";

import type { Push } from "#platform/media/outputs/push.ts";
import { StatisticsReader } from "#platform/media/outputs/statistics.ts";
import type { EngineFigures } from "#platform/media/protocol.ts";

test("the rate is what viewers get: the whole one at the start, nothing while the line is cut", async () => {
  const begun = performance.now();
  const elapsed = () => performance.now() - begun;
  const push = {
    hasBegun: false,
    isInterrupted: false,
    isWanted: true,
    isConnected: true,
    lineShare: 1,
    processId: undefined,
    // ffmpeg is given pictures all the time, also while it looks for the receiver
    get figures() {
      // One picture for every 40 ms since the test began, so 25 a second.
      const pictures = push.hasBegun ? Math.round(elapsed() / 40) : 0;
      return { pictures, dropped: 0, bytes: 0, waiting: 0, sentAt: 0 };
    },
  };
  const rates: number[] = [];
  const reader = new StatisticsReader(push as unknown as Push, tmpdir(), () => {
    // called before the next second begins
    reader.take({ time: elapsed(), composed: elapsed() / 40 } as EngineFigures);
    rates.push(reader.latest.fps);
  });
  onTestFinished(() => reader.close());
  const seconds = (count: number) => expect.poll(() => rates.length).toBeGreaterThanOrEqual(count);

  await seconds(2); // the engine has told its rate
  push.hasBegun = true;
  await seconds(4);
  // The first report is left out, and 20 leaves room below the 25 for late timers.
  expect(Math.min(...rates.slice(1))).toBeGreaterThan(20);
  push.isInterrupted = true;
  // Of three more reports only the last two count, as the first may still hold pictures from
  // before the cut.
  await seconds(rates.length + 3);
  expect(rates.slice(-2)).toEqual([0, 0]);
});
