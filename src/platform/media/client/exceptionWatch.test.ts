import { expect, test } from "vitest";

import { ExceptionTipType } from "#common/diagnosis/exceptionDetectTypes.ts";
import { NetworkState } from "#common/stream/networkState.ts";
import { ExceptionWatch } from "#platform/media/client/exceptionWatch.ts";

const well = {
  fps: 25,
  wantedFps: 25,
  cpuSystemUsage: 50,
  memoryAvailable: 4e9,
  network: NetworkState.OVLIVE_NETWORK_GOOD,
};
const slow = { ...well, fps: 12 };

test("only trouble that lasts is remembered, until the next live", () => {
  const watch = new ExceptionWatch();
  const run = (seconds: number, figures: typeof well) => {
    for (let second = 0; second < seconds; second++) watch.take(figures);
  };
  run(20, slow); // before the live
  watch.set(true);
  run(9, slow);
  run(1, well);
  run(9, slow);
  expect(watch.exceptionList).toEqual({});
  run(3, slow);
  watch.set(true); // a live that runs already goes on
  run(1, well);
  watch.set(false);
  run(20, slow);
  expect(watch.exceptionList).toEqual({ [ExceptionTipType.LOW_FPS]: { seconds: 12 } });
  watch.set(true);
  expect(watch.exceptionList).toEqual({});
});
