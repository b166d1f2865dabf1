import { expect, test } from "vitest";

import { SpeakerLayout } from "#common/linkmic/speakerLayout.ts";
import { isLive, labelOfState, StreamingState, uiStateOf } from "#common/stream/streamState.ts";
import { isValueOf, nameOf } from "#common/text/enumTable.ts";

test.each([
  [0, "STREAMING_STARTING", false, "开始中..."],
  [1, "STREAMING_STARTED", true, "推流中"],
  [101, "CONNECTION_CONNECT", true, undefined],
  [104, "STREAMING_REQUEST_URL", false, "请求推流链接"],
  [-362, "ERROR_STATE_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE", false, undefined],
  [502, undefined, false, undefined],
  [undefined, undefined, false, undefined],
])("stream code %s is %s", (code, name, live, label) => {
  expect(nameOf(StreamingState, code)).toBe(name);
  expect(uiStateOf(code) === undefined).toBe(name === undefined);
  expect(isLive(code)).toBe(live);
  expect(labelOfState(code)).toBe(label);
});

test("a number in a gap of a table is none of its values", () => {
  expect(isValueOf(SpeakerLayout, 7)).toBe(false);
  expect(isValueOf(SpeakerLayout, 8)).toBe(true);
});
