import { reaction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { LOG_DIR, writeLocalCacheInfo } from "#renderer/base/jsonFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { noticeMissedMessages } from "#streaming/live/missedMessages.ts";
import { lookForAskedRoom } from "#streaming/live/session/openRoom.ts";
import { startReports } from "#streaming/live/session/startReports.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { isPageClosing } from "#streaming/start/closing.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import { engineFailures } from "#streaming/state/engineFailure.ts";
import { onAir } from "#streaming/state/onAir.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";
import { fromSdkSettings, type SdkStreamSettings } from "#streaming/state/streamSettings.ts";

/** In which way the engine stopped answering. */
export const ServerIssueKind = {
  IPC: 0,
  FREEZ: 1,
  LAG: 2,
} as const;
export type ServerIssueKind = (typeof ServerIssueKind)[keyof typeof ServerIssueKind];

/**
 * Keeps the workbench whole: builds it again over the next engine after a loss, and takes over what a page before
 * this one has left. Main keeps the stream meanwhile. Returns what ends it.
 */
export function registerEngineRecovery(store: RootStore): () => void {
  return reaction(
    () => store.streaming.streamSdk,
    (streamSdk) => {
      if (!streamSdk) return;
      watchLoss(store, streamSdk);
      watchFreezes(store, streamSdk);
      if (!isSdkReconnect) resumeAfterReload(store, streamSdk);
    },
    { fireImmediately: true },
  );
}

/** This page has lost an engine: whatever runs is its own, not an earlier page's. */
let isSdkReconnect = false;

/** What is built works with whichever engine runs when it is done. */
let isBuilding = false;

function watchLoss(store: RootStore, streamSdk: StreamSdk): void {
  streamSdk.setServerDisconnectCallback((text: string) => {
    if (isPageClosing()) return;
    sendTrace(streamSdk, "ServerDisconnect", ids(store));
    tellMain(IpcChannel.UPLOAD_SDK_LOG);
    rendererLogger.info("[streaming]setServerDisconnectCallback res", text);
    if (isBuilding) return;
    isBuilding = true;
    void rebuild(store, streamSdk, text).finally(() => {
      isBuilding = false;
    });
  });
}

async function rebuild(store: RootStore, old: StreamSdk, text: string): Promise<void> {
  const { streaming, linkmic } = store;
  const lost = (safeJsonParse(text) ?? {}) as { scene_uuid?: string };
  const index = old.scenes.findIndex(({ uuid }) => uuid === lost.scene_uuid);
  startReports.reloadStartStreamStartTime = Date.now();
  isSdkReconnect = true;
  old.bridge.UninitYQSdk();
  old.destroy();
  streaming.setDisplayPreview(undefined);

  await initSdk({ sceneIndex: index === -1 ? undefined : index, isSdkReconnect: true });
  const { streamSdk } = streaming;
  rendererLogger.info("[streaming]setServerDisconnectCallback status", streamSdk !== old);
  if (!streamSdk || streamSdk === old) {
    await tellCrash(); // the window would show nothing
    return;
  }
  streamSdk.SetLinkMicType(linkmic.linkmicType ?? LinkMicType.NULL);
  onAir.happened({ what: "back", after: "engine" });
}

async function tellCrash(): Promise<void> {
  await confirm({
    title: "系统崩溃提醒",
    content: engineFailures["works no more"],
    okText: "重启",
  });
  tellMain(IpcChannel.APP_RELAUNCH);
}

/** For an engine that reports it. Ours does not: main itself ends one that hangs, and the next goes on. */
function watchFreezes(store: RootStore, streamSdk: StreamSdk): void {
  streamSdk.SetServerFreezeCallback((text: string) => {
    const record = safeJsonParse(text) as
      | { freeze_type?: ServerIssueKind; agr1?: string }
      | undefined;
    rendererLogger.info("[streaming]SetServerFreezeCallback res", text);
    if (!record) return;
    const { freeze_type: kind, agr1 = "", ...details } = record;
    sendTrace(streamSdk, agr1, { ...details, ...ids(store) }, "Page_Trace_Anchor_PerfMonitor");
    if (kind !== ServerIssueKind.IPC && kind !== ServerIssueKind.FREEZ) return;
    rendererLogger.info("[streaming]SetServerFreezeCallback KillServerProcess");
    streamSdk.KillServerProcess();
  });
}

/** The page before this one was closed or has crashed, perhaps in the middle of a live. */
function resumeAfterReload(store: RootStore, streamSdk: StreamSdk): void {
  const { streaming } = store;
  localStore.set(StoreKey.RECORD_STATUS, streamSdk.getLiveRecorderInfo()?.RecordStatus);
  const live = localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
  if (live) streaming.setCurrentLiveDetail(live);
  if (onAir.isWanted) {
    const hotStream = localStore.get(StoreKey.HOT_STREAM_URL);
    if (hotStream) {
      streamSdk.isStartHotStream = true;
      streaming
        .getHotStreamInfo(hotStream, true)
        .catch((error: unknown) => rendererLogger.info("[streaming]hot stream", error));
    }
    const setting: Partial<SdkStreamSettings> = localStore.get(StoreKey.USER_STREAM_SETTING) ?? {};
    const allowedIncomingCall = localStore.isOn(StoreKey.ALLOWED_INCOMING_CALL);
    streaming.updateGlobalSetting({ ...fromSdkSettings(setting), allowedIncomingCall });
    onAir.happened({ what: "back", after: "page" });
    void noticeMissedMessages(); // before this page can hear any
  } else if (live) lookForAskedRoom(live);
  reportReload(store, streamSdk);
}

function reportReload(store: RootStore, streamSdk: StreamSdk): void {
  const reloaded = localStore.get(StoreKey.MAIN_CRASH_RELOAD_START_TIME);
  if (reloaded === undefined) return;
  if (typeof reloaded === "number") {
    const costTime = Date.now() - reloaded;
    rendererLogger.info("[streaming]mainCrashReloadCostTime", costTime);
    sendTrace(streamSdk, "MainCrashReloadCostTime", { costTime, ...ids(store) });
    writeLocalCacheInfo(`${LOG_DIR}/crashinfo.json`, { mainCrashReloadCostTime: costTime });
  }
  localStore.delete(StoreKey.MAIN_CRASH_RELOAD_START_TIME);
  streamSdk.saveCacheFile();
}

const ids = ({ user, streaming }: RootStore) => ({
  userId: user.userId,
  liveId: streaming.currentLiveDetail?.id,
});
