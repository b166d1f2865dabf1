import { Button, Loader } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { LEFT_PANEL_CONTAINER_ID } from "#renderer/base/elementIds.ts";
import { localStore } from "#renderer/base/stores.ts";
import { HeaderEntry } from "#renderer/base/tables/liveRoom.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Grip, Section } from "#renderer/ui/Section.tsx";
import cup from "#streaming/app/cup.svg";
import { LiveSelectorModals } from "#streaming/app/LiveSelectorModals.tsx";
import { pageState } from "#streaming/app/pageState.ts";
import { PreviewArea } from "#streaming/app/preview/PreviewArea.tsx";
import { useStore } from "#streaming/app/rootStore.tsx";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { offerSharedData } from "#streaming/app/sharedData.ts";
import { useWorkbenchStart } from "#streaming/app/start/useWorkbenchStart.ts";
import { DirectorPanel } from "#streaming/direction/DirectorPanel.tsx";
import { DialogModal } from "#streaming/live/DialogModal.tsx";
import { LiveProfile } from "#streaming/live/LiveProfile.tsx";
import { RoomStatusBar } from "#streaming/live/RoomStatusBar.tsx";
import { SettleInPage } from "#streaming/live/SettleInPage.tsx";
import { StreamFooter } from "#streaming/live/StreamFooter.tsx";

import css from "#streaming/app/StreamingApp.module.css";

/** The workbench: scenes and tools at the left, the picture in the middle, the room at the right. */
export const StreamingApp = observer(function StreamingApp() {
  useWorkbenchStart();
  const { user, streaming } = useStore();
  const { isLoading, settle } = pageState;
  useEffect(() => offerSharedData(streaming), [streaming]);
  if (settle.loaded && !settle.hasSettled) return <SettleInPage accountId={settle.accountId} />;
  return (
    <div className="window" id="STREAMING">
      <CommonHeader type={WindowType.STREAMING} user={user} onClickCommonHeaderIcon={openEntry} />
      {isLoading && !streaming.streamSdk ? (
        <div className={css.loading}>
          <Loader size="lg" />
        </div>
      ) : (
        <main className={css.columns}>
          <LeftColumn />
          <div>
            <LiveProfile />
            <PreviewArea />
            <StreamFooter />
            <RoomStatusBar />
          </div>
          <RightColumn />
        </main>
      )}
      {!streaming.shouldShowPreview && <Ending />}
      <LiveSelectorModals />
      <DialogModal />
    </div>
  );
});

const LEAST = 200;
const MOST = 700;

/** A height that the host sets by a grip and finds again after a restart. */
function useKeptHeight(key: StoreKey, first: number) {
  const [height, setHeight] = useState(() => localStore.get<number>(key) ?? first);
  return {
    height,
    onMove: (down: number) =>
      setHeight((last) => Math.min(MOST, Math.max(LEAST, Math.round(last + down)))),
    onEnd: () => {
      if (localStore.get(key) !== height) localStore.set(key, height);
    },
  };
}

function LeftColumn() {
  const { height, ...grip } = useKeptHeight(StoreKey.LAYOUT_LEFT_TOP_HEIGHT, 400);
  return (
    <div id={LEFT_PANEL_CONTAINER_ID} className={css.side}>
      <DirectorPanel height={height} />
      <Grip {...grip} />
      <Section title="直播工具" grow>
        <ServiceModule name={MicroModuleName.LIVE_BENCH_COPY_TOOLBOX} />
      </Section>
    </div>
  );
}

const RightColumn = observer(function RightColumn() {
  const { streaming } = useStore();
  if (!streaming.currentLiveDetail)
    return (
      <div className={css.side}>
        <Section title="互动消息" grow>
          <Empty picture={<img src={cup} alt="" />}>未选择场次或直播已结束</Empty>
        </Section>
      </div>
    );
  return <Room />;
});

function Room() {
  const { height, ...grip } = useKeptHeight(StoreKey.LAYOUT_RIGHT_TOP_HEIGHT, 250);
  return (
    <div className={css.side}>
      <Section title="活跃用户" height={height}>
        <ServiceModule name={MicroModuleName.LIVE_ACTIVE_USER} />
      </Section>
      <Grip {...grip} />
      <Section title="互动消息" grow>
        <ServiceModule name={MicroModuleName.LIVE_NEW_COMMENT} />
      </Section>
    </div>
  );
}

/** What became of the live that has just ended. */
const Ending = observer(function Ending() {
  const { streaming, exceptionDetect } = useStore();
  const isThere = pageState.microModules?.[MicroModuleName.LIVE_ENDING];
  return (
    <div className={css.ending}>
      <ServiceModule
        name={MicroModuleName.LIVE_ENDING}
        liveId={streaming.previousLiveDetail?.id}
        properties={{
          reviewData: exceptionDetect.reviewData,
          close: (shown: unknown) => {
            if (shown === false) streaming.shouldHidePreview();
            else streaming.shouldRestorePreview();
          },
        }}
      />
      {!isThere && <Button onClick={streaming.shouldRestorePreview}>返回</Button>}
    </div>
  );
});

function openEntry(entry: HeaderEntry): void {
  if (entry === HeaderEntry.LIVE_MANAGER) pageState.setSelectorVisible(true);
}
