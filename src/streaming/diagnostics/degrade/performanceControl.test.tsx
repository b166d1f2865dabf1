/*
 * Plays two pushes through followLoad on a test engine, with gift films first on and then off.
 * Each push is started, loaded until the films are given up, and stopped, after which the host's
 * own choice must be back.
 */
import { expect, test, vi } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { followLoad } from "#streaming/diagnostics/degrade/performanceControl.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

vi.mock("#renderer/remote/queryPermissions.ts", () => ({
  queryPerformanceDetectPermission: () => Promise.resolve({ openPerformanceDetect: true }),
}));

test("films of gifts are given up for one push, and only when the host had them on", async () => {
  const { streaming, giftStore } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  // Must stand before followLoad, which asks for the configuration at once and only one time per
  // page.
  vi.spyOn(liveConfigApi, "fetchPerformanceConfig").mockResolvedValue({
    performanceControlSetting: { lowerFrameRate: { enable: true, level: 1 } },
  });
  followLoad(streamSdk);
  const tell = (state: StreamingState) => {
    for (const listener of streamSdk.streamingStatusChangeCallback)
      listener(state, state, undefined);
  };
  const figures = JSON.stringify({ cpuUsage: 90, renderFps: 10 });
  for (const isOn of [true, false]) {
    giftStore.setGiftAlphaVideoEnable(isOn);
    tell(StreamingState.STREAMING_STARTED);
    // Load figures are ignored until the configuration has arrived, so the call is repeated by the
    // poll until the step has been taken.
    const giveUp = () => {
      for (const listener of streamSdk.rtcVideoAlgCallback) listener(figures);
      return giftStore.giftAlphaVideoEnable;
    };
    await expect.poll(giveUp).toBe(false);
    // Stopping also makes the next start count as a new push, so the single step can be used again
    // in the second round.
    tell(StreamingState.STREAMING_STOPPED);
    expect(giftStore.giftAlphaVideoEnable).toBe(isOn);
  }
});
