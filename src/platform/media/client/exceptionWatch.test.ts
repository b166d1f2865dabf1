/*
 * Feeds `ExceptionWatch` made-up seconds and checks what it tells at once and what it remembers.
 * No clock is involved: each call of `take` counts as one second, so a run of calls stands for
 * lasting trouble. Every test makes its own watch and turns it on, as a watch that is off takes
 * nothing in.
 */
import { expect, test } from "vitest";

import { ExceptionTipType } from "#common/exceptions.ts";
import { NetworkState } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { ExceptionWatch, type WatchedFigures } from "#platform/media/client/exceptionWatch.ts";

/**
 * No trouble holds here: 25 pictures are above 0.8 × 25 = 20, and processor, memory and line are
 * within their limits. A test overrides only the figures it is about.
 */
const well: WatchedFigures = {
  composedFps: 25,
  wantedFps: 25,
  cpuSystemUsage: 50,
  cpuCurrentProcessUsage: 20,
  memoryAvailable: 4e9,
  memoryLimit: 5e8,
  network: NetworkState.OVLIVE_NETWORK_GOOD,
  push: StreamingState.STREAMING_STARTED,
  isStill: false,
};
/**
 * 12 is below the 20 at which LOW_FPS starts to hold.
 */
const slow = { ...well, composedFps: 12 };

test("only trouble that lasts is remembered, until the next live", () => {
  const watch = new ExceptionWatch();
  const told: unknown[] = [];
  const run = (seconds: number, figures: WatchedFigures) => {
    for (let second = 0; second < seconds; second++)
      told.push(...watch.take(figures).map(({ data }) => data?.tips_type));
  };
  run(20, slow); // before the live
  watch.set(true);
  run(9, slow);
  run(1, well);
  run(9, slow);
  // 18 slow seconds in all, but the good one between them sets the count back to 0, so it never
  // reaches 10.
  expect(watch.exceptionList).toEqual({});
  expect(told).toEqual([]);
  run(3, slow);
  expect(told).toEqual([ExceptionTipType.LOW_FPS]); // when it begins
  watch.set(true); // a live that runs already goes on
  run(1, well);
  watch.set(false);
  run(20, slow);
  // The tenth second enters 10 at once, the next two add 1 each; the 20 after the end are not
  // counted.
  expect(watch.exceptionList).toEqual({ [ExceptionTipType.LOW_FPS]: { seconds: 12 } });
  watch.set(true);
  expect(watch.exceptionList).toEqual({});
});

test("a live that takes its time to begin has no bad line", () => {
  const watch = new ExceptionWatch();
  watch.set(true);
  const without = { ...well, network: NetworkState.OVLIVE_NETWORK_NONE };
  const told = (push: StreamingState) =>
    Array.from({ length: 5 }, () => watch.take({ ...without, push })).flat();
  expect(told(StreamingState.STREAMING_STARTING)).toEqual([]);
  expect(told(StreamingState.STREAMING_REQUEST_URL)).toEqual([]);
  // Told in the third of these five seconds; the ten before left the count at 0.
  expect(told(StreamingState.STREAMING_STARTED)).toHaveLength(1);
});

test("a line that is cut for longer is told once, as what it is; one that is weak has another word", () => {
  const watch = new ExceptionWatch();
  watch.set(true);
  const told = (seconds: number, figures: Partial<WatchedFigures>) =>
    Array.from({ length: seconds }, () => watch.take({ ...well, ...figures }))
      .flat()
      .map(({ data }) => data?.tips_type);
  const cut = { network: NetworkState.OVLIVE_NETWORK_NONE };
  // Standstill ends the network's count at 2 and starts the stream's, which the good second ends
  // at 2; both need 3.
  expect([...told(2, cut), ...told(2, { ...cut, isStill: true }), ...told(1, {})]).toEqual([]);
  expect([...told(2, cut), ...told(9, { ...cut, isStill: true })]).toEqual([
    ExceptionTipType.STREAM_ERROR,
  ]);
  const weak = { network: NetworkState.OVLIVE_NETWORK_BAD };
  expect(told(9, weak)).toEqual([ExceptionTipType.NETWORK_ERROR]);
});

/**
 * The names are part of what tells two findings apart, so "one" and "two" count as different
 * troubles of the same type.
 */
const black = (name: string) => ({
  data: { tips_type: ExceptionTipType.CAPTURE_BLACK, args: { names: [name] } },
});

test("what examinations find is told once, and again after it was mended", () => {
  const watch = new ExceptionWatch();
  watch.set(true);
  expect(watch.takeExamined([black("one")], 10)).toHaveLength(1);
  expect(watch.takeExamined([black("one"), black("two")], 10)).toEqual([black("two")]);
  // An empty examination replaces the remembered set, which makes "one" new again.
  watch.takeExamined([], 10);
  expect(watch.takeExamined([black("one")], 10)).toHaveLength(1);
});
