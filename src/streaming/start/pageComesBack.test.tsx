/*
 * Checks what the host can do at the start while the service gives no answer: his scenes come from
 * the engine and the stored configuration, and the choice of a live opens after a limited wait.
 */
import { expect, test, vi } from "vitest";

import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { vgateClient } from "#gateway/client/vgateClient.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore, sdkConfigStore } from "#renderer/base/stores.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { findLives, startEngine } from "#streaming/start/startWorkbench.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("a page that comes back shows the host's scenes while the service is still silent", async () => {
  fakeShell.answer(MachineChannel.PROCESSOR, () => "CPU");
  // A promise that never settles is silence, not failure: no error handling can step in and help
  // the start along.
  vi.spyOn(vgateClient, "request").mockReturnValue(new Promise(() => {}));
  startTestEngine().addSceneByName("口红"); // by the page before this one
  sdkConfigStore.set("config", { isProd: false, userId: "1", mainUserId: "1", nodeSdkConfig: {} });
  localStore.set(StoreKey.MAIN_CRASH_RELOAD_START_TIME, Date.now());

  const { streaming } = createRootStore();
  startEngine();
  // Polled, because the engine reaches the store some time after startEngine has returned.
  await expect.poll(() => streaming.streamSdk?.currentScene?.name).toBe("口红");
});

test("who has ended his live can choose the next one while the service is still silent", () => {
  // The fake clock must be in place before findLives starts its wait, or advancing it would have
  // no effect.
  vi.useFakeTimers();
  const end = findLives(createRootStore());
  expect(pageState.areLivesKnown).toBe(false);
  vi.advanceTimersByTime(5000);
  expect(pageState.areLivesKnown).toBe(true);
  end();
  vi.useRealTimers();
});
