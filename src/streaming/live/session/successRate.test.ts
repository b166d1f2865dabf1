/*
 * Checks what judgePush tells and which failure time it keeps, for outcomes that follow an earlier
 * failure by a given number of seconds.
 */
import { expect, test } from "vitest";

import { judgePush } from "#streaming/live/session/successRate.ts";

const config = {
  minIntervalForNormal: 3,
  maxIntervalForNormal: 60,
  minIntervalForVIP: 100,
  maxIntervalForVIP: 200,
  liveIdListForVIP: [7],
};
const told = { is_vip_live: 0, duration: 0, retry_count: 1 };

// The last column is the kept failure time in seconds. A failure 2 s after the one at 98 is below
// the minimum of 3, so 98 is kept; after 90 s the time moves to 100.
test.each([
  ["a success after 30 s", true, "1", 30, { ...told, is_success: 0, duration: 30 }, undefined],
  ["a success after 2 s", true, "1", 2, { ...told, is_success: 1 }, undefined],
  ["a first success", true, "1", undefined, { ...told, is_success: 1 }, undefined],
  ["a failure after 90 s", false, "1", 90, undefined, 100],
  ["a failure after 2 s", false, "1", 2, undefined, 98],
  ["a first failure", false, "1", undefined, undefined, 100],
  [
    "a failure of a guaranteed live after 100 s",
    false,
    "7",
    100,
    { is_success: 0, is_vip_live: 1, duration: 100, retry_count: 2 },
    100,
  ],
] as const)("%s", (_, isSuccess, liveId, after, expected, failedAt) => {
  // Now is 100 s, so an outcome after 30 s puts the earlier failure at 70,000 ms.
  const before = { failedAt: after === undefined ? undefined : (100 - after) * 1000, retries: 1 };
  const verdict = judgePush({ isSuccess, liveId, now: 100_000 }, before, config);
  expect(verdict.told).toEqual(expected);
  expect(verdict.kept.failedAt).toBe(failedAt && failedAt * 1000);
});
