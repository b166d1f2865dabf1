import { DeviceAbility } from "#common/deviceAbility.ts";
import { BEAUTY_FILTER } from "#common/filterTypes.ts";
import type { Resolution } from "#common/resolution.ts";
import { SourceType } from "#common/sourceType.ts";
import { BACKGROUND_MUSIC_SOURCE_NAME, INVISIBLE_SOURCE_MARK } from "#common/specialSources.ts";
import type { StopStreamReason } from "#common/stopStreamReason.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { isSameString, textOf } from "#common/textForm.ts";
import type { VideoEncoderType } from "#common/videoEncoderType.ts";
import { WindowType } from "#common/windowType.ts";
import type { Callback, CallbackOptions } from "#engine/bridge/callbackRegistry.ts";
import type { StreamSdkInitConfig } from "#engine/bridge/startConfiguration.ts";
import { isDone, StreamSdkBridge } from "#engine/bridge/streamSdkBridge.ts";
import { listenToEngine } from "#engine/engineCallbacks.ts";
import { EngineOperations } from "#engine/engineOperations.ts";
import { reportLayout } from "#engine/layoutReport.ts";
import type { Display } from "#engine/models/display.ts";
import { Scene } from "#engine/models/scene.ts";
import type { Source } from "#engine/models/source.ts";
import type { VolControl } from "#engine/models/volControl.ts";
import type { StateDetails, StreamStateReport } from "#engine/pushState.ts";
import {
  findPushAddress,
  pushInfoOf,
  type PushInfo,
  takePureState,
  takeState,
} from "#engine/pushStream.ts";
import {
  restoreSceneList,
  restoreScenes,
  restoreSounds,
  restoreSource,
} from "#engine/restoreScenes.ts";
import {
  followRoomStatus,
  type LiveRoomStats,
  sendDecoration,
  sendPerformance,
} from "#engine/roomStatistics.ts";
import type { EngineServices, SceneStore } from "#engine/services.ts";
import {
  ACTIVE_PAGE,
  basicLogInfo,
  currentLive,
  loginId,
  pushFeature,
  sendPcBasicLog,
  sendPureLog,
  sendPvLog,
  sendStreamActionLog,
  sendTrace,
  type UsageEvent,
} from "#engine/usageReports.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import type { SourceEntry } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import type { SceneCache } from "#platform/media/client/sceneCache.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";

type StatusListener = (
  status: StreamingState,
  before: StreamingState,
  extInfo: string | undefined,
) => void;
type RecorderListener = (state: StreamingState) => void;
type TextListener = (text: string) => void;

const STATISTICS_AFTER = 5000;
const ABILITY_CHECK_AFTER = 8000;
const HEARTBEAT = 60_000;

/**
 * The workbench's engine: its scenes, displays, the state of the push. One a window; after the loss of
 * the engine's process a new one takes its place.
 */
export class StreamSdk extends EngineOperations {
  readonly bridge: StreamSdkBridge;
  readonly services: EngineServices;
  readonly isSdkReconnect: boolean;
  readonly version: string;
  /** Milliseconds that the start took. */
  readonly sdkLoadSpendTime: number;
  lastIntervalTime = Date.now();
  /** Limits in megabytes, watched by others. */
  openMemryLimitDetect = false;
  memoryAvailableLimit = 500;
  oomAlertThreshold = 200;
  memoryAvailableExitLimit = 200;
  swapMemoryAvailableExitLimit = 200;
  /** A longer frame of the page counts as a stall. */
  stallingTimeLimit = 200;
  streamingPageFpsList: number[] = [];
  readonly volControls: VolControl[] = [];
  readonly scenes: Scene[] = [];
  currentScene: Scene | undefined;
  pureflowScene: Scene | undefined;
  pureflowSourceList: Source[] = [];
  displayPreview: Display | undefined;
  displayDirectorOutput: Display | undefined;
  streamingStatus: StreamingState = StreamingState.STREAMING_STOPPED;
  streamingErrorCode: StateDetails["errorcode"];
  readonly streamingStatusChangeCallback: StatusListener[] = [];
  readonly liveRecorderStatusChangeCallback: RecorderListener[] = [];
  readonly rtcEventCallback: TextListener[] = [];
  readonly rtcVideoAlgCallback: TextListener[] = [];
  pureflowStatus: StreamingState = StreamingState.STREAMING_PURE_STOPED;
  roomStatus: LiveRoomStats | undefined;
  readonly roomStatusChangeCallbacks: ((status: LiveRoomStats) => void)[] = [];
  readonly exceptionDetectCallbacks: ((found: object) => void)[] = [];
  isInProgramMode = false;
  /** `isKnown`: the service has said so. */
  imageEnhanceConfig = { visible: true, enabled: false, config: "{}", factor: 30, isKnown: false };
  isStartHotStream = false;
  isStartPureStream = false;
  pureflowConfig: Readonly<Record<string, unknown>> = {
    whiteListCpuOfPureFlow: [],
    encodeDroppedRateOfPureFlow: 0,
    checkRtcEncodeDroppedRateTime: 0,
  };
  isVideoSourceExceedLimit = true;
  aiDecorateSourceId: string | undefined;
  #pushedLive = "";
  /** What ends each timer. */
  readonly #timers: (() => void)[] = [];

  constructor(config: StreamSdkInitConfig, filterConfig: object, services: EngineServices) {
    super();
    this.services = services;
    this.isSdkReconnect = Boolean(config.isSdkReconnect);
    const start = performance.now();
    this.bridge = new StreamSdkBridge(config, filterConfig, services.toast.error);
    this.sdkLoadSpendTime = performance.now() - start;
    rendererLogger.info("[StreamSdk]初始化nodeovlivesdk耗时", this.sdkLoadSpendTime);
    const { userId, mainUserId } = config;
    sendTrace(this, "InitSDKCostTime", {
      costTime: this.sdkLoadSpendTime,
      userId,
      liveId: currentLive()?.id,
    });
    this.version = this.bridge.GetPackageNodeovlivesdkVersion();
    localStore.set(StoreKey.LIVE_SDK_VERSION, this.version);
    this.bridge.RegisterGlobalCallback();
    if (!config.isMainReconnect && !config.isSdkReconnect) this.checkDeviceAbilitySupported();
    this.streamingStatus = (config.streamingStatus as StreamingState) ?? this.streamingStatus;
    this.#after(STATISTICS_AFTER, () => this.syncRoomStatus(mainUserId));
    listenToEngine(this);
    sendTrace(this, "DAU", { DAU: "true" });
    this.#sendActive("Show_OrvliveAnchorInit_EXP");
    const heartbeat = setInterval(
      () => this.#sendActive("Show_OrvliveAnchorHeartBeat_EXP"),
      HEARTBEAT,
    );
    this.#timers.push(() => clearInterval(heartbeat));
  }

  #after(time: number, run: () => void): void {
    const timer = setTimeout(run, time);
    this.#timers.push(() => clearTimeout(timer));
  }

  #sendActive(name: string): void {
    const ids = { main_userid: localStore.get(StoreKey.MAIN_USER_ID), userid: loginId() };
    sendTrace(this, name, ids, ACTIVE_PAGE);
  }

  // listeners

  onStreamingStatusChange(listener: StatusListener): void {
    this.streamingStatusChangeCallback.push(listener);
  }

  onLiveRecorderStatusChange(listener: RecorderListener): void {
    this.liveRecorderStatusChangeCallback.push(listener);
  }

  onRtcEventCallback(listener: TextListener): void {
    this.rtcEventCallback.push(listener);
  }

  onRtcVideoAlgCallback(listener: TextListener): void {
    this.rtcVideoAlgCallback.push(listener);
  }

  onRoomStatusChange(listener: (status: LiveRoomStats) => void): void {
    this.roomStatusChangeCallbacks.push(listener);
  }

  onExceptionDetectCallbacks(listener: (found: object) => void): void {
    this.exceptionDetectCallbacks.push(listener);
  }

  // scenes

  getCurrentScene(): Scene | undefined {
    return this.currentScene;
  }

  setCurrentScene(scene: Scene | undefined): void {
    if (!scene) return;
    this.bridge.SetCurrentScene(scene.bridge);
    this.currentScene = scene;
  }

  setCurrentSceneByIndex(index: number): void {
    this.setCurrentScene(this.scenes[index]);
  }

  findSceneByName(name: string): Scene | undefined {
    return this.scenes.find((scene) => scene.name === name);
  }

  /** Nothing when the name is taken. */
  addScene(scene: Scene): Scene | undefined {
    if (this.findSceneByName(scene.name)) return undefined;
    this.setCurrentScene(scene);
    this.scenes.push(scene);
    return scene;
  }

  addSceneByName(name: string): Scene | undefined {
    // looked up first: the engine would keep a scene that is refused here
    return this.findSceneByName(name) ? undefined : this.addScene(new Scene(this, name, true));
  }

  removeScene(scene: Scene): void {
    this.bridge.RemoveScene(scene.bridge);
  }

  /** The last scene stays. */
  removeSceneByName(name: string): void {
    const index = this.scenes.findIndex((scene) => scene.name === name);
    const scene = this.scenes[index];
    if (!scene || this.scenes.length < 2) return;
    this.scenes.splice(index, 1);
    if (this.currentScene?.name === name) this.setCurrentScene(this.scenes[0]);
    for (const source of scene.getSourceListFlat(true)) source.preDestoryHandle();
    this.removeScene(scene);
  }

  /** The copy shows the same sources and becomes the current scene. */
  copyScene(scene: Scene, streamingStore: SceneStore): Scene | null {
    let name = `${scene.name}2`;
    while (this.findSceneByName(name)) name += "2";
    const copy = scene.copy(name);
    if (!copy) return null;
    this.scenes.push(copy);
    this.setCurrentScene(copy);
    for (const entry of copy.getSourceList()) this.copySource({ copy, s: entry, streamingStore });
    return copy;
  }

  copySource(job: {
    copy: Scene;
    s: SourceEntry;
    streamingStore: SceneStore;
    groupSource?: Source;
  }): void {
    const { copy, s: entry, streamingStore: store, groupSource } = job;
    const source = copy.restoreSourceByNativeInstance(entry.source, groupSource);
    source.onSelectionChange(() => store.updateSelectedSource(source));
    source.getBaseSetting();
    if (source.name === BACKGROUND_MUSIC_SOURCE_NAME) {
      store.setAudioPlayerSourceId(source.id);
      store.addAudioSourceCallback(source);
    }
    if (source.type !== SourceType.GROUP) return;
    copy.groupSource.push(source);
    for (const member of entry.group_source_list) {
      this.copySource({ copy, s: member, streamingStore: store, groupSource: source });
    }
  }

  /** What the viewers see. The caller releases it. */
  getOutputScene(): Scene {
    return new Scene(this, "", true, this.bridge.GetOutputScene());
  }

  copyTransform(from: Scene, to: Scene, source: Source, target?: NativeSource): void {
    this.bridge.CopyTransform(from.bridge, to.bridge, source.bridge, target);
  }

  setBackRenderProcessScene(scene: Scene) {
    return this.bridge.BackRenderProcessSetRenderScene(scene.bridge);
  }

  // sources

  findSourceBySceneUidAndSourceUid(sceneUuid: string, sourceUuid: string): Source | undefined {
    return this.scenes.find(({ uuid }) => uuid === sceneUuid)?.findSourceByUuid(sourceUuid);
  }

  /** An internal source of that name comes before one of the host's. */
  getSourceByName(name: string): Source | undefined {
    const sources = this.currentScene?.getSourceListFlat();
    const internal = `${INVISIBLE_SOURCE_MARK}${name}`;
    return (
      sources?.find((source) => source.name === internal) ??
      sources?.find((source) => source.name === name)
    );
  }

  getSourceByUuid(uuid: string, inAnyScene = false): Source | undefined {
    const scenes = inAnyScene ? this.scenes : [this.currentScene];
    const sources = scenes.flatMap((scene) => scene?.getSourceListFlat() ?? []);
    return sources.find((source) => isSameString(source.uuid, uuid));
  }

  getSceneBySourceUuid(uuid: string): Scene | undefined {
    return this.scenes.findLast((scene) =>
      scene.getSourceListFlat(true).some((source) => isSameString(source.uuid, uuid)),
    );
  }

  getSelectedSource(): Source | undefined {
    return this.currentScene?.getSourceListFlat(true).find((source) => source.selected);
  }

  getSourceById(id: string): Source | undefined {
    return id ? this.currentScene?.findSourceById(id) : undefined;
  }

  getSourcesByType(type: SourceType): Source[] {
    return (this.currentScene?.getSourceListFlat() ?? []).filter((source) => source.type === type);
  }

  /** JSON text: lists by category. */
  getAvailableSourceFilters(source: Source): string | undefined {
    return this.bridge.EnumSourceFilterTypes(source.bridge);
  }

  /** The phone's state goes to the window in which the camera is set up. */
  setMobileCameraStateCallback(source: Source): void {
    source.SetMobileCameraCallBack((report: unknown) => {
      rendererLogger.info("[StreamSdk]mobile camera", report);
      windowMessenger("streaming").sendTo("MOBILE_CAMERA_STATE_CALLBACK", {
        data: [report],
        windowParams: [WindowType.SOURCE_EDIT, { sourceId: source.id }],
      });
    });
  }

  // director mode

  setProgramMode(on: boolean): void {
    if (!this.currentScene) return;
    this.bridge.SetProgramMode(on);
    this.isInProgramMode = on;
  }

  executeDirectorTransition(transition: { readonly duration: number }): void {
    if (!this.isInProgramMode) return;
    const fixed = transition.duration === 0;
    this.bridge.Transition(JSON.stringify({ ...transition, name: "淡出", fixed }));
    this.services.updatePureStreamScene(this, { programMode: true });
  }

  setIsVideoSourceExceedLimit(exceeds: boolean): void {
    this.isVideoSourceExceedLimit = exceeds;
  }

  getIsVideoSourceExceedLimit(): boolean {
    return this.isVideoSourceExceedLimit;
  }

  // push

  streamStateHandler(report: StreamStateReport): void {
    takeState(this, report);
  }

  pureStreamStateHandler(report: StreamStateReport): void {
    takePureState(this, report);
  }

  setStreamInfo(
    liveId: string,
    setting: PushInfo["setting"],
    mainSupportInfo: unknown,
    encryptProtocol: unknown,
    extInfo = "",
    liveType?: number,
  ): void {
    this.#pushedLive = liveId;
    const push = { liveId, setting, mainSupportInfo, encryptProtocol, extInfo, liveType };
    const info = pushInfoOf(this, push);
    rendererLogger.info("[StreamSdk]setStreamInfo", { ...info, liveDetail: undefined });
    this.bridge.SetPushInfo(info);
  }

  /** Without an address the service is asked where it wants the live. Harmless while one is pushed. */
  async startStreaming(start: {
    readonly preferGpuEncode?: boolean;
    readonly anchorLevel?: number | string;
    readonly streamUrl?: string;
    readonly resetStartStreamFlag?: boolean;
  }): Promise<void> {
    const { preferGpuEncode, anchorLevel, streamUrl, resetStartStreamFlag = false } = start;
    const resolution = String(this.getStreamSettings()["ResolutionType"]);
    rendererLogger.info(`View_FuncUse_Resolution_${resolution}_PreferGpuEncode_${preferGpuEncode}`);
    this.sendStreamActionLog("ovlive_start_stream");
    const address = streamUrl || (await findPushAddress(this.#pushedLive));
    this.bridge.StartStream(
      JSON.stringify({
        preferGpuEncode,
        anchorLevel: Number(anchorLevel),
        cpuPower: Number(localStore.get(StoreKey.CPU_POWER)),
        gpuPower: Number(localStore.get(StoreKey.GPU_POWER)),
        streamUrl: address,
        resetStartStreamFlag,
      }),
    );
  }

  stopStreaming(reason: StopStreamReason): void {
    this.services.tryStopPureStream(this);
    this.bridge.StopStream(true, reason);
  }

  checkIsStreaming(): boolean {
    const outcome = this.bridge.CheckOnStreaming();
    rendererLogger.info("[StreamSdk]checkIsStreaming", outcome);
    return isDone(outcome);
  }

  // what is kept

  restoreSceneCacheOrAutoSource(store: SceneStore, sceneIndex?: number): Promise<void> {
    return restoreScenes(this, store, sceneIndex);
  }

  restoreSceneCache(entries: SceneCache["sceneCache"], store: SceneStore): void {
    restoreSceneList(this, entries, store);
  }

  restoreSourceCache(scene: Scene, entry: SourceEntry, store: SceneStore, group?: Source): void {
    restoreSource(this, scene, entry, store, group);
  }

  restoreAudioSourceCache(entries: SceneCache["sourceCache"]): void {
    restoreSounds(this, entries);
  }

  saveCacheFile(): void {
    this.bridge.SaveCacheFile();
  }

  getDetectMissingFiles() {
    return this.bridge.DetectMissingFiles() ?? [];
  }

  setDetectMissingFiles(list: object) {
    return this.bridge.BatchUpdateFilePaths(JSON.stringify(list)) ?? [];
  }

  // figures and reports

  syncRoomStatus(mainUserId: string): void {
    this.#timers.push(followRoomStatus(this, mainUserId));
  }

  batchSendLogs(): void {
    sendPerformance(this);
  }

  reportAIState(): void {
    sendDecoration(this);
  }

  collectSourceInfoToReport(removed?: Source) {
    return reportLayout(this, removed);
  }

  sendPureLog(event: UsageEvent, kind?: string): void {
    sendPureLog(this, event, kind);
  }

  sendPvLog(page: string): void {
    sendPvLog(this, page);
  }

  sendStreamActionLog(buttonName: string, pageName?: string, extra?: object): void {
    sendStreamActionLog(this, buttonName, pageName, extra);
  }

  sendAppStartAndInitSdkTimeLog(appStartCost: number, initCost: number): void {
    const ids = { userId: loginId(), liveId: currentLive()?.id };
    sendTrace(this, "AppStartCostTime", { costTime: appStartCost, ...ids });
    sendTrace(this, "AppStartToInitSDKCostTime", { costTime: initCost, ...ids });
    this.services.logOperation({ eventKey: "start_all/start_and_init_sdk", time: initCost });
  }

  sendPcBacisLog(cpuName = ""): void {
    sendPcBasicLog(this, cpuName);
  }

  getBasicLogInfo() {
    return basicLogInfo(this);
  }

  getPushFeature(): string {
    return pushFeature(this);
  }

  // machine and settings

  aeroEnabled(): boolean {
    return Boolean(this.bridge.AeroEnabled());
  }

  GetHighestMemoryConsumingProcess(count = 10) {
    return this.bridge.GetHighestMemoryConsumingProcess(count);
  }

  isOpenclSupported(): boolean {
    const start = performance.now();
    const isSupported = isDone(this.bridge.IsOpenclSupported());
    rendererLogger.info("[StreamSdk]isOpenclSupported", isSupported, performance.now() - start);
    localStore.set(StoreKey.IS_OPENCL_SUPPORTED, isSupported);
    return isSupported;
  }

  checkOpenclAbility(): void {
    this.bridge.CheckDeviceAbility(DeviceAbility.OpenCl);
  }

  checkDeviceAbilitySupported(): void {
    this.isOpenclSupported();
    this.#after(ABILITY_CHECK_AFTER, () => this.checkOpenclAbility());
  }

  setStreamSettings(settings: object): void {
    const text = JSON.stringify(settings);
    rendererLogger.info("[StreamSdk]setStreamSettings", text);
    this.bridge.SetStreamSettings(text);
  }

  mediaSwitch(resolution: Resolution, encoder: VideoEncoderType): void {
    rendererLogger.info("[StreamSdk]MediaSwitch", resolution, encoder);
    this.bridge.MediaSwitch(resolution, encoder);
  }

  setLycAntiPiracyServiceEnable(record: object): void {
    this.bridge.SetLycAntiPiracyServiceEnable(JSON.stringify(record));
  }

  setLycInitAntiHangUpEnable(record: object): void {
    this.bridge.SetLycInitAntiHangUpEnable(JSON.stringify(record));
  }

  SetTerminalAIConfig(record: object): void {
    this.bridge.SetTerminalAIConfig(JSON.stringify(record));
  }

  StartBeforeLiveDetect(options?: object): void {
    const defaults = { detectMode: 0, isBatchCallback: true };
    this.bridge.StartBeforeLiveDetect(JSON.stringify({ ...defaults, ...options }));
  }

  CallLiveAction(action: object, callback?: Callback, options?: CallbackOptions): void {
    this.bridge.CallLiveAction(JSON.stringify(action), callback, options);
  }

  setProductSnapshotCallback(callback: Callback, options?: CallbackOptions): void {
    this.bridge.SetClipraVerifySnapshotEnable(true, callback, options);
  }

  LinkMicIsInRoom(): boolean {
    return isDone(this.bridge.LinkMicIsInRoom());
  }

  getLiveRecorderInfo(): unknown {
    return safeJsonParse(this.bridge.GetRecordInfo());
  }

  setLiveRecorderInfo(info: object): void {
    this.bridge.SetRecordInfo(JSON.stringify(info));
  }

  startRecord(): void {
    rendererLogger.info("[LiveRecord]start record", Date.now());
    this.bridge.StartRecord();
  }

  stopRecord(): void {
    rendererLogger.info("[LiveRecord]end record", Date.now());
    this.bridge.StopRecord();
  }

  /** Asks the effects for pictures of each of their stages, by raising a counter. */
  triggerPyxoSnapshot(sourceId?: string): number {
    const source =
      sourceId === undefined
        ? this.getSourcesByType(SourceType.CAMERA)[0]
        : this.getSourceById(sourceId);
    const beauty = source?.filters.find((filter) => filter.type === BEAUTY_FILTER);
    beauty?.SetSettings(JSON.stringify({ userInfo: `${loginId()}_${currentLive()?.id ?? 0}` }));
    const count = Number(beauty?.getPropertyAndSettingValueByName("uploadFrame") ?? 1);
    beauty?.SetSettings(JSON.stringify({ uploadFrame: count + 1 }));
    return count;
  }

  /** Rights and limits that the service keeps for this host. */
  async getStreamSdkConfig(): Promise<void> {
    try {
      const [enhance, pure] = await Promise.all([
        liveConfigApi.fetchStreamSdkConfig(),
        liveConfigApi.fetchPureFlowConfig(),
      ]);
      this.pureflowConfig = pure;
      const refused = enhance["enhance_func_check_blacklist"];
      const isRefused = Array.isArray(refused) && refused.some((id) => isSameString(id, loginId()));
      this.imageEnhanceConfig = {
        ...this.imageEnhanceConfig,
        visible: isSameString(enhance["enhance_func_display"], true) && !isRefused,
        enabled: isSameString(enhance["enhance_func_enable"], true),
        config: textOf(enhance["plugin_config"]) || "{}",
        isKnown: true,
      };
      const text = JSON.stringify(this.imageEnhanceConfig);
      localStore.set(StoreKey.IMAGE_ENHANCE_CONFIG, text);
    } catch (error) {
      rendererLogger.error("[StreamSdk]getStreamSdkConfig fail", error);
    }
  }

  /** Before a new engine takes its place. Scenes and a running push are not touched. */
  destroy(): void {
    for (const end of this.#timers.splice(0)) end();
    this.displayPreview?.destroy();
    this.displayDirectorOutput?.destroy();
    this.displayPreview = undefined;
    this.displayDirectorOutput = undefined;
    try {
      this.bridge.DestroyTerminalAI();
      this.bridge.Destroy();
      rendererLogger.info("[StreamSDK] destroy");
    } catch (error) {
      rendererLogger.error("[StreamSDK] destroy error", error);
    }
  }
}
