/*
 * Keeps the observable state of the streaming window: its live, the engine, the settings and the
 * ids of special sources. Views read the fields, and the methods change them, passing some changes
 * on to localStore or the engine. A live comes in through setCurrentLiveDetail and leaves through
 * it or onCurrentLiveEnded, which also switches the preview. What the current scene holds is not
 * kept but asked of the engine on each call, so the lookups give nothing until there is one. Two
 * counters, forceUpdateSymbol and previewUpdateSymbol, make observers run again where the data
 * itself is not observable.
 */
import { debounce } from "lodash-es";
import { makeAutoObservable } from "mobx";

import { AiDecorateStatus } from "#common/aiDecorateStatus.ts";
import { CardBizType } from "#common/cardBizType.ts";
import { DEFAULT_GLOBAL_SETTING, type GlobalStreamSetting } from "#common/defaultGlobalSetting.ts";
import { DeviceKind } from "#common/deviceKind.ts";
import { GiftAlphaVideoType } from "#common/giftAlphaVideoType.ts";
import { LayoutControl } from "#common/layoutControl.ts";
import { SourceType } from "#common/sourceType.ts";
import { INVISIBLE_SOURCE_MARK } from "#common/specialSources.ts";
import type { StopStreamReason } from "#common/stopStreamReason.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { StreamingState } from "#common/streamState.ts";
import type { Display } from "#engine/models/display.ts";
import type { Source } from "#engine/models/source.ts";
import type { VolControl } from "#engine/models/volControl.ts";
import type { SceneStore } from "#engine/services.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { LiveDetail } from "#streaming/app/liveDetail.ts";
import { startStream, type StreamStart } from "#streaming/app/stores/startStream.ts";
import { TimerPainter } from "#streaming/timer/timerPainter.ts";

/** The unit of a guaranteed live that this device pushes. */
export interface HotStreamInfo {
  unit: unknown;
  subUnitType: unknown;
}

export interface HotStreamMainSupportInfo {
  /** 0 the main stream, 1 the one in reserve. */
  type: 0 | 1;
  sub_unit_qvrt_id: string;
  sub_unit_live_id: string;
  cur_input_stream_url: string;
}

/** A card in the programme: its source and what it shows. */
export interface MaterialSource {
  sourceId: string | undefined;
  data: unknown;
}

type Timer = ReturnType<typeof setInterval>;

/** The window's live, its engine and how it streams. */
export class StreamingStore implements SceneStore {
  /** The engine is being built again after a crash. */
  isSdkReconnect = false;
  /** This window's id, the sender of its messages. */
  currentWebContentId = -1;
  reportTaskTimingInterval: Timer | undefined = undefined;
  timepointInfoInterval: Timer | undefined = undefined;
  checkHotStreamExceptionTimer: Timer | undefined = undefined;
  reloadStartStreamStartTime = -1;
  /** The engine's own objects are not observable: what draws them reads this too. */
  forceUpdateSymbol = 1;
  nodeSdkConfig: Readonly<Record<string, unknown>> | undefined = undefined;
  /** The live detail is fresh: the next change of it needs no work. */
  noNeedLiveDetailUpdate = false;
  currentLiveDetail: LiveDetail | undefined = undefined;
  previousLiveDetail: LiveDetail | undefined = undefined;
  /** The live's push messages. */
  currentLivePmInstance: { unSubscribe(): void } | undefined = undefined;
  streamSdk: StreamSdk | undefined = undefined;
  showPreviewSnapshot = false;
  endingReadyGotoStreaming = false;
  /** Not while the review of an ended live is shown in its place. */
  shouldShowPreview = true;
  /** The preview takes no mouse. */
  stopBoxEvent = false;
  displayPreview: Display | undefined = undefined;
  displayDirectorOutput: Display | undefined = undefined;
  /**
   * Only the fact that it changes matters: updatePreviewContainer raises it and whoever reads it
   * is run again.
   */
  previewUpdateSymbol = 0;
  roomNum = "";
  hasLiveList = true;
  isInDirectorMode = false;
  /** The service's clock minus ours, in milliseconds. */
  cdnTimeGap = 0;
  devicePowerInfo: ReturnType<StreamSdk["getDevicePowersInfo"]> = undefined;
  pageSize = { width: document.body.clientWidth, height: document.body.clientHeight };
  hotStreamInfo: HotStreamInfo | undefined = undefined;
  hotStreamIsMain = true;
  hotStreamMainSupportInfo: HotStreamMainSupportInfo | undefined = undefined;
  linkmicDisabled = false;
  linkmicLocalClientMixStream: LayoutControl = LayoutControl.AUTO;
  aiDecorateSourceId: string | undefined = undefined;
  aiDecorateBgSourceId: string | undefined = undefined;
  aiDecorateBgInfo: unknown = undefined;
  aiDecorateStatus: AiDecorateStatus = AiDecorateStatus.CLOSE;
  aiDecorateBgInfoList: readonly unknown[] = [];
  timepointSeconds = -1;
  timerSourceId: string | undefined = undefined;
  readonly timerSourceInfo = new TimerPainter();
  /**
   * One entry for each kind of card. It is replaced as a whole on a change, because only the
   * reference is observed.
   */
  materialMap: Readonly<Record<CardBizType, MaterialSource>> = {
    [CardBizType.CUSTOM_CARD]: { sourceId: undefined, data: undefined },
    [CardBizType.PRODUCT_CARD]: { sourceId: undefined, data: undefined },
    [CardBizType.PASTER_REAL]: { sourceId: undefined, data: undefined },
  };
  audioPlayerSourceId: string | undefined = undefined;
  audioMaterialPlayerSourceId: string | undefined = undefined;
  /**
   * A copy, so that the shared defaults stay as they are whatever this store is given.
   */
  globalSetting: GlobalStreamSetting = { ...DEFAULT_GLOBAL_SETTING };
  terminalAIConfig: Readonly<Record<string, unknown>> | undefined = undefined;
  suspendingTimemovingInfo: unknown = undefined;
  /** Seconds. */
  streamDelayCountdownSecond = 0;
  selectedSource: Source | undefined = undefined;
  /** The current scene shows something. */
  hasVisibleSource: boolean | undefined = undefined;
  isMediaPlayerChange = false;
  isSceneChange = false;
  showSnapshotConfig = false;
  giftAlphaVideoEnable = false;
  giftAlphaVideoType: GiftAlphaVideoType = GiftAlphaVideoType.REWARD;
  currentGift: unknown = undefined;
  powerConfig: unknown = undefined;
  rewardWindowType: unknown = undefined;
  computingPowerServerConfig: unknown = undefined;
  performanceControlList: readonly unknown[] = [];
  detectedExceptionList: readonly unknown[] = [];
  commodityListUrl = "";
  liveSelectorUrl = "";
  enableNewCommodityList = false;
  /** The remote configuration of the beauty filter. */
  filterConfigData: unknown = undefined;
  topVisibleCameraUUID: string | undefined = undefined;
  /** The state for which a reconnect waits. */
  waitingStreamStatus: StreamingState | undefined = undefined;
  encryptProtocol: unknown = "";
  enableDelayStream = false;
  startStreamErrorRetryNum = 0;
  liveStreamCallbackStoppedList: readonly unknown[] = [];
  hasReportLiveStreamSuccess = false;

  /**
   * Waits until 100 ms have passed without another call. Three calls at 0, 50 and 120 ms give one
   * redraw, at about 220 ms.
   */
  readonly debounceForceUpdate = debounce(() => this.forceUpdate(), 100);

  constructor() {
    // The painter keeps its own state, and the debounced function must stay the plain function
    // that lodash made, so neither becomes observable or an action.
    const plain = { timerSourceInfo: false, debounceForceUpdate: false } as const;
    // With autoBind the methods can be handed over as callbacks. With deep off only assignments to
    // the fields are observed: to be noticed, an object or list must be replaced, not changed in
    // place.
    makeAutoObservable(this, plain, { autoBind: true, deep: false });
  }

  // the live

  setCurrentLiveDetail(live?: LiveDetail): void {
    // Called without a live it forgets the current one, but unlike onCurrentLiveEnded it leaves
    // the preview as it is.
    rendererLogger.info("[StreamingStore]setCurrentLiveDetail", live?.id);
    if (live) {
      // The live and its id are written together, as #forgetLive deletes them together, so that
      // neither is left in storage without the other.
      localStore.setList([
        { key: StoreKey.CURRENT_LIVE_DETAIL, value: live },
        { key: StoreKey.CURRENT_LIVE_ID, value: live.id },
      ]);
      // Undoes what onCurrentLiveEnded did to the preview when the live before this one ended.
      this.shouldRestorePreview();
    } else this.#forgetLive();
    // Must come last: #forgetLive still reads the old value to keep it as the previous live.
    this.currentLiveDetail = live;
  }

  onCurrentLiveEnded(): void {
    // Before the field is emptied, or there would be no live left to remember.
    this.#forgetLive();
    this.currentLiveDetail = undefined;
    this.shouldHidePreview();
  }

  /**
   * Leaves currentLiveDetail for the caller to empty afterwards. Called again with no live in
   * between, it sets previousLiveDetail to undefined as well.
   */
  #forgetLive(): void {
    this.previousLiveDetail = this.currentLiveDetail;
    localStore.deleteList([StoreKey.CURRENT_LIVE_DETAIL, StoreKey.CURRENT_LIVE_ID]);
  }

  setRoomNum(roomNum: string): void {
    this.roomNum = roomNum;
  }

  // the push

  /** The result comes by the engine's status. */
  startStream(start: StreamStart): Promise<void> {
    // The bare name is the imported function, not this method, so the call does not go round in a
    // circle.
    return startStream(this, start);
  }

  stopStream(reason: StopStreamReason): void {
    rendererLogger.info("[StreamingStore]stop stream", reason);
    // Clearing an interval that was never set, or was cleared before, does nothing, so stopStream
    // may be called at any time, also without an engine.
    clearInterval(this.checkHotStreamExceptionTimer);
    clearInterval(this.timepointInfoInterval);
    this.streamSdk?.stopStreaming(reason);
  }

  updateGlobalSetting(changes: Partial<GlobalStreamSetting>): void {
    // A new object, so that observers notice. Keys that are not named keep their values, but a key
    // given as undefined overwrites what was there.
    this.globalSetting = { ...this.globalSetting, ...changes };
  }

  // the preview

  shouldHidePreview(): void {
    // The two flags are turned together and in opposite directions, here and in
    // shouldRestorePreview.
    this.endingReadyGotoStreaming = true;
    this.shouldShowPreview = false;
  }

  shouldRestorePreview(): void {
    this.endingReadyGotoStreaming = false;
    this.shouldShowPreview = true;
  }

  updatePreviewContainer(): void {
    this.previewUpdateSymbol++;
  }

  updatePageSize(size: { width: number; height: number }): void {
    this.pageSize = size;
  }

  // the selection

  forceUpdate(): void {
    this.forceUpdateSymbol++;
  }

  updateSelectedSource(): void {
    // Undefined when there is no engine. The redraw is debounced, so a burst of selections costs
    // one, while selectedSource itself is up to date at once.
    this.selectedSource = this.streamSdk?.getSelectedSource();
    this.debounceForceUpdate();
  }

  resetSelected(): void {
    // Groups can be selected too, so they are asked for here. Only the sources are told:
    // selectedSource changes with the next updateSelectedSource.
    for (const source of this.#sources(true)) source.setSelected(false);
  }

  setVisibleSource(): void {
    // Name and type decide. A source whose name carries the mark does not count, unless it is a
    // lyric helper or media: a marked camera alone gives false, a marked media source gives true.
    // An empty scene gives false.
    this.hasVisibleSource = this.#sources().some(
      ({ name, type }) =>
        !name.includes(INVISIBLE_SOURCE_MARK) ||
        type === SourceType.LYRIC_HELPER ||
        type === SourceType.MEDIA,
    );
    this.forceUpdate();
  }

  // what the current scene holds

  #sources(withGroups = false): readonly Source[] {
    // An empty list stands for a missing engine or scene, so the callers need no check: a search
    // finds nothing and a loop does nothing.
    return this.streamSdk?.getCurrentScene()?.getSourceListFlat(withGroups) ?? [];
  }

  /**
   * The first camera in the order of the scene's flat list, whether it is visible or not.
   */
  getCurrentDefaultCamera(): Source | undefined {
    return this.#sources().find(({ type }) => type === SourceType.CAMERA);
  }

  /**
   * The name must match exactly. Of two cameras with the same name the first in the list is
   * returned.
   */
  getCurrentCameraByName(wanted: string): Source | undefined {
    return this.#sources().find(({ type, name }) => type === SourceType.CAMERA && name === wanted);
  }

  getCurrentDefaultDecklink(): Source | undefined {
    return this.#sources().find(({ type }) => type === SourceType.DECKLINK);
  }

  /**
   * Relies on the order of the flat list: the first visible camera found is taken for the topmost.
   */
  getTopVisibleCamera(): Source | undefined {
    return this.#sources().find(({ type, visible }) => type === SourceType.CAMERA && visible);
  }

  setTopVisibleCameraUUID(uuid: string | undefined): void {
    this.topVisibleCameraUUID = uuid;
  }

  /**
   * Sound controls belong to the engine and not to a scene, so this does not go through #sources.
   * The first input in the engine's list is the one returned.
   */
  getCurrentDefaultAudioInput(): VolControl | undefined {
    return this.streamSdk?.volControls.find(({ type }) => type === DeviceKind.INPUT);
  }

  getCurrentDefaultAudioOutput(): VolControl | undefined {
    return this.streamSdk?.volControls.find(({ type }) => type === DeviceKind.OUTPUT);
  }

  setAudioPlayerSourceId(id: string | undefined): void {
    this.audioPlayerSourceId = id;
  }

  setAudioMaterialPlayerSourceId(id: string | undefined): void {
    this.audioMaterialPlayerSourceId = id;
  }

  addAudioSourceCallback(_source: Source): void {}

  updateMaterialCardData(data: unknown, kind: CardBizType): void {
    rendererLogger.info("[StreamingStore]updateInfocardData");
    // Both levels are copied, so the card keeps its sourceId and the other cards keep their
    // entries. An entry with sourceId "a" and data 1, given data 2, becomes sourceId "a" with data
    // 2.
    this.materialMap = { ...this.materialMap, [kind]: { ...this.materialMap[kind], data } };
  }

  setAIDecorateSourceId(id: string | undefined): void {
    this.aiDecorateSourceId = id;
    // The engine holds the id as well, and both must change together.
    if (this.streamSdk) this.streamSdk.aiDecorateSourceId = id;
  }

  setAIDecorateStatus(status: AiDecorateStatus): void {
    this.aiDecorateStatus = status;
    localStore.set(StoreKey.AI_DECORATE_BACKGROUND_STATUS, status);
  }

  setEncryptProtocol(protocol: unknown): void {
    // startStream reads this at each start and hands it to the engine with the stream's details.
    this.encryptProtocol = protocol;
  }

  setEnableDelayStream(enabled: boolean): void {
    this.enableDelayStream = enabled;
  }
}
