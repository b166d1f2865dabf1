import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { watchLife } from "#platform/system/signOfLife.ts";

// whatever else runs beside the test
vi.mock("#platform/system/processorTime.ts", () => ({ ownTime: () => ({ ran: 0, waited: 0 }) }));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each<[string, () => Promise<unknown>, number]>([
  ["one that answers is left alone", () => Promise.resolve(), 0],
  ["a refusal is an answer too", () => Promise.reject(new Error("gone")), 0],
  ["one that hangs is told after ten seconds, and again", () => new Promise(() => {}), 2],
])("%s", async (_, ask, silences) => {
  const onSilence = vi.fn<() => void>();
  const end = watchLife({ ask, onSilence });
  await vi.advanceTimersByTimeAsync(9000);
  expect(onSilence).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(17_000);
  expect(onSilence).toHaveBeenCalledTimes(silences);
  end();
});

test("who was stopped himself, or slept, judges nobody by it", async () => {
  const onSilence = vi.fn<() => void>();
  const end = watchLife({ ask: () => new Promise(() => {}), onSilence });
  await vi.advanceTimersByTimeAsync(3000);
  const { now } = performance;
  vi.spyOn(performance, "now").mockImplementation(() => now.call(performance) + 60_000);
  await vi.advanceTimersByTimeAsync(4000);
  expect(onSilence).not.toHaveBeenCalled();
  end();
});

test.each([
  ["rests", true, true, 1],
  ["works", true, false, 0],
  ["is still starting", false, true, 0],
])(
  "one that does not answer and %s is told after seconds, or later",
  async (_, starts, rests, silences) => {
    const onSilence = vi.fn<() => void>();
    let isThere = starts;
    const ask = () => (isThere ? Promise.resolve() : new Promise(() => {}));
    const end = watchLife({ ask, onSilence, isResting: () => rests });
    await vi.advanceTimersByTimeAsync(2000);
    isThere = false;
    await vi.advanceTimersByTimeAsync(4000);
    expect(onSilence).toHaveBeenCalledTimes(silences);
    end();
  },
);
