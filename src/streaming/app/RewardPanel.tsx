/*
 * Shows the reward parts that movedPanels.rewards lists as tabs over a single service module,
 * which is told the active tab instead of being mounted once per part. The gift store says
 * whether, where and for which gift an effect plays; when the place is this panel, a caption with
 * the giver and the gift is drawn over the module. Both the module and the menu in the head report
 * a new choice through chooseGiftEffects, and the store's values flow back into both.
 */
import { Menu } from "@mantine/core";
import { CheckIcon, ConfettiIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { RoomPanel } from "#streaming/app/RoomPanel.tsx";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { chooseGiftEffects, readGiftEffects } from "#streaming/live/gifts/giftEffects.ts";
import { GiftAlphaVideoType } from "#streaming/state/giftKinds.ts";
import { movedPanels } from "#streaming/state/movedPanels.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { giftPanel, rankPanel } from "#windows/livePanels.ts";

import css from "#streaming/app/RewardPanel.module.css";

const REWARD_PANEL_ID = "pagePanelReward";

/**
 * Looked up by the windowType of the part that is shown, so each part that can be moved out needs
 * its window here.
 */
const windows = {
  [WindowType.REWARD_DETAIL]: giftPanel,
  [WindowType.REWARD_RANK]: rankPanel,
} as const;

/** Gifts and who gives most; their effects may play over it. */
export const RewardPanel = observer(function RewardPanel(props: { height?: number | undefined }) {
  const { streaming, giftStore } = useStore();
  const { rewards, rewardWindow } = movedPanels;
  const [chosen, setChosen] = useState<string | null>(null);
  // Reads the effect settings once after mounting. The void drops the result, since React takes
  // what an effect returns for its cleanup. Like the other hooks it must stand before the early
  // return below.
  useEffect(() => void readGiftEffects(), []);
  const { giftAlphaVideoEnable, giftAlphaVideoType, currentGift } = giftStore;
  // Holds the gift itself when the reward area is the chosen place, which is why the caption can
  // use currentGift without another check. The caption depends on this alone, whereas the
  // data-playing mark also needs rewardWindow to be unset.
  const isOver = giftAlphaVideoType === GiftAlphaVideoType.REWARD && currentGift;
  // A part that is no longer listed gives way to the first one; with none left the panel draws
  // nothing.
  const seen = rewards.find(({ key }) => key === chosen) ?? rewards[0];
  if (!seen) return null;
  // Decides two things at once: whether the module may play effects and whether the menu to place
  // them is offered.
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
            handleParamsChange: chooseGiftEffects,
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

/**
 * The empty key stands for no playing at all. It is no value of the store's type but is translated
 * to and from giftAlphaVideoEnable in the menu.
 */
const places = {
  [GiftAlphaVideoType.REWARD]: "在礼物区播放",
  [GiftAlphaVideoType.PREVIEW]: "在预览画面播放",
  "": "不播放",
};

/** Where the gifts' films play. */
const EffectsMenu = observer(function EffectsMenu() {
  // The two values become one radio choice: with effects off the value is "", whatever type is
  // stored. Picking a place sends enable true with that type; picking "" sends only enable false
  // and leaves the type out.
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
            chooseGiftEffects({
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
