import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isValueOf, isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { GiftAlphaVideoType, GiftSettingValue } from "#streaming/state/giftKinds.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { rootStore, useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/app/RewardPanel.module.css";

export const REWARD_PANEL_ID = "pagePanelReward";

/** Gifts and who gives most; their effects may play over it. */
export const RewardPanel = observer(function RewardPanel() {
  const { streaming } = useStore();
  const { rewards } = movedPanels;
  useEffect(() => void readSettings(), []);
  const { giftAlphaVideoEnable, giftAlphaVideoType, currentGift } = streaming;
  const isOver = giftAlphaVideoType === GiftAlphaVideoType.REWARD && currentGift;
  return (
    <div id={REWARD_PANEL_ID} className={css.panel} data-playing={Boolean(isOver) || undefined}>
      <ServiceModule
        name={MicroModuleName.LIVE_NEW_REWARD}
        properties={{
          topic: streaming.currentLiveDetail?.topic,
          moduleList: rewards,
          activeTab: rewards[0]?.key,
          hostParams: {
            enablePlayGiftEffects: localStore.isOn(StoreKey.ENABLE_PLAY_GIFT_EFFECTS),
            giftAlphaVideoEnable,
            giftAlphaVideoType,
          },
          handleParamsChange: takeParams,
        }}
      />
      {isOver && (
        <p className={css.caption}>
          <b className="cut">{currentGift.nickName}</b>
          送出 {currentGift.giftName} x {currentGift.giftCount}
        </p>
      )}
    </div>
  );
});

async function readSettings(): Promise<void> {
  try {
    const { singleTypeSettingList = [] } = await liveRoomApi.querySettingCenter();
    for (const { singleSettingList = [] } of singleTypeSettingList) {
      const effects = singleSettingList.find(
        ({ settingValue }) => settingValue === GiftSettingValue.EFFECTS,
      );
      const isOn = isSameString(effects?.chosenOptionValue, true);
      rendererLogger.info("[Reward]giftAlphaVideoEnable", isOn);
      rootStore().streaming.giftAlphaVideoEnable = isOn;
    }
  } catch (error) {
    rendererLogger.info("[Reward]getSettings fail", error);
  }
}

/** The host has changed something in the service's own panel. */
function takeParams(params: Readonly<Record<string, unknown>>): void {
  const { streaming } = rootStore();
  rendererLogger.info("[Reward]handleParamsChange", JSON.stringify(params));
  const { giftAlphaVideoEnable, giftAlphaVideoType } = params;
  if (giftAlphaVideoEnable !== undefined) {
    streaming.giftAlphaVideoEnable = isSameString(giftAlphaVideoEnable, true);
    rendererLogger.info("[Reward]礼物特效播放开关", giftAlphaVideoEnable);
  }
  if (isValueOf(GiftAlphaVideoType, giftAlphaVideoType)) {
    streaming.giftAlphaVideoType = giftAlphaVideoType;
    rendererLogger.info("[Reward]礼物特效展示区域", giftAlphaVideoType);
  }
}
