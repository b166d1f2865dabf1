import { Anchor, Loader, Radio, Tabs, UnstyledButton } from "@mantine/core";
import { ImageIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import type { RoomPicture } from "#common/roomPicture.ts";
import { settings, usesLocalService } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { AiDecorateTab } from "#pages/aiDecoration/aiDecorateTab.ts";
import { decorationStore } from "#pages/aiDecoration/decorationStore.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Empty, Failed } from "#renderer/ui/Empty.tsx";
import { MainSwitch, Switched } from "#renderer/ui/MainSwitch.tsx";
import { Notice } from "#renderer/ui/Notice.tsx";
import { RefreshButton } from "#renderer/ui/RefreshButton.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { AiDecorateTriggerType } from "#windows/aiDecoration.ts";

import css from "#pages/aiDecoration/Decoration.module.css";

const HEARTBEAT = 5000;
const REFRESH = 120_000;

/** The room behind the host changes by itself with what he explains, or by his hand. */
export const Decoration = observer(function Decoration() {
  const { isStart, toggle, refresh } = decorationStore;
  useEffect(start, []);
  return (
    <WindowFrame>
      <main className={css.body}>
        <Help />
        <MainSwitch label="AI装修开关" isOn={isStart} onToggle={toggle}>
          {!usesLocalService && ( // which has no such page
            <Anchor component="button" size="sm" onClick={openSettings}>
              AI装修设置
            </Anchor>
          )}
          <RefreshButton onClick={() => void refresh()} />
        </MainSwitch>
        <Tabs
          variant="words"
          defaultValue={AiDecorateTab.BACKGROUND}
          onChange={() => void refresh()}
          keepMounted={false}
        >
          <Tabs.List>
            <Tabs.Tab value={AiDecorateTab.BACKGROUND}>绿幕背景</Tabs.Tab>
            <Tabs.Tab value={AiDecorateTab.GOODS_INFO_CARD}>商品信息卡</Tabs.Tab>
          </Tabs.List>
          <Tabs.Panel value={AiDecorateTab.BACKGROUND}>
            <Rooms />
          </Tabs.Panel>
          <Tabs.Panel value={AiDecorateTab.GOODS_INFO_CARD}>
            <CardMode />
            <Cards />
          </Tabs.Panel>
        </Tabs>
      </main>
    </WindowFrame>
  );
});

function start(): (() => void) | undefined {
  if (!localStore.has(StoreKey.CURRENT_LIVE_DETAIL)) {
    void confirm({ title: "请先选择一场直播", okText: "好的" }).then(closeThis);
    return undefined;
  }
  void decorationStore.open();
  void decorationStore.refresh();
  const heartbeat = setInterval(
    () => sendUsage("mAIDecoratePageHeartBit", decorationStore.chosen),
    HEARTBEAT,
  );
  const refreshing = setInterval(() => void decorationStore.refresh(), REFRESH);
  return () => {
    clearInterval(heartbeat);
    clearInterval(refreshing);
  };
}

function Help() {
  const [isHidden, setHidden] = useStoreValue(localStore, StoreKey.HIDE_AI_DECORATE_DOCUMENT_TIPS);
  if (isHidden) return null;
  return (
    <Notice
      action="查看"
      onAction={() => {
        sendUsage("mAIDecorateHelpOpen");
        openExternal(`${settings.documentsAddress}/decoration`);
      }}
      onClose={() => {
        sendUsage("mAIDecorateHelpClose");
        setHidden(true);
      }}
    >
      如何使用AI装修功能：《Orvessa主播AI装修白皮书》
    </Notice>
  );
}

function openSettings(): void {
  sendUsage("mAIDecorateOpenSettingUrl");
  const { livePlatformAddress, livePlatformPreAddress } = settings;
  const page = new URL(
    "/restful/index/ai/decoration",
    isPre() ? livePlatformPreAddress : livePlatformAddress,
  );
  page.searchParams.set("liveId", textOf(localStore.get(StoreKey.CURRENT_LIVE_ID)));
  openExternal(page.href);
}

const Rooms = observer(function Rooms() {
  const { pictures, chosen, choose } = decorationStore;
  return <Choice {...{ pictures, chosen, choose }} className={css.rooms} empty="暂无可用的背景" />;
});

const Cards = observer(function Cards() {
  const { isStart, cards, chosenCard, chooseCard } = decorationStore;
  return (
    <Switched isOn={isStart}>
      <Choice
        pictures={cards}
        chosen={chosenCard}
        choose={chooseCard}
        className={`${css.rooms} ${css.cards}`}
        empty="暂无可用的信息卡模板"
      />
    </Switched>
  );
});

const Choice = observer(function Choice(props: {
  pictures: readonly RoomPicture[] | undefined;
  chosen: RoomPicture | undefined;
  choose(picture: RoomPicture): void;
  className: string | undefined;
  empty: string;
}) {
  const { pictures, chosen, choose, className, empty } = props;
  const { hasFailed, refresh } = decorationStore;
  if (!pictures && hasFailed)
    return <Failed onRetry={() => void refresh()}>加载失败，请稍后重试</Failed>;
  if (!pictures) return <Loader className={css.waiting} />;
  if (pictures.length === 0) return <Empty sign={ImageIcon}>{empty}</Empty>;
  return (
    <div className={className}>
      {pictures.map((picture) => (
        <UnstyledButton
          key={picture.uniqueKey}
          aria-pressed={picture.uniqueKey === chosen?.uniqueKey}
          onClick={() => choose(picture)}
        >
          <img src={picture.url} alt="" />
          <span className="cut">{picture.title}</span>
        </UnstyledButton>
      ))}
    </div>
  );
});

const CardMode = observer(function CardMode() {
  const { trigger, setTrigger } = decorationStore;
  return (
    <Radio.Group
      className={css.mode}
      aria-label="展示模式"
      value={trigger}
      onChange={(next) => setTrigger(next)}
    >
      <Radio
        value={AiDecorateTriggerType.MARK_AUTO}
        label="跟随商品讲解播放"
        description="自动跟随商品讲解开播"
      />
      <Radio value={AiDecorateTriggerType.HAND_MOVE} label="手动切换" description="手动切换商品" />
    </Radio.Group>
  );
});
