import { expect, test } from "vitest";

import {
  checkedOnce,
  type DegradeAnswer,
  NO_CHECKS,
} from "#streaming/live/session/degradeRules.ts";

const MINUTE = 60_000;
const limits: DegradeAnswer = {
  streamStatusDegrade: { consecutiveErrorNum: 3 },
  interruptionDegrade: { timeWindowMinutes: 5, cumulativeErrorNum: 2 },
};
const inconsistent = (currentError: boolean): DegradeAnswer => ({
  ...limits,
  streamStatusDegrade: { ...limits.streamStatusDegrade, currentError },
});

/** What each look, one a minute, finds. */
function found(answers: readonly boolean[], stoppedAt: readonly number[] = []) {
  let checks = { ...NO_CHECKS, times: [0] };
  let stopped: readonly unknown[] = [];
  return answers.map((isError, index) => {
    const now = (index + 1) * MINUTE;
    const fresh = stoppedAt.filter((at) => at > now - MINUTE && at <= now);
    const outcome = checkedOnce(checks, inconsistent(isError), {
      now,
      traceId: "t",
      stopped: [...stopped, ...fresh.map((timestamp) => ({ timestamp }))],
    });
    checks = { ...outcome.checks, times: [...outcome.checks.times] };
    stopped = outcome.stopped;
    return outcome.error;
  });
}

const none = undefined;
test.each([
  [
    "two inconsistent answers and a good one",
    [true, true, false, true],
    [],
    [none, none, none, none],
  ],
  ["three in a row", [true, true, true], [], [none, none, "streamStatusDegrade"]],
  [
    "two interruptions within five minutes",
    [false, false, false],
    [0.5, 2.5],
    [none, none, "interruptionDegrade"],
  ],
  [
    "two interruptions far apart",
    [false, false, false, false, false, false, false, false],
    [0.5, 7.5],
    Array<undefined>(8).fill(none),
  ],
])("%s", (_name, answers, minutes, expected) => {
  expect(
    found(
      answers,
      minutes.map((minute) => minute * MINUTE),
    ),
  ).toEqual(expected);
});
