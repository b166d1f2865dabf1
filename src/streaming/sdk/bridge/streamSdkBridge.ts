/*
 * Gives the window one object through which it starts and steers the engine. Many operations come
 * from the lists handed to `bridgeOver`; the class adds those that need parsing, a registered
 * callback or usage tracking. The constructor configures the engine, restores or starts it, and
 * sets `nativeIns` only after success, so methods that go through `this.nativeIns?.` do nothing
 * after a failed start. Callbacks sit in the shared `callbackRegistry` under keys, and
 * `RegisterGlobalCallback` connects the engine's events to it.
 */
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { type Client, clientCallbacks } from "#platform/media/client/openClient.ts";
import type { StartOutcome } from "#platform/media/client/operations/start.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore, sdkConfigStore } from "#renderer/base/stores.ts";
import {
  type Callback,
  callbackRegistry,
  type CallbackOptions,
} from "#streaming/sdk/bridge/callbackRegistry.ts";
import { type DevicePowers, devicePowersOf } from "#streaming/sdk/bridge/computingPower.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";
import type { SceneBridge } from "#streaming/sdk/bridge/sceneBridge.ts";
import type { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";
import {
  configureEngine,
  type PowerInfo,
  type StreamSdkInitConfig,
} from "#streaming/sdk/bridge/startConfiguration.ts";
import { UsageTracking } from "#streaming/sdk/bridge/usageTracking.ts";

/**
 * `listenToEngine` relies on the two names under `parsed`: it takes their reports as objects,
 * while it parses the JSON text of other callbacks itself. Moving a name into or out of that list
 * changes what its listener receives.
 */
const ClientOperations = bridgeOver<Client>()({
  forward: [
    "GoOnAir",
    "EndLive",
    "StartStream",
    "MoveStream",
    "StopStream",
    "SetServerLocalTimeMsGap",
    "CheckOnStreaming",
    "StartPureStream",
    "StopPureStream",
    "CoverProgramme",
    "SetStreamSettings",
    "MediaSwitch",
    "SetProgramMode",
    "Transition",
    "SetCurrentScene",
    "GetCurrentScene",
    "GetOutputScene",
    "CopyTransform",
    "LoadCacheFile",
    "RestoreCacheFile",
    "RestoreVolControl",
    "GetExternValue",
    "SaveExternValue",
    "DetectMissingFiles",
    "BatchUpdateFilePaths",
    "AeroEnabled",
    "IsOpenclSupported",
    "InputTypeValid",
    "GetDesktopChoice",
    "GetPCBasicInfo",
    "PreventScreenLock",
    "GetHighestMemoryConsumingProcess",
    "GetLiveRoomStats",
    "StartExceptionDetect",
    "GetExceptionDetectResult",
    "GetNetWorkState",
    "StartBeforeLiveDetect",
    "StopBeforeLiveDetect",
    "SetRtcVideoAlgLevel",
    "ReadFilm",
    "MakeSmallerFilm",
    "CallButtonAction",
    "StartShowGift",
    "SetGiftShowWindowNum",
    "SetGiftPos",
    "BackRenderProcessInit",
    "BackRenderProcessUninit",
    "NativeRenderStart",
    "NativeRenderUpdate",
    "NativeRenderEnd",
    "LinkMicInitRoom",
    "LinkMicUpdatePkInfo",
    "LinkMicInviteUser",
    "LinkMicAnswerCall",
    "LinkMicCancelCall",
    "LinkMicIsInRoom",
    "LinkMicMuteSelf",
    "LinkMicMuteRemote",
    "LinkMicKickUser",
    "LinkMicLeaveRoom",
    "LinkMicReleaseRoom",
    "LinkMicReconnectRoom",
    "LinkMicUpdateLayout",
    "LinkMicRegisterVideoFrameSource",
    "LinkMicRemoveVideoFrameSource",
    "LinkMicUpdateUserTracksMask",
    "SetAudioPlayoutEnable",
    "SetAudioPlayoutText",
    "SetAudioPlayoutVolume",
    "SetAudioPlayoutRate",
    "SetAudioPlayoutPitch",
    "GetAllAudioSettings",
    "SetAllAudioSettings",
    "AiCopilotGetSnapShot",
    "AiCopilotGetSettings",
    "AiCopilotSetSettings",
    "EnableVideoThreadLog",
    "GetRecordInfo",
    "SetRecordInfo",
    "StartRecord",
    "StopRecord",
    "InstallFonts",
    "UpdateFontList",
    "SetDrawSpacingHelper",
    "AsynFFmpegSeparateAudio",
    "SetServerDisconnectCallback",
    "KillServerProcess",
    "ExitServer",
  ],
  callbacks: clientCallbacks,
  parsed: ["SetStreamStateCallback", "SetRtcQvrtMessageCallback"],
  absent: [
    // other machines' concerns
    "SetAppInfo",
    "SetAeroEnabled",
    "GetScreenColor",
    "CheckDeviceAbility",
    "BackRenderProcessSetRenderScene",
    "BackRenderProcessOpenDebug",
    "GetVolControlBeforeRegisCallBack",
    "SetLinkMicType",
    "SetServerFreezeCallback",
    "SetLycAntiPiracyServiceEnable",
    "SetLycInitAntiHangUpEnable",
    // nothing here recognises goods or words in the running live: there is nothing to set, and none to stop
    "SetTerminalAIConfig",
    "TerminalAIStopStream",
    // picture and sound count by one clock, so they cannot drift apart
    "SyncAudioVideo",
    // the watch over a live runs by itself
    "CallExceptionDetect",
  ],
});

/**
 * Keyed by the `ret` of a failed start. -303 and -203 have texts of their own; a value without an
 * entry, such as -1, gets `START_FAILURE`.
 */
const startFailures: Readonly<Record<number, string>> = {
  [-303]: "检测到您的显卡设备不兼容，请您先更新显卡驱动",
  [-203]: "检测到您的显卡驱动频繁崩溃，请您先更新显卡驱动",
};
export const START_FAILURE = "应用启动失败，请前往官网下载新版本或更新系统重试";

/** The window's way to the engine itself. Making it starts the engine, or finds the running one. */
export class StreamSdkBridge extends ClientOperations {
  readonly #usage = new UsageTracking();

  /**
   * Does not throw when the engine fails to start: the failure goes to the log and to `showError`,
   * and the caller still gets an object.
   */
  constructor(
    config: StreamSdkInitConfig,
    extra: object,
    showError: (text: string, seconds: number) => void,
  ) {
    super();
    // Comes before `#start` whether the engine is restored or started afresh, so its settings have
    // been handed over by the time it is asked to run.
    configureEngine(config, extra);
    const { ret, error_msg } = this.#start(config);
    rendererLogger.info("[StreamSdk]InitOvliveSdk result", ret);
    // Zero and above count as success. Returning here leaves the address of an earlier start in
    // the store and `nativeIns` unset.
    if (ret < 0) {
      rendererLogger.error("[StreamSdk]not started", ret, error_msg);
      showError(startFailures[ret] ?? START_FAILURE, 0);
      return;
    }
    // Done at the first successful start only: the mark is stored, and later starts that find it
    // leave the feature switch as it is.
    if (!localStore.isOn(StoreKey.REMOVE_YQ_REGEDIT)) {
      localStore.set(StoreKey.REMOVE_YQ_REGEDIT, true);
      if (featureSwitchStore.get("permitQVRemoveYQReg")) {
        featureSwitchStore.set("permitQVRemoveYQReg", false);
      }
    }
    // After a success `error_msg` carries the engine's address, not an error. `#start` reads it
    // back when the page returns after a crash.
    localStore.set(StoreKey.OVLIVESDK_URI, error_msg);
    this.nativeIns = client;
    // The registry has no client of its own. With this function, set only after a successful
    // start, it can have the engine drop callbacks too.
    callbackRegistry.removeNativeCallbackFunc = (keys) => client.RemoveCallback(keys);
  }

  /**
   * Tries the running engine first if the page has come back and an address is stored, and
   * otherwise starts one. A failed restore is not reported to the caller; it falls through to a
   * fresh start, whose outcome then counts.
   */
  #start({ isMainReconnect, isSdkReconnect, userId }: StreamSdkInitConfig): StartOutcome {
    const address = localStore.get(StoreKey.OVLIVESDK_URI);
    if (isMainReconnect && address) {
      const outcome = client.RestoreOvliveSdk(address);
      rendererLogger.info("[StreamSdk]RestoreOvliveSdk result", outcome.ret);
      if (outcome.ret >= 0) {
        // Tells a restored engine from a new one for those who read the store later; set only on
        // this path.
        localStore.set(StoreKey.IS_RESTORE_OVLIVESDK, true);
        return outcome;
      }
    }
    const outcome = client.InitOvliveSdk(Boolean(isSdkReconnect));
    // Comes before the constructor looks at `ret`, so the user is known to usage tracking even if
    // the start failed.
    this.InitYQSdk(userId);
    return outcome;
  }

  /** From now on the engine's events reach the functions that are registered for them. */
  RegisterGlobalCallback(): void {
    // The engine gets a single function for its events; `dispatch` finds the registered one from
    // the text. Without a started engine this does nothing.
    this.nativeIns?.RegisterGlobalCallback((text) => callbackRegistry.dispatch(text));
  }

  /** The engine is part of this program. */
  GetPackageNodeovlivesdkVersion(): string {
    return appInfo.version;
  }

  GetKRNForPCVersion(): string {
    return "0.0.0";
  }

  /** JSON text of a list; also before the start. */
  GetGPUAdapterInfo(selection: Parameters<Client["GetGPUAdapterInfo"]>[0]): string {
    // `nativeIns` may still be unset at that point, so the shared `client` is asked directly.
    return client.GetGPUAdapterInfo(selection);
  }

  /** By what the service knows of such machines; nothing when it does not know this one. */
  GetDevicePowersInfo(): DevicePowers | undefined {
    // Written by `ratePower`, which may have run at an earlier start. The ratings are withheld
    // while `nativeIns` is unset, even if they are stored.
    const rated = sdkConfigStore.get("powerConfig") as PowerInfo | undefined;
    return this.nativeIns && rated && devicePowersOf(rated);
  }

  SetPushInfo(info: object): void {
    this.nativeIns?.SetPushInfo(JSON.stringify(info));
  }

  GetStreamSettings(): Readonly<Record<string, unknown>> {
    // The settings are JSON text inside the returned record. Without an engine, or with text that
    // yields nothing, the caller gets an empty object.
    const text = this.nativeIns?.GetStreamSettings().StreamSettings;
    return (safeJsonParse(text) as Record<string, unknown> | undefined) ?? {};
  }

  RemoveScene(scene: SceneBridge): void {
    // The engine removes the scene while its native object is still held; the wrapper is released
    // afterwards, and also when it has no native object.
    if (scene.nativeIns) this.nativeIns?.RemoveScene(scene.nativeIns);
    scene.Release();
  }

  EnumSourceFilterTypes(source: SourceBridge): string | undefined {
    // Needs both native objects and gives undefined if either is missing. The type is asked of the
    // native source itself.
    return (
      source.nativeIns &&
      this.nativeIns?.EnumSourceFilterTypes(source.nativeIns, source.nativeIns.Type())
    );
  }

  SaveCacheFile(): void {
    rendererLogger.info("[StreamSdk]SaveCacheFile start");
    this.nativeIns?.SaveCacheFile();
    rendererLogger.info("[StreamSdk]SaveCacheFile end");
  }

  ClipraVerifySnapshot(item: unknown, from: unknown): void {
    this.nativeIns?.ClipraVerifySnapshot(Number(item), Number(from));
  }

  SetClipraVerifySnapshotEnable(
    enable: boolean,
    callback: Callback,
    options?: CallbackOptions,
  ): void {
    // Registered before the engine is told, so that a report sent during the call already finds
    // its function. The engine gets the same key.
    const key = register(NativeCallbackType.CLIPRA_VERIFY_SNAPSHOT, callback, options);
    this.nativeIns?.SetClipraVerifySnapshotEnable(enable, callback, key);
  }

  /**
   * Without a callback nothing is registered and the key is undefined, but the engine still gets
   * the action and a fresh `owner`.
   */
  CallLiveAction(action: string, callback?: Callback, options?: CallbackOptions): void {
    const type = NativeCallbackType.BEFORE_LIVE_DETECT_ACTION;
    const owner = crypto.randomUUID(); // several may be under way, and each hears its own end
    // `owner` goes into the key, so two calls with the same `options.key` are still told apart.
    const key = callback && callbackRegistry.generateKey(options?.key, type, owner);
    if (callback && key) callbackRegistry.registerCallback(callback, { ...options, key });
    this.nativeIns?.CallLiveAction(action, callback, key, owner);
  }

  DestroyTerminalAI(): void {}

  /** Nothing ends: the next engine has the same programme, with what the host changes until then. */
  Destroy(): void {}

  InitYQSdk(userId: string): void {
    // Also called by `#start`. Calling it again just replaces the user for the events that follow.
    this.#usage.start(userId);
  }

  UninitYQSdk(): void {
    this.#usage.stop();
  }

  YQSdkServerExit(): void {
    // Has the same effect as `UninitYQSdk`: events are dropped from here on until `InitYQSdk`
    // names a user again.
    this.#usage.stop();
  }

  GetYqdid(): { yqdid?: string } {
    // An empty object while no user is set; otherwise the stored id, which is made and stored at
    // the first request.
    return this.#usage.device;
  }

  /** There is no registry here that an earlier program has written to. */
  RemoveYQRegedit(): void {}

  YQStatQuickCommit(event: string): void {
    this.#usage.send("StatQuickCommit", event);
  }

  YQPageButtonClicked(event: string): void {
    this.#usage.send("PageButtonClicked", event);
  }

  YQOriginalEvent(event: string): void {
    this.#usage.send("OriginalEvent", event);
  }

  YQPageAppear(page: string): void {
    this.#usage.send("PageAppear", page);
  }

  YQPageDisAppear(page: string): void {
    this.#usage.send("PageDisAppear", page);
  }
}

/**
 * Files a callback under a key made from its type and the caller's own key, and returns it for the
 * engine. The made key is spread in last, so it replaces `options.key`.
 */
function register(
  type: NativeCallbackType,
  callback: Callback,
  options: CallbackOptions = {},
): string {
  const key = callbackRegistry.generateKey(options.key, type);
  callbackRegistry.registerCallback(callback, { ...options, key });
  return key;
}

/** For records whose `ret` may be true or the text "true". */
export function isDone(outcome: { readonly ret?: unknown } | undefined): boolean {
  // A missing outcome counts as not done, and so does a numeric `ret` such as 0; this is not the
  // test for a `StartOutcome`, where 0 and above mean success.
  return isSameString(outcome?.ret, true);
}
