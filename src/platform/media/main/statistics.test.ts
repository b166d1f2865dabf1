import { tmpdir } from "node:os";

import { expect, onTestFinished, test } from "vitest";

import type { Push } from "#platform/media/main/push.ts";
import { StatisticsReader } from "#platform/media/main/statistics.ts";
import type { EngineFigures } from "#platform/media/protocol.ts";

test("the rate is what the push sends, but for the seconds in which it has no line", async () => {
  const begun = performance.now();
  const elapsed = () => performance.now() - begun;
  /** Pictures a second that ffmpeg takes. */
  const taking = { rate: 0, since: 0, before: 0 };
  const taken = () => taking.before + ((elapsed() - taking.since) * taking.rate) / 1000;
  const take = (rate: number) => Object.assign(taking, { before: taken(), since: elapsed(), rate });
  const push = {
    hasBegun: false,
    isInterrupted: false,
    isWanted: true,
    isConnected: true,
    lineShare: 1,
    processId: undefined,
    get figures() {
      return { pictures: Math.round(taken()), dropped: 0, bytes: 0, waiting: 0, sentAt: 0 };
    },
  };
  const rates: number[] = [];
  const reader = new StatisticsReader(push as unknown as Push, tmpdir(), () => {
    reader.take({ time: elapsed(), composed: elapsed() / 40 } as EngineFigures);
    rates.push(reader.latest.fps);
  });
  onTestFinished(() => reader.close());
  /** Of the next so many seconds. */
  const next = async (count: number) => {
    const from = rates.length;
    await expect.poll(() => rates.length).toBeGreaterThanOrEqual(from + count);
    return rates.slice(from);
  };

  await next(2); // the engine has told its rate
  push.hasBegun = true;
  expect(Math.min(...(await next(1)))).toBeGreaterThan(20);
  take(10);
  expect((await next(3)).at(-1)).toBeLessThan(15);
  take(0);
  push.isInterrupted = true;
  expect(Math.min(...(await next(2)))).toBeGreaterThan(20);
  take(25);
  push.isInterrupted = false;
  expect(Math.min(...(await next(3)))).toBeGreaterThan(20);
});
