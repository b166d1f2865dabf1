/*
 * Checks followCurrentLive on a real root store with a test engine: how often a live is set up,
 * when its shape reaches the engine, and which windows close with it. The reactions run
 * synchronously, so the tests can assert right after each assignment.
 */
import { expect, test, vi } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import {
  commodityPages,
  openCommodityListWindow,
  openCommoditySelectWindow,
} from "#streaming/direction/goods/commodityWindows.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { followCurrentLive } from "#streaming/start/liveWork.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("each change of the live is set up once; a new engine and the program's own refresh change nothing", () => {
  // Without reward fields in the answer askForRewards hides the reward and loads no modules.
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({});
  const store = createRootStore();
  const { streaming } = store;
  const seen: unknown[] = [];
  const newEngine = () =>
    Object.assign(startTestEngine(), {
      // Setting up a live sets the shape once, so each title recorded here stands for one setup.
      setStreamSettings(settings: object) {
        if ("IsLandscape" in settings) seen.push(streaming.currentLiveDetail?.title);
      },
    });
  const end = followCurrentLive(store);
  streaming.streamSdk = newEngine();
  streaming.setCurrentLiveDetail({ id: "1", title: "竖屏" });
  streaming.streamSdk = newEngine();
  expect(seen).toEqual(["竖屏"]);
  // A refresh is taken as the program's own update, so its title never appears in the list; the
  // same id set by setCurrentLiveDetail does count.
  streaming.refreshCurrentLiveDetail({ id: "1", title: "已开播" });
  streaming.setCurrentLiveDetail({ id: "1", title: "横屏" });
  streaming.setCurrentLiveDetail({ id: "2", title: "下一场" });
  expect(seen).toEqual(["竖屏", "横屏", "下一场"]);
  end();
});

test("a shape that the live gets while its stream runs is the picture's as soon as that has ended", () => {
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({});
  const store = createRootStore();
  const { streaming } = store;
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  const end = followCurrentLive(store);
  const isWide = () => streamSdk.getStreamSettings()["IsLandscape"];
  streaming.setCurrentLiveDetail({ id: "1" });
  main.report({ isPushing: true });
  streaming.setCurrentLiveDetail({ id: "1", landscape: true });
  // The setup has already asked for the wide shape, but the running engine has not taken it; the
  // report that pushing has ended makes the first reaction ask again.
  expect(isWide()).toBe(false);
  main.report({ isPushing: false });
  expect(isWide()).toBe(true);
  end();
});

const requests = (channel: string) =>
  fakeShell.posted.filter(([name]) => name === channel).map(([, request]) => request);

test("with another live the windows for the last one's goods close, and only then", () => {
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({});
  const store = createRootStore();
  const { streaming } = store;
  streaming.streamSdk = startTestEngine();
  commodityPages.commodityListUrl = "https://market.example/list?theme=dark";
  const end = followCurrentLive(store);
  streaming.setCurrentLiveDetail({ id: "1" });
  openCommodityListWindow(streaming);
  openCommoditySelectWindow(streaming);
  streaming.setCurrentLiveDetail({ id: "1", title: "已开播" });
  expect(requests(IpcChannel.CLOSE_WINDOW)).toEqual([]);
  // This id begins with the former one, so comparing only part of it would leave the windows open.
  streaming.setCurrentLiveDetail({ id: "12" });
  const addresses = requests(IpcChannel.OPEN_WINDOW).map(
    (request) => (request as { mountData: { url: string } }).mountData.url,
  );
  expect(requests(IpcChannel.CLOSE_WINDOW)).toMatchObject(
    addresses.map((url) => ({ args: { url } })),
  );
  // Without this count the comparison above would also pass if no window had been opened at all.
  expect(addresses).toHaveLength(2);
  end();
});
