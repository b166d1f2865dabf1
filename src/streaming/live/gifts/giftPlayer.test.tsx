import { expect, test, vi } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { playGifts } from "#streaming/live/gifts/giftPlayer.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("the film of a gift ends with the live in which it was given", () => {
  const { streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  vi.spyOn(liveRoomApi, "getGiftConfig").mockResolvedValue({});
  const end = playGifts();
  const live = { id: "7", roomStatus: LiveRoomStatus.LIVING };
  streaming.setCurrentLiveDetail(live);
  const shownNowhere = ["placeGift", []];
  expect(main.asked).not.toContainEqual(shownNowhere);
  streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.END });
  expect(main.asked).toContainEqual(shownNowhere);
  end();
});
