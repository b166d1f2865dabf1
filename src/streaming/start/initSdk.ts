/*
 * Brings the streaming window to a working engine, at its first start and after the loss of the
 * engine's process. Engine and setting requests are started side by side; once the engine is
 * there, the workbench is shown, the scenes are restored and the periodic saving begins. A
 * reconnect ends there, while a first start goes on to the later requests, the global setting and
 * the offer to resume an interrupted live. Errors on this awaited path meet in one catch, which
 * marks the page as failed.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { registerRuntimeAssetsPrepared } from "#renderer/base/registerRuntimeAssetsPrepared.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { configLocalStore, featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { checkValidCamera } from "#streaming/direction/cameras/cameraChecks.tsx";
import { sendEffectPictures } from "#streaming/direction/cameras/effectPictures.ts";
import { missingFileStore } from "#streaming/direction/localFiles/missingFileStore.ts";
import { fitCameras } from "#streaming/sdk/restoreScenes.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { checkTheme } from "#streaming/start/aeroTheme.ts";
import { reportGpuInfo } from "#streaming/start/graphicsCheck.ts";
import { askForStreamSetting, initGlobalSetting } from "#streaming/start/initGlobalSetting.ts";
import { type EngineStart, initStreamSdk } from "#streaming/start/initStreamSdk.ts";
import { offerInterruptedLive } from "#streaming/start/interruptedLive.tsx";
import { initRequest } from "#streaming/start/laterConfig.ts";
import { logStartFailure } from "#streaming/state/logStartFailure.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { streamSynchronStore } from "#streaming/state/streamSynchronStore.ts";

const SAVE_EVERY = 60_000;
/**
 * Kept outside the functions so that the next start can stop the timer of the one before.
 */
let saving: ReturnType<typeof setInterval> | undefined;

/**
 * Starts the engine with the host's scenes, or starts it again after its loss. Never fails: without an
 * engine the host has been told why, and the logs are on their way.
 */
export async function initSdk(start: EngineStart = {}): Promise<void> {
  const store = rootStore();
  const { streaming, user } = store;
  pageState.hasFailed = false;
  const starting = initStreamSdk(streaming, user, start);
  // behind the engine's own questions, which it waits for
  const setting = start.isSdkReconnect ? undefined : askForStreamSetting();
  // The requests may fail while the engine is still starting, when nobody awaits them yet; this
  // handler keeps that from being an unhandled rejection. The promise itself still rejects for
  // initGlobalSetting.
  setting?.catch(() => {}); // told where it is needed
  try {
    const streamSdk = await starting;
    // initStreamSdk answers undefined instead of throwing, so this leads a missing engine into the
    // same catch as the other errors.
    if (!streamSdk) throw new Error("no engine");
    // From here on, an absent setting is what marks a reconnect. showWorkbench has to come first,
    // since it reads the APP_START_TIME that forgetLastStart deletes.
    if (setting) {
      showWorkbench(store, streamSdk);
      forgetLastStart();
    } else streaming.updateGlobalSetting({}); // a host on the air waits for no service
    await streamSdk.restoreSceneCacheOrAutoSource(store.audioSourceStore, start.sceneIndex);
    // Begins only after the restore, so that the timer does not save a state into which the scenes
    // have not come back yet.
    keepScenes(store);
    streamSynchronStore.resetEnableSyncScene();
    streaming.restoreDirectorMode();
    checkValidCamera(setting !== undefined);
    if (!setting) return;
    missingFileStore.look();
    void checkTheme(streamSdk);
    void sendEffectPictures();
    initRequest();
    // Left pending on purpose: offerInterruptedLive starts looking at once and awaits it only
    // before it asks the host.
    const ready = initGlobalSetting(streaming, streamSdk, user, setting).then(() => {
      fitCameras(streamSdk);
      return reportGpuInfo(streaming, streamSdk, user.userId);
    });
    // viewers may be waiting: their live is asked for beside the rest
    await Promise.all([ready, offerInterruptedLive(streaming, ready)]);
  } catch (error) {
    logStartFailure("[streaming]initSdk fail", error);
    pageState.hasFailed = true;
    tellMain(IpcChannel.UPLOAD_SDK_LOG);
  }
}

function showWorkbench({ configHandleStore }: RootStore, streamSdk: StreamSdk): void {
  rendererLogger.info(`Perf_Time_StreamSDKInit_${Math.round(performance.now())}`);
  const appStart = Number(localStore.get(StoreKey.APP_START_TIME));
  // With the program started at 1000, the page at 3000 and the clock now at 8000, this reports
  // 2000 and 7000. Without a stored start nothing is reported.
  if (appStart)
    streamSdk.sendAppStartAndInitSdkTimeLog(
      performance.timeOrigin - appStart,
      Date.now() - appStart,
    );
  // Stored by prepare() in initStreamSdk.ts when the service was asked.
  const beauty = configLocalStore.get(StoreKey.CONFIG_HANDLE_PARAMS);
  if (beauty) void configHandleStore.getConfigurableConfigByQv(beauty);
  streamSdk.sendPvLog(WindowType.STREAMING);
  registerRuntimeAssetsPrepared();
}

function forgetLastStart(): void {
  localStore.delete(StoreKey.APP_START_TIME);
  localStore.setList([
    { key: StoreKey.AUDIO_PLAYER_PLAYING, value: false },
    { key: StoreKey.AUDIO_PLAYER_PLAYING_INDEX, value: -1 },
    { key: StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX, value: "" },
    { key: StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING, value: false },
    { key: StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID, value: undefined },
  ]);
}

/** So that little is lost with the page. */
function keepScenes({ streaming }: RootStore): void {
  // Comes before the check of the switch, so a restart with the switch off also ends the earlier
  // timer.
  clearInterval(saving);
  if (featureSwitchStore.isOn("enableSaveCacheFilePeriodically"))
    saving = setInterval(() => streaming.streamSdk?.saveCacheFile(), SAVE_EVERY);
}
