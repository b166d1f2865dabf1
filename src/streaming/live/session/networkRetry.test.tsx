import { expect, test } from "vitest";

import { DetectMode, DiagnosisTipType } from "#common/diagnosis.ts";
import { DialogResult } from "#common/dialogResult.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { retryAfterNetworkLoss } from "#streaming/live/session/networkRetry.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming, dialog } = createRootStore();
streaming.streamSdk = startTestEngine();

const examined = (tips: readonly object[]) =>
  beforeLiveDetectBus.emit("BEFORE_LIVE_DETECT", {
    extInfo: JSON.stringify({ detectMode: DetectMode.STREAMING, isEnd: true, tips }),
  });

test("three new starts while the ingest can be reached, then the host is told", () => {
  const end = retryAfterNetworkLoss(streaming.streamSdk!);
  examined([]); // the host has ended the push
  expect(streaming.startStreamErrorRetryNum).toBe(0);
  liveSession.isInterrupted = true;
  for (let count = 0; count < 3; count++) examined([]);
  expect([streaming.startStreamErrorRetryNum, dialog.hasConfirm()]).toEqual([3, false]);
  examined([]);
  expect(dialog.hasConfirm()).toBe(true);
  dialog.hideConfirm(DialogResult.close);

  streaming.startStreamErrorRetryNum = 0;
  examined([{ tipType: DiagnosisTipType.NETWORK_UNAVAILABLE, isException: "true" }]);
  expect(streaming.startStreamErrorRetryNum).toBe(0);
  end();
});
