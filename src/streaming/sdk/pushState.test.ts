/*
 * Checks how a reported state, its error code, the present status and a delay together decide the
 * verdict.
 */
import { expect, test } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { judgeState } from "#streaming/sdk/pushState.ts";

const { STREAMING_STARTING, STREAMING_STARTED } = StreamingState;

// The two rows with 104 differ just in the delay, which turns "ignored" into "status". The code
// -59 fails the start while the stream is starting; once it has started, the same code, here as
// text, is an ordinary status.
test.each([
  [1, undefined, STREAMING_STARTING, false, "status"],
  [19, undefined, STREAMING_STARTING, false, "status"],
  [101, undefined, STREAMING_STARTED, false, "status"],
  [102, undefined, STREAMING_STARTED, false, "ignored"],
  [205, undefined, STREAMING_STARTED, false, "ignored"],
  [21, undefined, STREAMING_STARTED, false, "recorder"],
  [602, undefined, STREAMING_STARTED, false, "pure"],
  [502, undefined, STREAMING_STARTED, false, "unexpected"],
  [104, undefined, STREAMING_STARTING, false, "ignored"],
  [104, undefined, STREAMING_STARTING, true, "status"],
  [200, -59, STREAMING_STARTING, false, "failedStart"],
  [200, "-59", STREAMING_STARTED, false, "status"],
  [200, -8, STREAMING_STARTING, false, "degraded"],
  [200, -50, STREAMING_STARTING, false, "status"],
])("state %s with error %s while at %s, delayed %s: %s", (state, error, status, isDelayed, is) => {
  expect(judgeState(state, error, { status, isDelayed }).is).toBe(is);
});
