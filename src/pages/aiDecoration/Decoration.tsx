import { Anchor, Radio, Tabs, UnstyledButton } from "@mantine/core";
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
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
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
  const { isStart, toggle, offered } = decorationStore;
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
          <RefreshButton onClick={() => void offered.refresh()} />
        </MainSwitch>
        <Tabs
          variant="words"
          defaultValue={AiDecorateTab.BACKGROUND}
          onChange={() => void offered.load()}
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
  void decorationStore.offered.load();
  const heartbeat = setInterval(
    () => sendUsage("mAIDecoratePageHeartBit", decorationStore.chosen),
    HEARTBEAT,
  );
  const refreshing = setInterval(() => void decorationStore.offered.load(), REFRESH);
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
  const { chosen, choose } = decorationStore;
  return <Choice of="pictures" {...{ chosen, choose }} empty="暂无可用的背景" />;
});

const Cards = observer(function Cards() {
  const { isStart, chosenCard, chooseCard } = decorationStore;
  return (
    <Switched isOn={isStart}>
      <Choice of="cards" chosen={chosenCard} choose={chooseCard} empty="暂无可用的信息卡模板" />
    </Switched>
  );
});

const kinds = {
  pictures: { className: css.rooms, ratio: 9 / 16 },
  cards: { className: `${css.rooms} ${css.cards}`, ratio: 2 },
} as const;

function Choice(props: {
  of: keyof typeof kinds;
  chosen: RoomPicture | undefined;
  choose(picture: RoomPicture): void;
  empty: string;
}) {
  const { of, chosen, choose, empty } = props;
  const { className, ratio } = kinds[of];
  return (
    <Fetched
      from={decorationStore.offered}
      ghosts={
        <Ghosts count={4} className={className}>
          <GhostBlock ratio={ratio} />
        </Ghosts>
      }
    >
      {({ [of]: pictures }) =>
        pictures.length === 0 ? (
          <Empty sign={ImageIcon}>{empty}</Empty>
        ) : (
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
        )
      }
    </Fetched>
  );
}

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
