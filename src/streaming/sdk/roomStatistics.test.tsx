/*
 * Checks the page's smoothness figures for given frame lengths, and that following an engine's
 * status asks the browser for a screen wake lock that is still held.
 */
import { expect, onTestFinished, test, vi } from "vitest";

import { followRoomStatus, pageSmoothness } from "#streaming/sdk/roomStatistics.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";

// Figures are for 1000 ms with a stall limit of 100. Thirty frames of 16 and one of 520 make 31
// frames and 520 / 1000 = 52 percent; 144 frames are capped at 60, and 4000 ms of stall at 100
// percent.
test.each([
  { name: "nothing was measured", frames: [], fps: 60, stallingRate: 0 },
  { name: "every frame in time", frames: Array(60).fill(16), fps: 60, stallingRate: 0 },
  { name: "faster than counts", frames: Array(144).fill(7), fps: 60, stallingRate: 0 },
  { name: "one long frame", frames: [...Array(30).fill(16), 520], fps: 31, stallingRate: 52 },
  { name: "longer than the time itself", frames: [4000], fps: 1, stallingRate: 100 },
])("how smoothly the page ran: $name", ({ frames, fps, stallingRate }) => {
  expect(pageSmoothness(frames, 1000, 100)).toEqual({ fps, stallingRate });
});

test("the screen stays on while the engine runs", async () => {
  const asked = vi.spyOn(navigator.wakeLock, "request");
  const streamSdk = startTestEngine();
  // Registered at once, so the timer also ends when an expectation below fails.
  onTestFinished(followRoomStatus(streamSdk, "1"));
  // Polled, because the request comes with the timer's first tick and not at the start.
  await expect.poll(() => asked).toHaveBeenCalledWith("screen");
  const lock = await asked.mock.results[0]?.value;
  expect(lock).toMatchObject({ released: false });
  streamSdk.destroy();
});
