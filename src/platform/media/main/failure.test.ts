/*
 * Feeds failureOf the logs of pushes that failed and checks the code it gives, then hands the
 * failure to describeFailure to see that the address stays out of what callers are told.
 */
import { expect, test } from "vitest";

import { RtcErrorCode } from "#common/stream.ts";
import { describeFailure, failureOf } from "#platform/media/main/failure.ts";

const ADDRESS = "rtmp://host/live/key";
const { ERROR_QVRT_NO_NETWORK, ERROR_QVRT_SERVER_NOT_AVAILABLE, ERROR_QVRT_FAIL } = RtcErrorCode;

/** ffmpeg's own words for what becomes of a push. */
test.each([
  [
    "the cable is out",
    `Error writing trailer of ${ADDRESS}: Connection timed out`,
    ERROR_QVRT_NO_NETWORK,
  ],
  ["no address", `${ADDRESS}: Network is unreachable`, ERROR_QVRT_NO_NETWORK],
  [
    "another address",
    "av_interleaved_write_frame(): Cannot assign requested address",
    ERROR_QVRT_NO_NETWORK,
  ],
  [
    "nobody listens",
    `[rtmp @ 0x1] Cannot open connection tcp://host\n${ADDRESS}: Connection refused`,
    ERROR_QVRT_SERVER_NOT_AVAILABLE,
  ],
  [
    "the receiver takes the old connection for alive",
    `[rtmp @ 0x1] Server error: Already publishing\n${ADDRESS}: Operation not permitted`,
    ERROR_QVRT_SERVER_NOT_AVAILABLE,
  ],
  [
    "the receiver has reset it",
    "av_interleaved_write_frame(): Connection reset by peer\nConversion failed!",
    ERROR_QVRT_SERVER_NOT_AVAILABLE,
  ],
  ["ffmpeg itself", "Output #0, flv\nffmpeg hangs", ERROR_QVRT_FAIL],
])("%s", (_, log, code) => {
  const failure = failureOf(log, [ADDRESS]);
  // "Operation not permitted" fits no pattern, so the line that begins with [rtmp decides there;
  // "ffmpeg hangs" fits none either and falls to ERROR_QVRT_FAIL.
  expect(failure).toMatchObject({ code, final: false });
  // The address ends in "key", so a text that quotes it passes only because failureOf has replaced
  // it.
  expect(describeFailure(failure)).not.toContain("key");
});
