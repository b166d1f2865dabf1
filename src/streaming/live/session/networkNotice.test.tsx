import { expect, onTestFinished, test, vi } from "vitest";

import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { tellNetworkLost, withdrawNetworkNotices } from "#streaming/live/session/networkNotice.ts";
import { onAir } from "#streaming/state/onAir.ts";

const read = () => dialogStore.confirmData?.content;

test("of a line that comes back at once nobody reads that it is lost; else he reads it until it is back", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  tellNetworkLost();
  await vi.advanceTimersByTimeAsync(2000);
  withdrawNetworkNotices();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(read()).toBeUndefined();

  tellNetworkLost();
  tellNetworkLost();
  await vi.advanceTimersByTimeAsync(3000);
  expect(read()).toBe("网络错误，推流已中断，请检查网络后重试");
  withdrawNetworkNotices();
  expect(read()).toBeUndefined();

  onAir.isMainStill = true;
  tellNetworkLost();
  onAir.isMainStill = false; // he has paused
  await vi.advanceTimersByTimeAsync(10_000);
  expect(read()).toBeUndefined();
});
