import { beforeEach, expect, test, vi } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { LiveRoomStatus, LiveStatus } from "#common/live.ts";
import { SourceType } from "#common/sources.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { dialogStore } from "#renderer/ui/dialogStore.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { checkLiveInfo } from "#streaming/live/session/checkLive.ts";
import { startLive } from "#streaming/live/session/startLive.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { choosing } from "#streaming/state/untilHeSaysElse.ts";

const { streaming } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;

beforeEach(() => {
  dialogStore.hideConfirm(DialogResult.close);
  main.report({ engineState: "works", word: { number: 1 } });
  streaming.setCurrentLiveDetail({ id: "7", title: "七", roomStatus: LiveRoomStatus.READY });
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockResolvedValue({
    liveStatus: LiveStatus.NOTSTART,
  });
  vi.spyOn(liveConfigApi, "queryWhitelist").mockResolvedValue({
    subPermissionMap: { LiveManage: true },
  });
});

test.each([
  ["has chosen", async () => streaming.setCurrentLiveDetail({ id: "8" })],
  ["is choosing", () => choosing("8", () => new Promise((done) => setTimeout(done, 200)))],
])(
  "a room that opens when its host %s another live is offered to him, and he is not put on the air",
  async (_, choose) => {
    streamSdk.addSceneByName("场景");
    addSource(streamSdk, SourceType.IMAGE, "一", {});
    vi.spyOn(liveRoomApi, "startLive").mockImplementation(async () => {
      void choose();
      return { result: true };
    });
    await startLive();
    expect(main.asked.map(([what]) => what)).not.toContain("goOnAir");
    expect(onAir.isBusy).toBe(false);
    expect(dialogStore.confirmData?.content).toContain("七");
    dialogStore.hideConfirm(DialogResult.confirm);
    await vi.waitFor(() =>
      expect(streaming.currentLiveDetail).toMatchObject({
        id: "7",
        roomStatus: LiveRoomStatus.LIVING,
      }),
    );
  },
);

test.each([
  ["nobody could open", "该用户已经有直播内容", () => {}],
  ["he has left meanwhile", "忙", () => main.report({ word: { number: 2 } })],
])("the service is asked once for a room that %s", async (_, refusal, leave) => {
  streamSdk.addSceneByName("场景");
  addSource(streamSdk, SourceType.IMAGE, "一", {});
  const ask = vi.spyOn(liveRoomApi, "startLive").mockReset();
  ask.mockImplementation(async () => {
    leave();
    throw refusal;
  });
  await startLive();
  expect(ask).toHaveBeenCalledTimes(1);
});

test("that the last live has ended is no news about the next one", async () => {
  vi.spyOn(liveRoomApi, "queryLiveCheckInfo").mockImplementation(async () => {
    streaming.setCurrentLiveDetail({ id: "8" });
    return { liveStatus: LiveStatus.END };
  });
  expect(await checkLiveInfo()).toMatchObject({ liveValid: false });
  expect(streaming.currentLiveDetail?.id).toBe("8");
  expect(dialogStore.hasConfirm()).toBe(false);
});
