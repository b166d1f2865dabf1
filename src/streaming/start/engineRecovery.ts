import { reaction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType } from "#common/linkmic.ts";
import { LiveStartState } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isOnAirSoon, StreamingState } from "#common/streamState.ts";
import { textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { LOG_DIR, writeLocalCacheInfo } from "#renderer/base/jsonFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { isPageClosing } from "#streaming/start/closing.ts";
import { initSdk } from "#streaming/start/initSdk.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";
import { fromSdkSettings, type SdkStreamSettings } from "#streaming/state/streamSettings.ts";

/** In which way the engine stopped answering. */
export const ServerIssueKind = {
  IPC: 0,
  FREEZ: 1,
  LAG: 2,
} as const;
export type ServerIssueKind = (typeof ServerIssueKind)[keyof typeof ServerIssueKind];

/** Two losses so close together are no accident: the host is asked to start the program anew. */
const QUICK_REPEAT = 10_000;

/**
 * Keeps the host on the air: builds the engine again after its loss, and goes on with the push that a
 * page before this one has left. Returns what ends it.
 */
export function registerEngineRecovery(store: RootStore): () => void {
  return reaction(
    () => store.streaming.streamSdk,
    (streamSdk) => {
      if (!streamSdk) return;
      watchLoss(store, streamSdk);
      watchFreezes(store, streamSdk);
      if (!store.streaming.isSdkReconnect) resumeAfterReload(store, streamSdk);
    },
    { fireImmediately: true },
  );
}

function watchLoss(store: RootStore, streamSdk: StreamSdk): void {
  let since = performance.now();
  streamSdk.setServerDisconnectCallback((text: string) => {
    if (isPageClosing()) return;
    sendTrace(streamSdk, "ServerDisconnect", ids(store));
    tellMain(IpcChannel.UPLOAD_SDK_LOG);
    const lived = performance.now() - since;
    rendererLogger.info("[streaming]setServerDisconnectCallback res", text);
    since = performance.now();
    if (lived < QUICK_REPEAT) {
      rendererLogger.info("[streaming]setServerDisconnectCallback time", lived);
      void tellCrash();
    } else void rebuild(store, streamSdk, text);
  });
}

async function rebuild(store: RootStore, old: StreamSdk, text: string): Promise<void> {
  const { streaming, linkmic } = store;
  const lost = (safeJsonParse(text) ?? {}) as { scene_uuid?: string; status?: LiveStartState };
  const index = old.scenes.findIndex(({ uuid }) => uuid === lost.scene_uuid);
  const wasLive = lost.status === LiveStartState.LIVE_STARTED;
  streaming.reloadStartStreamStartTime = Date.now();
  streaming.isSdkReconnect = true;
  old.bridge.UninitYQSdk();
  old.destroy();
  streaming.displayPreview = undefined;
  streaming.displayDirectorOutput = undefined;

  await initSdk({
    sceneIndex: index === -1 ? undefined : index,
    streamingStatus: wasLive ? StreamingState.STREAMING_STARTED : undefined,
    isSdkReconnect: true,
  });
  const { streamSdk } = streaming;
  rendererLogger.info("[streaming]setServerDisconnectCallback status", wasLive, streamSdk !== old);
  if (!streamSdk || streamSdk === old) {
    await tellCrash(); // a push on the lost engine would show nothing
    return;
  }
  const isOver = streamSdk.streamingStatus === StreamingState.STREAMING_STOPPED;
  if (!wasLive || isOver) return; // the host may have paused while the engine was built
  streamSdk.SetLinkMicType(linkmic.linkmicType ?? LinkMicType.NULL);
  await streaming.startStream({ ...lastStart(store), isSdkReconnect: true });
}

async function tellCrash(): Promise<void> {
  await confirm({
    title: "系统崩溃提醒",
    content: "系统检测到应用崩溃，请重新启动",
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
  if (isOnAirSoon(localStore.get(StoreKey.CURRENT_STREAMING_STATUS))) {
    streamSdk.streamingStatus = StreamingState.STREAMING_STARTED;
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
    void streaming.startStream({ ...lastStart(store), isMainReconnect: true });
  }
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

/** What the running push was started with. */
const lastStart = ({ user, streaming }: RootStore) => ({
  anchorLevel: user.anchorLevel,
  useSelfRtmp: streaming.globalSetting.useSelfRtmp,
  extInfo: textOf(localStore.get(StoreKey.CURRENT_LIVE_EXT_INFO)) || undefined,
});

const ids = ({ user, streaming }: RootStore) => ({
  userId: user.userId,
  liveId: streaming.currentLiveDetail?.id,
});
