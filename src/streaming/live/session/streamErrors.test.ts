/*
 * Runs keepsPushing over a table of state, previous state and error details, and checks whether
 * the push survives each case.
 */
import { expect, test } from "vitest";

import { RtcErrorCode } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { keepsPushing } from "#streaming/live/session/streamErrors.ts";

const { STREAMING_STARTED, STREAMING_STARTING, SERVICE_ERROR, ERROR_EVENT_LINK_LIVE } =
  StreamingState;

// Code -57 stands here twice with the same state: it is survived after STREAMING_STARTED and ends
// the push after STREAMING_STARTING, so for such codes the previous state decides.
test.each([
  ["no details", SERVICE_ERROR, STREAMING_STARTED, undefined, false],
  ["link-mic fails", ERROR_EVENT_LINK_LIVE, STREAMING_STARTED, {}, true],
  ["a speaker fails", SERVICE_ERROR, STREAMING_STARTING, { errorcode: -362 }, true],
  ["the channel stumbles on air", SERVICE_ERROR, STREAMING_STARTED, { errorcode: -57 }, true],
  ["the channel fails at the start", SERVICE_ERROR, STREAMING_STARTING, { errorcode: -57 }, false],
  [
    "no pictures leave",
    SERVICE_ERROR,
    STREAMING_STARTED,
    { errorcode: RtcErrorCode.ERROR_NO_VIDEO_SEND },
    false,
  ],
] as const)("the push goes on when %s: %#", (_, state, previous, details, goesOn) => {
  expect(keepsPushing(state, previous, details)).toBe(goesOn);
});
