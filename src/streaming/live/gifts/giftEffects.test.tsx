import { expect, test, vi } from "vitest";

import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { chooseGiftEffects, readGiftEffects } from "#streaming/live/gifts/giftEffects.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

/** With a page that has just come. */
async function arePlayed(): Promise<boolean> {
  const { giftStore } = createRootStore();
  await readGiftEffects();
  return giftStore.giftAlphaVideoEnable;
}

test("a host who wants no films of gifts gets none with the next page either, whatever the service says", async () => {
  const effects = { settingValue: "effects", chosenOptionValue: "true" };
  vi.spyOn(liveRoomApi, "querySettingCenter").mockResolvedValue({
    singleTypeSettingList: [{ singleSettingList: [effects] }],
  });
  expect(await arePlayed()).toBe(true);
  chooseGiftEffects({ giftAlphaVideoEnable: false });
  expect(await arePlayed()).toBe(false);
});
