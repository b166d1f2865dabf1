import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, isSameString, isValueOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { GiftAlphaVideoType, GiftSettingValue } from "#streaming/state/giftKinds.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

type Choice = Readonly<Record<string, unknown>>;

/** Whether and where films of gifts play: as the host has chosen here, else as the service knows it of him. */
export async function readGiftEffects(): Promise<void> {
  follow(fieldsOf(localStore.get(StoreKey.GIFT_EFFECTS)));
  try {
    const { singleTypeSettingList = [] } = await liveRoomApi.querySettingCenter();
    // he may have chosen meanwhile
    if ("giftAlphaVideoEnable" in fieldsOf(localStore.get(StoreKey.GIFT_EFFECTS))) return;
    for (const { singleSettingList = [] } of singleTypeSettingList) {
      const effects = singleSettingList.find(
        ({ settingValue }) => settingValue === GiftSettingValue.EFFECTS,
      );
      const isOn = isSameString(effects?.chosenOptionValue, true);
      rendererLogger.info("[Reward]giftAlphaVideoEnable", isOn);
      rootStore().giftStore.setGiftAlphaVideoEnable(isOn);
    }
  } catch (error) {
    rendererLogger.info("[Reward]getSettings fail", error);
  }
}

/** The host has changed something in the program's menu, or in the service's own panel. */
export function chooseGiftEffects(choice: Choice): void {
  rendererLogger.info("[Reward]handleParamsChange", JSON.stringify(choice));
  const before = fieldsOf(localStore.get(StoreKey.GIFT_EFFECTS));
  localStore.set(StoreKey.GIFT_EFFECTS, { ...before, ...choice });
  follow(choice);
}

function follow({ giftAlphaVideoEnable, giftAlphaVideoType }: Choice): void {
  const { giftStore } = rootStore();
  if (giftAlphaVideoEnable !== undefined) {
    giftStore.setGiftAlphaVideoEnable(isSameString(giftAlphaVideoEnable, true));
    rendererLogger.info("[Reward]礼物特效播放开关", giftAlphaVideoEnable);
  }
  if (isValueOf(GiftAlphaVideoType, giftAlphaVideoType)) {
    giftStore.setGiftAlphaVideoType(giftAlphaVideoType);
    rendererLogger.info("[Reward]礼物特效展示区域", giftAlphaVideoType);
  }
}
