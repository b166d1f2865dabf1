import { expect, test, vi } from "vitest";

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

test("a clock that is set neither ends a recording nor changes its length", async () => {
  const store = new RecorderStore();
  store.start();
  store.takeStatus(StreamingState.RECORDING_STARTED);
  const real = Date.now;
  const clock = vi.spyOn(Date, "now").mockImplementation(() => real() + 3_600_000);
  await expect.poll(() => store.elapsed).toBeGreaterThan(1000);
  expect(store.elapsed).toBeLessThan(60_000);
  expect(store.loading).toBe(false);
  clock.mockRestore();
  store.takeStatus(StreamingState.RECORDING_STOPPED);
});
