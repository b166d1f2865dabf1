/*
 * Lays out the whole workbench page and decides which state of it is seen. An account that has not
 * settled in gets that page alone; otherwise the header stands above a loader, a failure with
 * retry, or the three columns once the streaming SDK is in the store. Dialogs, the waiting notice,
 * the ending of a live and the guide are mounted beside the columns, each by its own condition.
 * All of it is driven by the stores, so a change there redraws the page without calls between the
 * parts.
 */
import { Button, Loader } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { IN_PLACE_OF_PAGE } from "#platform/desktop/page/overPage.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { LEFT_PANEL_CONTAINER_ID } from "#renderer/base/elementIds.ts";
import { HeaderEntry } from "#renderer/base/tables/liveRoom.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { Failed } from "#renderer/ui/Empty.tsx";
import { UserGuide } from "#renderer/ui/guide/UserGuide.tsx";
import { Grip, Section } from "#renderer/ui/Section.tsx";
import { useKeptHeight } from "#streaming/app/keptHeight.ts";
import { LiveSelectorModals } from "#streaming/app/LiveSelectorModals.tsx";
import { RoomPanels } from "#streaming/app/RoomPanels.tsx";
import { ServiceModule } from "#streaming/app/ServiceModule.tsx";
import { Waiting } from "#streaming/app/Waiting.tsx";
import { AssistantPopover } from "#streaming/diagnostics/AssistantPopover.tsx";
import { DirectorPanel } from "#streaming/direction/DirectorPanel.tsx";
import { Banners } from "#streaming/live/Banners.tsx";
import { DialogModal } from "#streaming/live/DialogModal.tsx";
import { LiveProfile } from "#streaming/live/LiveProfile.tsx";
import { RoomStatusBar } from "#streaming/live/RoomStatusBar.tsx";
import { SettleInPage } from "#streaming/live/settleIn/SettleInPage.tsx";
import { StreamFooter } from "#streaming/live/StreamFooter.tsx";
import { PreviewArea } from "#streaming/preview/PreviewArea.tsx";
import { liveToolbox } from "#streaming/requests/liveToolbox.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { streamSynchronStore } from "#streaming/state/streamSynchronStore.ts";

import css from "#streaming/app/StreamingApp.module.css";

/** The workbench: scenes and tools at the left, the picture in the middle, the room at the right. */
export const StreamingApp = observer(function StreamingApp() {
  const { user, streaming } = useStore();
  const { hasFailed, settle } = pageState;
  // Without an entry for this page the guide is not mounted at all.
  const guides = user.guideConfigs.find(({ pageId }) => pageId === WindowType.STREAMING);
  // Until settle.loaded is true the normal page is drawn, so the settling page doesn't flash up
  // for accounts that turn out not to need it.
  if (settle.loaded && !settle.hasSettled) return <SettleInPage accountId={settle.accountId} />;
  return (
    <div className="window" id="STREAMING">
      <CommonHeader type={WindowType.STREAMING} user={user} onClickCommonHeaderIcon={openEntry} />
      {!streaming.streamSdk ? (
        <div className={css.loading}>
          {/* a host without a name is about to sign in */}
          {hasFailed && user.userNick ? (
            <Failed onRetry={() => void initSdk()}>启动失败</Failed>
          ) : (
            <Loader size="lg" />
          )}
        </div>
      ) : (
        <main className={css.columns}>
          <LeftColumn />
          <div>
            <LiveProfile />
            <PreviewArea />
            <StreamFooter />
            <div className={css.status}>
              <Banners />
              <RoomStatusBar />
            </div>
          </div>
          <div className={css.side} data-guide-target="right-data-container">
            <RoomPanels />
          </div>
        </main>
      )}
      {!streaming.shouldShowPreview && <Ending />}
      <LiveSelectorModals />
      {streamSynchronStore.synchronLoading && <Waiting text="场景同步中..." />}
      <DialogModal />
      <AssistantPopover />
      {guides && (
        <UserGuide
          pageId={WindowType.STREAMING}
          guideConfig={guides}
          showTourGuide={isPre() || !streaming.hasLiveList}
        />
      )}
    </div>
  );
});

/** What stands above and below the sources when all tools are seen. */
const WITHOUT_SOURCES = 510;
/**
 * The larger of 44 percent of the window and what remains after the fixed part. At a height of 800
 * that is 352 against 290, so 352; at 1000 it is 440 against 490, so 490. The second term takes
 * over at about 911.
 */
const roomForSources = () =>
  Math.round(Math.max(innerHeight * 0.44, innerHeight - WITHOUT_SOURCES));

/**
 * The sources get the kept height, or the one computed above until the host drags the grip; the
 * toolbox grows into the rest. useKeptHeight also follows the window's resizing, so no listener is
 * needed here.
 */
function LeftColumn() {
  const { height, ...grip } = useKeptHeight(StoreKey.LAYOUT_LEFT_TOP_HEIGHT, roomForSources);
  return (
    <div id={LEFT_PANEL_CONTAINER_ID} className={css.side}>
      <DirectorPanel height={height} />
      <Grip {...grip} />
      <Section title="直播工具" grow guideTarget="live-toolbox-container">
        <ServiceModule name={MicroModuleName.LIVE_BENCH_COPY_TOOLBOX} client={liveToolbox} />
      </Section>
    </div>
  );
}

/** What became of the live that has just ended. */
const Ending = observer(function Ending() {
  const { streaming, exceptionDetect } = useStore();
  // Tells whether the service offers an ending module. If not, or while the table is still
  // missing, the button at the bottom is the way back to the preview.
  const isThere = pageState.microModules?.[MicroModuleName.LIVE_ENDING];
  return (
    <div className={css.ending} {...IN_PLACE_OF_PAGE}>
      <ServiceModule
        name={MicroModuleName.LIVE_ENDING}
        liveId={streaming.previousLiveDetail?.id}
        properties={{
          reviewData: exceptionDetect.reviewData,
          // Only an explicit false hides the preview; any other value, a missing one included,
          // restores it.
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

/**
 * Just the live manager entry is acted on here; others pass without effect.
 */
function openEntry(entry: HeaderEntry): void {
  if (entry === HeaderEntry.LIVE_MANAGER) pageState.setSelectorVisible(true);
}
