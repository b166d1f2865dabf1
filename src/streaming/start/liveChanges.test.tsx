/*
 * Runs followLiveChanges against a test engine with the two service calls mocked. Changes are
 * delivered through the fake shell, main's reports decide whether a live is being pushed, and the
 * id of the current live is read back after each change.
 */
import { expect, test, vi } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { followLiveChanges } from "#streaming/start/liveChanges.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

/**
 * The topic must not be empty: enterLive then stores this detail as it is, whereas without one it
 * would fetch, and the mocked fetch answers with live 3 whatever id is asked.
 */
const choose = (id: string) => ({ mode: "select", newLiveDetail: { id, topic: "t" } });

test("a host whose live is pushed stays in it, whatever he chooses or makes in the list", async () => {
  const { streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockResolvedValue({});
  const liveInfoDOString = JSON.stringify({ id: "3", topic: "t" });
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({ liveInfoDOString });
  const end = followLiveChanges(streaming);
  const liveAfter = async (change: object) => {
    fakeShell.deliver(IpcChannel.LIVE_DETAIL_CHANGED, change);
    await new Promise((done) => setTimeout(done));
    return streaming.currentLiveDetail?.id;
  };
  expect(await liveAfter(choose("1"))).toBe("1");
  main.report({ word: { number: 1, live: "1" } });
  expect(await liveAfter(choose("2"))).toBe("1");
  expect(await liveAfter({ mode: "create", liveId: "3" })).toBe("1");
  main.report({ word: { number: 2 } });
  expect(await liveAfter({ mode: "create", liveId: "3" })).toBe("3");
  end();
});
