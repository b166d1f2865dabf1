import { expect, test } from "vitest";

import { RtcErrorCode } from "#common/stream.ts";
import { type PushHappening, pushStep, stopped } from "#platform/media/main/pushStates.ts";

const lost = (final = false): PushHappening => ({
  what: "lost",
  failure: { code: RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE, text: "refused", final },
});
type Name =
  | "start"
  | "connected"
  | "still"
  | "flowing"
  | "stop"
  | "ended"
  | "lost"
  | "refused for good";

/** Each row: what happens at which second, then the states that callers were told. */
test.each<[string, (readonly [number, Name])[], number[]]>([
  [
    "a start and a stop",
    [
      [0, "start"],
      [1, "connected"],
      [9, "stop"],
      [9, "ended"],
    ],
    [0, 104, 1, 3, 4],
  ],
  [
    "a stop while still starting",
    [
      [0, "start"],
      [1, "stop"],
      [2, "connected"],
      [2, "ended"],
    ],
    [0, 104, 3, 4],
  ],
  [
    "a second start while live",
    [
      [0, "start"],
      [1, "connected"],
      [2, "start"],
    ],
    [0, 104, 1, 1],
  ],
  [
    "a short interruption is mended silently",
    [
      [0, "start"],
      [1, "connected"],
      [5, "lost"],
      [5.5, "connected"],
      [6.5, "flowing"],
    ],
    [0, 104, 1],
  ],
  [
    "a standstill is told whatever its cause, and its end once pictures leave again",
    [
      [0, "start"],
      [1, "connected"],
      [5, "still"],
      [6, "still"],
      [6, "lost"],
      [7, "connected"],
      [7, "still"],
      [8, "flowing"],
      [9, "flowing"],
    ],
    [0, 104, 1, 103, 101, 1],
  ],
  [
    "a long one is told once, and its end too",
    [
      [0, "start"],
      [1, "connected"],
      [5, "lost"],
      [6, "lost"],
      [7, "still"],
      [8, "lost"],
      [25, "connected"],
      [26, "flowing"],
    ],
    [0, 104, 1, 103, 101, 1],
  ],
  [
    "a page that comes back meanwhile hears of a long one",
    [
      [0, "start"],
      [1, "connected"],
      [5, "lost"],
      [6, "start"],
      [7, "still"],
      [8, "start"],
      [25, "connected"],
      [26, "flowing"],
    ],
    [0, 104, 1, 1, 103, 103, 101, 1],
  ],
  [
    "a receiver that comes late, or holds the last connection for alive, is waited for",
    [
      [0, "start"],
      [1, "lost"],
      [20, "lost"],
      [21, "connected"],
    ],
    [0, 104, 1],
  ],
  [
    "one that never comes is a failure",
    [
      [0, "start"],
      [1, "lost"],
      [26, "lost"],
    ],
    [0, 104, 2],
  ],
  [
    "a refusal is one at once",
    [
      [0, "start"],
      [1, "refused for good"],
    ],
    [0, 104, 2],
  ],
])("%s", (_, happenings, told) => {
  let state = stopped;
  const states = happenings.flatMap(([second, name]) => {
    const happening =
      name === "lost" || name === "refused for good" ? lost(name !== "lost") : { what: name };
    const step = pushStep(state, happening, second * 1000);
    state = step.state;
    return step.tell.map((report) => report.state);
  });
  expect(states).toEqual(told);
});

test("what is over has the cause that it had, also for a page that has come meanwhile", () => {
  const live = { phase: "live", since: 0, told: false } as const;
  const still = pushStep(live, { what: "still", isLineFree: true }, 1000);
  const flowing = pushStep(still.state, { what: "flowing" }, 2000);
  const cause = still.tell[0]?.failure;
  expect(cause?.code).toBe(RtcErrorCode.ERROR_QVRT_FAIL);
  expect(flowing.tell[0]?.failure).toBe(cause);
});

test.each<[string, RtcErrorCode, longest: readonly [second: number, pause: number][]]>([
  [
    "a receiver that refuses is asked more and more seldom",
    RtcErrorCode.ERROR_QVRT_SERVER_NOT_AVAILABLE,
    [
      [5, 500],
      [20, 1750],
      [30, 3000],
      [600, 3000],
    ],
  ],
  [
    "a line that is cut is tried as often as ever",
    RtcErrorCode.ERROR_QVRT_NO_NETWORK,
    [
      [5, 500],
      [600, 500],
    ],
  ],
])("%s, until pictures flow again", (_, code, longest) => {
  const failure = { code, text: "", final: false };
  let { state } = pushStep(pushStep(stopped, { what: "start" }, 0).state, { what: "connected" }, 0);
  const pauses = [0, ...longest.map(([second]) => second)].map((second) => {
    const step = pushStep(state, { what: "lost", failure }, second * 1000, 1);
    ({ state } = step);
    return step.connectIn;
  });
  expect(pauses).toEqual([0, ...longest.map(([, pause]) => pause)]);
  const least = pushStep(state, { what: "lost", failure }, 600_000, 0).connectIn;
  expect(least).toBe(Math.max(500, longest.at(-1)![1] / 2));

  // taken and thrown out again it has still seen nothing
  const taken = pushStep(state, { what: "connected" }, 700_000).state;
  const thrownOut = pushStep(taken, { what: "lost", failure }, 700_100, 1).connectIn;
  expect(thrownOut).toBe(longest.at(-1)![1] > 500 ? 3000 : 0);
  const flowing = pushStep(taken, { what: "flowing" }, 701_000).state;
  expect(pushStep(flowing, { what: "lost", failure }, 900_000, 1).connectIn).toBe(0);
});
