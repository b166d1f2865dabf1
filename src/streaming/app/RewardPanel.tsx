import { Menu } from "@mantine/core";
import { CheckIcon, ConfettiIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isValueOf, isSameString } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { RoomPanel } from "#streaming/app/RoomPanel.tsx";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { GiftAlphaVideoType, GiftSettingValue } from "#streaming/state/giftKinds.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { rootStore, useStore } from "#streaming/state/rootStore.tsx";
import { giftPanel, rankPanel } from "#windows/livePanels.ts";

import css from "#streaming/app/RewardPanel.module.css";

const REWARD_PANEL_ID = "pagePanelReward";

const windows = {
  [WindowType.REWARD_DETAIL]: giftPanel,
  [WindowType.REWARD_RANK]: rankPanel,
} as const;

/** Gifts and who gives most; their effects may play over it. */
export const RewardPanel = observer(function RewardPanel(props: { height?: number | undefined }) {
  const { streaming, giftStore } = useStore();
  const { rewards, rewardWindow } = movedPanels;
  const [chosen, setChosen] = useState<string | null>(null);
  useEffect(() => void readSettings(), []);
  const { giftAlphaVideoEnable, giftAlphaVideoType, currentGift } = giftStore;
  const isOver = giftAlphaVideoType === GiftAlphaVideoType.REWARD && currentGift;
  const seen = rewards.find(({ key }) => key === chosen) ?? rewards[0];
  if (!seen) return null;
  const mayPlay = localStore.isOn(StoreKey.ENABLE_PLAY_GIFT_EFFECTS);
  return (
    <RoomPanel
      parts={rewards}
      shown={seen.key}
      onShow={setChosen}
      onMoveOut={() => openWindow(windows[seen.windowType])}
      actions={mayPlay && <EffectsMenu />}
      height={props.height}
    >
      <div
        id={REWARD_PANEL_ID}
        className={css.panel}
        data-playing={(isOver && !rewardWindow) || undefined}
      >
        <ServiceModule
          name={MicroModuleName.LIVE_NEW_REWARD}
          properties={{
            topic: streaming.currentLiveDetail?.topic,
            moduleList: rewards,
            activeTab: seen.key,
            hostParams: {
              enablePlayGiftEffects: mayPlay,
              giftAlphaVideoEnable,
              giftAlphaVideoType,
            },
            handleParamsChange: takeParams,
          }}
        />
        {isOver && (
          <p className={css.caption}>
            <b className="cut">{currentGift.nickName}</b>
            <span className="cut">送出 {currentGift.giftName}</span>x {currentGift.giftCount}
          </p>
        )}
      </div>
    </RoomPanel>
  );
});

const places = {
  [GiftAlphaVideoType.REWARD]: "在礼物区播放",
  [GiftAlphaVideoType.PREVIEW]: "在预览画面播放",
  "": "不播放",
};

/** Where the gifts' films play. */
const EffectsMenu = observer(function EffectsMenu() {
  const { giftAlphaVideoEnable, giftAlphaVideoType } = useStore().giftStore;
  return (
    <Menu
      position="bottom-end"
      width={168}
      checkIcon={<CheckIcon size={16} color="var(--accent)" />}
      styles={{ itemIndicator: { order: 1 } }}
    >
      <Menu.Target>
        <IconButton icon={ConfettiIcon} label="礼物特效" />
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Label>礼物特效</Menu.Label>
        <Menu.RadioGroup
          value={giftAlphaVideoEnable ? giftAlphaVideoType : ""}
          onChange={(place) =>
            takeParams({
              giftAlphaVideoEnable: place !== "",
              ...(place && { giftAlphaVideoType: place }),
            })
          }
        >
          {Object.entries(places).map(([place, name]) => (
            <Menu.RadioItem key={place} value={place} closeMenuOnClick>
              {name}
            </Menu.RadioItem>
          ))}
        </Menu.RadioGroup>
      </Menu.Dropdown>
    </Menu>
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
      rootStore().giftStore.setGiftAlphaVideoEnable(isOn);
    }
  } catch (error) {
    rendererLogger.info("[Reward]getSettings fail", error);
  }
}

/** The host has changed something here, or in the service's own panel. */
function takeParams(params: Readonly<Record<string, unknown>>): void {
  const { giftStore } = rootStore();
  rendererLogger.info("[Reward]handleParamsChange", JSON.stringify(params));
  const { giftAlphaVideoEnable, giftAlphaVideoType } = params;
  if (giftAlphaVideoEnable !== undefined) {
    giftStore.setGiftAlphaVideoEnable(isSameString(giftAlphaVideoEnable, true));
    rendererLogger.info("[Reward]礼物特效播放开关", giftAlphaVideoEnable);
  }
  if (isValueOf(GiftAlphaVideoType, giftAlphaVideoType)) {
    giftStore.setGiftAlphaVideoType(giftAlphaVideoType);
    rendererLogger.info("[Reward]礼物特效展示区域", giftAlphaVideoType);
  }
}
