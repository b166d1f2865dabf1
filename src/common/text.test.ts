import { expect, test } from "vitest";

import { VideoEncoderType } from "#common/stream.ts";
import { isLive, labelOfState, StreamingState, uiStateOf } from "#common/streamState.ts";
import { isValueOf, nameOf, withoutQueries } from "#common/text.ts";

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
  expect(isValueOf(VideoEncoderType, 3)).toBe(false);
  expect(isValueOf(VideoEncoderType, 11)).toBe(true);
});

test.each([
  ['{"url":"http://a.b/c?login=1&x=2","id":3}', '{"url":"http://a.b/c?…","id":3}'],
  ["http://a.b/c wss://d?key=1 e?f", "http://a.b/c wss://d?… e?f"],
])("%s", (text, shown) => {
  expect(withoutQueries(text)).toBe(shown);
});
