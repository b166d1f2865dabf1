/*
 * Keeps the engine, messages, materials and goods windows in step with the current live. One MobX
 * reaction watches the live and the engine together and decides whether a change needs the full
 * setup or only the bookkeeping by id; a second one sets the shape again when pushing stops. The
 * setup starts its service requests without waiting for them, and what finishes late checks that
 * its live is still current before it touches the page or the engine.
 */
import { reaction } from "mobx";

import type { LiveDetail } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { versionGreater } from "#common/version.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { subscribeLiveTopic } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { restoreAudioPlayoutSettings } from "#streaming/audio/audioPlayoutControl.ts";
import { beginExceptionsOf } from "#streaming/diagnostics/duringLiveDetect.ts";
import { closeGoodsOfOthers } from "#streaming/direction/goods/commodityWindows.ts";
import { closeFooterSurveys } from "#streaming/live/footerSurveys.ts";
import { noticeMissedMessages } from "#streaming/live/missedMessages.ts";
import { logChosenLive } from "#streaming/live/operationTimes.ts";
import { liveMessages } from "#streaming/live/pushMessages.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { checkHasLiveList } from "#streaming/start/liveList.ts";
import { loadModules } from "#streaming/start/serviceModules.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { pageState } from "#streaming/state/pageState.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

/** Does what each live needs when it comes or changes. Returns what ends it. */
export function followCurrentLive(store: RootStore): () => void {
  const { streaming } = store;
  // Id of the last live that was seen together with an engine. It outlasts a time without a live:
  // going from 1 to none to 2 still closes the surveys of 1, while going back to 1 leaves them.
  let known: string | undefined;
  // a running stream keeps its shape: another one that the live has got meanwhile is the picture's from its end on
  const endShape = reaction(
    () => onAir.isPushing,
    (isPushing) => {
      const { currentLiveDetail: live, streamSdk } = streaming;
      if (!isPushing && live)
        streamSdk?.setStreamSettings({ IsLandscape: isSameString(live.landscape, true) });
    },
  );
  const endWork = reaction(
    () => [streaming.currentLiveDetail, streaming.streamSdk] as const,
    ([live, streamSdk], before) => {
      // the last of his lives may have ended: then the next step is a new one
      if (before?.[0] && !live) void checkHasLiveList(streaming);
      // Either may come first. The reaction runs again when the other arrives, and as there was no
      // engine before, that run is not taken for a replacement and does the full setup.
      if (!live || !streamSdk) return;
      if (known !== undefined && known !== live.id) closeFooterSurveys();
      known = live.id;
      beginExceptionsOf(live.id);
      closeGoodsOfOthers(live.id);
      // Asked before the condition below and not within it, so that the mark of a refresh is taken
      // even when the engine was replaced in the same step and cannot silence a later change by
      // the host.
      const isFresh = streaming.takeLiveDetailUpdate();
      // with an engine that takes a lost one's place nothing of the live's work was lost
      const isReplaced = before?.[1] !== undefined && streamSdk !== before[1];
      if (!isFresh && !isReplaced) applyCurrentLive(store, live, streamSdk);
    },
    { fireImmediately: true },
  );
  return () => {
    endShape();
    endWork();
  };
}

/**
 * Runs for a changed detail of the same live too, so each step here must bear being repeated. The
 * requests are not awaited: a slow or failing service does not hold up the shape or the voice.
 */
function applyCurrentLive(store: RootStore, live: LiveDetail, streamSdk: StreamSdk): void {
  const { material } = store;
  void askForRewards(store, live.id);
  void hearMessages(live);
  void material.initAtmosphereMaterialInfo(live.id);
  material.loopProductInfoCard(live.id);
  restoreVoice(store, streamSdk);
  // Leaves the shape and the stream info of the running engine as they are; the steps above are
  // still done.
  if (localStore.isOn(StoreKey.IS_RESTORE_OVLIVESDK)) return; // it streams already
  const isWide = isSameString(live.landscape, true);
  if (
    streamSdk.checkIsStreaming() &&
    isWide !== isSameString(streamSdk.getStreamSettings()["IsLandscape"], true)
  )
    toast.info("直播中不能切换横竖屏，将在下次开始推流时生效");
  // Set even while streaming, after the notice: a running engine may not take it, and
  // followCurrentLive then repeats it once pushing ends.
  streamSdk.setStreamSettings({ IsLandscape: isWide });
  // Waits for an idle moment of the page, but is due after three seconds even if it stays busy.
  requestIdleCallback(() => tellEngine(store, live, streamSdk), { timeout: 3000 });
}

function tellEngine(
  { streaming, schemaStore }: RootStore,
  live: LiveDetail,
  streamSdk: StreamSdk,
): void {
  // The host may have switched lives or the engine may have been replaced since this was queued.
  // Without the check the id of the former live could overwrite that of the new one.
  if (streaming.currentLiveDetail?.id !== live.id || streaming.streamSdk !== streamSdk) return;
  const { globalSetting, hotStreamMainSupportInfo, encryptProtocol } = streaming;
  streamSdk.setStreamInfo(live.id, globalSetting, hotStreamMainSupportInfo, encryptProtocol);
  logChosenLive(live.id, schemaStore);
}

/**
 * Catches its own failure, as the caller drops the promise and a rejection would go unhandled.
 */
async function hearMessages({ topic }: LiveDetail): Promise<void> {
  try {
    await subscribeLiveTopic(topic, liveMessages, noticeMissedMessages);
  } catch (error) {
    rendererLogger.info("[streaming]no messages of the live", error);
  }
}

async function askForRewards({ streaming, user }: RootStore, liveId: string): Promise<void> {
  try {
    const { pcgEnabled, contributionEverEnabled } = await liveRoomApi.fetchLiveDetail({ liveId });
    // With a slow answer for live 1 arriving after the switch to live 2, the reward of 1 would
    // otherwise be shown for 2.
    if (streaming.currentLiveDetail?.id !== liveId) return; // the host has gone on to another
    pageState.setShowReward(
      isSameString(pcgEnabled, true) || isSameString(contributionEverEnabled, true),
    );
    if (pageState.showReward) await loadModules(user.userId);
  } catch (error) {
    rendererLogger.info("[streaming]live detail fail", error);
  }
}

/** Once a run, for hosts up to the level to which reading messages aloud is offered. */
function restoreVoice({ user, audioPlayout }: RootStore, streamSdk: StreamSdk): void {
  const limit = audioPlayout.getMaxAnchorLevel();
  // No limit, or a limit of zero, offers it to everybody.
  const isOffered = !limit || !versionGreater(user.anchorLevel, String(limit));
  const isOn =
    localStore.isOn(StoreKey.ENABLE_AUDIO_PLAYOUT) &&
    localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE);
  if (!isOffered || !isOn || localStore.isOn(StoreKey.AUDIO_PLAYOUT_UPDATE)) return;
  restoreAudioPlayoutSettings(streamSdk);
  // Marked only after the restore has returned; if that throws, the next setup tries again.
  localStore.set(StoreKey.AUDIO_PLAYOUT_UPDATE, true);
}
