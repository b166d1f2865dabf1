import { expect, test, vi } from "vitest";

import { FailureText, messageOf } from "#gateway/client/vgate/record.ts";
import { Patience } from "#streaming/live/session/patience.ts";

/** Milliseconds for each answer; how much of a minute is left after them. */
test.each<[string, number[], number, string?]>([
  ["a slow service gets its host there", [8000, 8000, 8000], 20_000],
  ["a silent one does not hold him for ever", [8000, -8000, -12_000], 0],
  ["nor where his question makes something of the silence", [20_000], 0],
  ["one that refuses is not silent", [-8000, -8000, -8000], 20_000, "FAIL::已有直播"],
])("%s", async (_, answers, left, failure = FailureText.ABORT) => {
  vi.useFakeTimers();
  const patience = new Patience(20_000);
  for (const time of answers) {
    const asked = patience.for(async () => {
      await vi.advanceTimersByTimeAsync(Math.abs(time));
      if (time < 0) throw messageOf(failure) as unknown;
    });
    await asked.catch(() => {});
  }
  expect(patience.left).toBe(left);
  vi.useRealTimers();
});
