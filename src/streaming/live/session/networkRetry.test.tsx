import { expect, test } from "vitest";

import { DetectMode, DiagnosisTipType } from "#common/diagnosis.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { watchInterruption } from "#streaming/live/session/networkRetry.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { onAir } from "#streaming/state/onAir.ts";

const examined = (tips: readonly object[]) => {
  const extInfo = JSON.stringify({ detectMode: DetectMode.STREAMING, isEnd: true, tips });
  beforeLiveDetectBus.emit("BEFORE_LIVE_DETECT", { extInfo });
  return onAir.state.startStreamErrorRetryNum;
};

test("another place is looked for while the ingest can be reached, and only for a host on the air", () => {
  startTestEngine();
  const end = watchInterruption();
  expect(examined([])).toBe(0);
  main.report({ word: { number: 1, live: "7" }, isPushing: true, isStill: true });
  const unreachable = { tipType: DiagnosisTipType.NETWORK_UNAVAILABLE, isException: "true" };
  expect([examined([unreachable]), examined([]), examined([])]).toEqual([0, 1, 2]);
  end();
});
