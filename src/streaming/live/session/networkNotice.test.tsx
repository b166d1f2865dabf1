import { expect, onTestFinished, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { StreamingState } from "#common/streamState.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { tellNetworkLost } from "#streaming/live/session/networkNotice.ts";
import { tellOfStream } from "#streaming/live/session/tellOfStream.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const read = () => dialogStore.confirmData?.content;
const BROKEN = "网络错误，推流已中断，请检查网络后重试";

test("of a line that comes back at once nobody reads that it is lost; else he reads it until it is back", async () => {
  createRootStore();
  startTestEngine();
  vi.useFakeTimers();
  const end = tellOfStream();
  onTestFinished(() => {
    end();
    vi.useRealTimers();
  });
  const { STREAMING_STARTED: push, STREAMING_STOPPED } = StreamingState;
  const flow = () => main.report({ push, isStill: false });
  const lose = () => {
    main.report({ push, isStill: true, network: 3 });
    tellNetworkLost();
  };

  lose();
  await vi.advanceTimersByTimeAsync(2000);
  flow();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(read()).toBeUndefined();

  lose();
  tellNetworkLost();
  await vi.advanceTimersByTimeAsync(3000);
  expect(read()).toBe(BROKEN);
  flow();
  expect(read()).toBeUndefined();

  lose();
  await vi.advanceTimersByTimeAsync(3000);
  dialogStore.hideConfirm(DialogResult.confirm);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(read()).toBeUndefined();
  tellNetworkLost(); // it was looked for anew
  await vi.advanceTimersByTimeAsync(3000);
  expect(read()).toBe(BROKEN);
  flow();

  lose();
  main.report({ push: STREAMING_STOPPED, isStill: false }); // he has paused
  await vi.advanceTimersByTimeAsync(10_000);
  expect(read()).toBeUndefined();
});
