import { expect, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming } = createRootStore();
streaming.streamSdk = startTestEngine();

test.each([
  ["a live that somebody else has ended is left", "7", 1],
  ["what he has just ended himself is told once more, and nothing follows", undefined, 0],
  ["a late word about the last live does nothing to the next one", "8", 0],
])("%s", (_, live, times) => {
  streaming.setCurrentLiveDetail(live === undefined ? live : { id: live });
  main.report({ word: { number: 1, live } });
  const happened = vi.spyOn(onAir, "happened").mockClear();
  endByService("7");
  expect(happened).toHaveBeenCalledTimes(times);
  expect(dialogStore.hasConfirm()).toBe(times > 0);
  dialogStore.hideConfirm(DialogResult.close);
});
