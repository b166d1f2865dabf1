import { expect, test } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { RecorderStore } from "#pages/recorder/recorderStore.ts";

test("a recording that is about to end is as long as it was, and the next one begins anew", () => {
  const store = new RecorderStore();
  store.start();
  store.takeStatus(StreamingState.RECORDING_STARTED);
  const start = store.startingTime;
  store.stop();
  expect(store.startingTime).toBe(start);
  store.takeStatus(StreamingState.RECORDING_STOPPED);
  expect(store.startingTime).toBe(0);
});
