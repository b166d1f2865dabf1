/*
 * Checks when followCurrentLive sets up an engine for a live, by recording the live's id whenever
 * landscape settings reach an engine.
 */
import { expect, test, vi } from "vitest";

import { startTestEngine } from "#engine/testEngine.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { createRootStore } from "#streaming/app/rootStore.tsx";
import { followCurrentLive } from "#streaming/app/start/liveWork.ts";

test("a new engine leaves its live alone; each other live, and the first one again, is set up", () => {
  // The details are answered with an empty object, so no request leaves the test.
  vi.spyOn(liveRoomApi, "fetchLiveDetail").mockResolvedValue({});
  const store = createRootStore();
  const { streaming } = store;
  const seen: unknown[] = [];
  const newEngine = () =>
    Object.assign(startTestEngine(), {
      setStreamSettings(settings: object) {
        // Other settings may pass through the same method; IsLandscape picks out the ones counted
        // here.
        if ("IsLandscape" in settings) seen.push(streaming.currentLiveDetail?.id);
      },
    });
  const end = followCurrentLive(store);
  streaming.streamSdk = newEngine();
  streaming.setCurrentLiveDetail({ id: "1" });
  streaming.streamSdk = newEngine();
  // Same id with a new title: a changed object alone must not count as another live.
  streaming.setCurrentLiveDetail({ id: "1", title: "改名" });
  expect(seen).toEqual(["1"]);
  streaming.setCurrentLiveDetail({ id: "2" });
  // Only the last live is compared, so going back to "1" after "2" is set up once more.
  streaming.setCurrentLiveDetail({ id: "1" });
  expect(seen).toEqual(["1", "2", "1"]);
  end();
});
