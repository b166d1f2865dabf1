/*
 * Checks the two stages of offerInterruptedLive: the waiting live is shown before `ready`
 * resolves, the question to the host comes only afterwards.
 */
import { expect, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { LiveStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { localStore } from "#renderer/base/stores.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { offerInterruptedLive } from "#streaming/start/interruptedLive.tsx";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("a live whose viewers wait is found while the service is still asked how its host streams", async () => {
  // Must equal the userId of the stored live, or the offer returns at once.
  localStore.set(StoreKey.LOGIN_ID, "1");
  localStore.set(StoreKey.INTERRUPTED_LIVE, { liveId: "7", userId: "1", isPaused: true });
  // A paused live is taken at the first look, so the test does not sit out the pause between two
  // looks.
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockResolvedValue({ liveStatus: LiveStatus.PAUSE });
  const liveInfoDOString = JSON.stringify({ id: "7" });
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({ liveInfoDOString });
  const { streaming } = createRootStore();
  // Carries the resolver out of the promise, so the test decides when the setting is ready.
  const answers: (() => void)[] = [];
  const ready = new Promise<void>((resolve) => answers.push(resolve));

  const offered = offerInterruptedLive(streaming, ready);
  await expect.poll(() => streaming.currentLiveDetail?.id).toBe("7");
  expect(dialogStore.hasConfirm()).toBe(false);
  answers[0]!();
  await expect.poll(() => dialogStore.hasConfirm()).toBe(true);
  // Any answer but confirm drops the stored live, so nothing starts streaming here.
  dialogStore.hideConfirm(DialogResult.close);
  await offered;
});
