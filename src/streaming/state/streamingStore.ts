import { makeAutoObservable } from "mobx";

import type { LiveDetail } from "#common/live.ts";
import { hasSubject } from "#common/sourceKinds.ts";
import {
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  DeviceKind,
  INVISIBLE_SOURCE_MARK,
  SourceType,
} from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { StopStreamReason } from "#common/stream.ts";
import { DEFAULT_GLOBAL_SETTING, type GlobalStreamSetting } from "#common/streamSettings.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { itemsOf } from "#platform/media/programme/programme.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { takeWaitingDelay } from "#renderer/base/streamDelay.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { DevicePowers } from "#streaming/sdk/bridge/computingPower.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { programme, running } from "#streaming/sdk/programme.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { LayoutControl } from "#streaming/state/callStates.ts";
import { delayOfLive } from "#streaming/state/delayStream.ts";
import type {
  HotStreamInfo,
  HotStreamMainSupportInfo,
  HotStreamPlace,
} from "#streaming/state/hotStream.ts";
import { joinHotStream } from "#streaming/state/joinHotStream.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { startStream, type StreamStart } from "#streaming/state/startStream.ts";
import { applyStreamSettings, concernsEngine } from "#streaming/state/streamSettings.ts";
import { reportTaskTiming } from "#streaming/state/taskTiming.ts";
import { appendPageData } from "#telemetry/pageAnalytics.ts";

/**
 * What is only heard shows nothing: the host's music and his short sounds. Nor does a source for which there was
 * nothing to choose. One that has been told what to show counts before its first picture, and when that is lost.
 */
const isSeen = ({
  name,
  type,
  settings,
  uuid,
}: Pick<Source, "name" | "type" | "settings" | "uuid">) =>
  name !== BACKGROUND_MUSIC_SOURCE_NAME &&
  !name.includes(AMBIENT_SOUND_SOURCE_NAME) &&
  (!name.includes(INVISIBLE_SOURCE_MARK) ||
    type === SourceType.LYRIC_HELPER ||
    type === SourceType.MEDIA) &&
  (hasSubject(type, settings) || (running().sources[uuid]?.width ?? 0) > 0);

const LONGEST_LIVE = 96 * 3_600_000;

/** The window's live, its engine and how it streams. */
export class StreamingStore {
  #reportTaskTimingInterval: ReturnType<typeof setInterval> | undefined;
  nodeSdkConfig: Readonly<Record<string, unknown>> | undefined = undefined;
  /** The live detail is fresh: the next change of it needs no work. */
  #noNeedLiveDetailUpdate = false;
  currentLiveDetail: LiveDetail | undefined = undefined;
  previousLiveDetail: LiveDetail | undefined = undefined;
  streamSdk: StreamSdk | undefined = undefined;
  /** Not while the review of an ended live is shown in its place. */
  shouldShowPreview = true;
  displayPreview: Display | undefined = undefined;
  roomNum = "";
  hasLiveList = true;
  isInDirectorMode = false;
  /** The service's clock minus ours, in milliseconds. */
  cdnTimeGap = 0;
  /** How strong the machine is, where the service knows such machines. */
  devicePowerInfo: DevicePowers | undefined = undefined;
  hotStreamInfo: HotStreamInfo | undefined = undefined;
  hotStreamIsMain = true;
  hotStreamMainSupportInfo: HotStreamMainSupportInfo | undefined = undefined;
  linkmicDisabled = false;
  linkmicLocalClientMixStream: LayoutControl = LayoutControl.AUTO;
  chosenSetting: GlobalStreamSetting = { ...DEFAULT_GLOBAL_SETTING };
  terminalAIConfig: Readonly<Record<string, unknown>> | undefined = undefined;
  encryptProtocol: unknown = "";
  enableDelayStream = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** How he streams. His delay is the current live's. */
  get globalSetting(): GlobalStreamSetting {
    return { ...this.chosenSetting, streamDelaySecond: delayOfLive(this) };
  }

  // the live

  setCurrentLiveDetail(live?: LiveDetail): void {
    rendererLogger.info("[StreamingStore]setCurrentLiveDetail", live?.id);
    if (live) {
      localStore.setList([
        { key: StoreKey.CURRENT_LIVE_DETAIL, value: live },
        { key: StoreKey.CURRENT_LIVE_ID, value: live.id },
      ]);
      takeWaitingDelay(live.id);
      this.shouldRestorePreview();
    } else {
      this.previousLiveDetail = this.currentLiveDetail;
      localStore.deleteList([StoreKey.CURRENT_LIVE_DETAIL, StoreKey.CURRENT_LIVE_ID]);
    }
    appendPageData({ live_id: live?.id ?? "" });
    this.currentLiveDetail = live;
  }

  /** The service has changed it, and nothing needs to be done for that. */
  refreshCurrentLiveDetail(live: LiveDetail): void {
    this.#noNeedLiveDetailUpdate = true;
    this.setCurrentLiveDetail(live);
  }

  /** Whether the last change was such a one; asked once for each. */
  takeLiveDetailUpdate(): boolean {
    const isFresh = this.#noNeedLiveDetailUpdate;
    this.#noNeedLiveDetailUpdate = false;
    return isFresh;
  }

  onCurrentLiveEnded(): void {
    this.setCurrentLiveDetail();
    this.shouldHidePreview();
  }

  /** Reminds a host who has been on the air for four days. */
  checkLive96Hours(): void {
    const { startTime } = this.currentLiveDetail ?? {};
    if (!startTime || Date.now() - startTime <= LONGEST_LIVE) return;
    void confirm({
      content: "当前直播时长已达上限96小时",
      subContent: "请结束直播稍作休息吧",
      okText: "我知道了",
    });
  }

  setRoomNum(roomNum: string): void {
    this.roomNum = roomNum;
  }

  /** Whether there is one that he can choose. */
  setHasLiveList(hasLiveList: boolean): void {
    this.hasLiveList = hasLiveList;
  }

  // the push

  /** The result comes by the engine's status. */
  startStream(start: StreamStart): Promise<void> {
    return startStream(this, start);
  }

  /** See `joinHotStream`. */
  getHotStreamInfo(text: string | undefined, goesOn = false): Promise<string | undefined> {
    return joinHotStream(this, text, goesOn);
  }

  /** Among the devices of a guaranteed live; nothing for a live of one device. */
  setHotStreamPlace(place: Pick<HotStreamPlace, "info" | "support"> | undefined): void {
    this.hotStreamInfo = place?.info;
    this.hotStreamMainSupportInfo = place?.support;
  }

  /** Viewers see this device, not one in reserve. */
  setHotStreamIsMain(isMain: boolean): void {
    this.hotStreamIsMain = isMain;
  }

  startReportTaskTiming(liveId: string): void {
    this.stopReportTaskTiming();
    this.#reportTaskTimingInterval = reportTaskTiming(this, liveId);
  }

  stopReportTaskTiming(): void {
    clearInterval(this.#reportTaskTimingInterval);
    this.#reportTaskTimingInterval = undefined;
  }

  stopStream(reason: StopStreamReason): void {
    rendererLogger.info("[StreamingStore]stop stream", reason);
    this.stopReportTaskTiming();
    this.streamSdk?.stopStreaming(reason);
  }

  updateGlobalSetting(changes: Partial<GlobalStreamSetting>): void {
    this.chosenSetting = { ...this.chosenSetting, ...changes };
    // before the host's own setting is known the rest of it is nobody's wish
    if (concernsEngine(changes))
      applyStreamSettings(this.streamSdk, this.globalSetting, this.nodeSdkConfig);
    if (changes.allowedIncomingCall !== undefined)
      localStore.set(StoreKey.ALLOWED_INCOMING_CALL, changes.allowedIncomingCall);
  }

  /** A weak machine gets no green screen by itself. */
  syncDevicePowerInfo(): void {
    const powers = this.streamSdk?.getDevicePowersInfo();
    if (!powers) return;
    this.devicePowerInfo = powers;
    const least = featureSwitchStore.get("lowestPowerLevelForGreenScreen");
    if (featureSwitchStore.isOn("enableGreenAuto") && least)
      featureSwitchStore.set("enableGreenAuto", powers.cpuLevel >= least);
  }

  restoreDirectorMode(): void {
    this.isInDirectorMode = localStore.isOn(StoreKey.IS_DIRECTOR_MODE);
    this.streamSdk?.setProgramMode(this.isInDirectorMode);
  }

  /** The host arranges one picture while the viewers see another. */
  toggleDirectorMode(): void {
    const scene = this.streamSdk?.getCurrentScene();
    this.isInDirectorMode = !this.isInDirectorMode;
    this.streamSdk?.setCurrentScene(scene);
    localStore.set(StoreKey.IS_DIRECTOR_MODE, this.isInDirectorMode);
    this.streamSdk?.setProgramMode(this.isInDirectorMode);
  }

  // the preview

  setDisplayPreview(display: Display | undefined): void {
    this.displayPreview = display;
  }

  shouldHidePreview(): void {
    this.shouldShowPreview = false;
  }

  shouldRestorePreview(): void {
    this.shouldShowPreview = true;
  }

  // the selection

  get selectedSource(): Source | undefined {
    return this.streamSdk?.getSelectedSource();
  }

  resetSelected(): void {
    for (const source of this.#sources(true)) source.setSelected(false);
  }

  /** The current scene shows something; nothing while there is no scene yet. */
  get hasVisibleSource(): boolean | undefined {
    return this.streamSdk?.getCurrentScene()?.getSourceListFlat().some(isSeen);
  }

  /** The same of the picture that viewers have in director mode; nothing outside it. */
  get hasVisibleOutput(): boolean | undefined {
    const { output, sources } = programme();
    if (!output) return undefined;
    return itemsOf(output).some(({ source: uuid }) => {
      const source = sources[uuid];
      return source && source.type !== SourceType.GROUP && isSeen({ ...source, uuid });
    });
  }

  // what the current scene holds

  #sources(withGroups = false): readonly Source[] {
    return this.streamSdk?.getCurrentScene()?.getSourceListFlat(withGroups) ?? [];
  }

  getCurrentDefaultCamera(): Source | undefined {
    return this.#sources().find(({ type }) => type === SourceType.CAMERA);
  }

  getCurrentCameraByName(wanted: string): Source | undefined {
    return this.#sources().find(({ type, name }) => type === SourceType.CAMERA && name === wanted);
  }

  getCurrentDefaultDecklink(): Source | undefined {
    return this.#sources().find(({ type }) => type === SourceType.DECKLINK);
  }

  getTopVisibleCamera(): Source | undefined {
    return this.#sources().find(({ type, visible }) => type === SourceType.CAMERA && visible);
  }

  getCurrentDefaultAudioInput(): VolControl | undefined {
    return this.streamSdk?.volControls.find(({ type }) => type === DeviceKind.INPUT);
  }

  getCurrentDefaultAudioOutput(): VolControl | undefined {
    return this.streamSdk?.volControls.find(({ type }) => type === DeviceKind.OUTPUT);
  }

  // reports to the service

  reportLiveClientInfoToServer(): void {
    const liveId = this.currentLiveDetail?.id;
    if (liveId) quietly(liveRoomApi.reportLiveClientInfo({ liveId, msg: "{}" }));
  }

  /** Products are shown without beauty, if the host wants it so. */
  reportNoFilterOnProduct(stage: unknown): void {
    const liveId = this.currentLiveDetail?.id;
    if (!liveId || !onAir.isSeen) return;
    const itemNoBeauty = localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT) ? "1" : "0";
    quietly(liveRoomApi.reportItemNoBeauty({ liveId, stage, itemNoBeauty }));
  }
}

/** For reports that nobody waits for. */
function quietly(report: Promise<unknown>): void {
  report.catch((error: unknown) => rendererLogger.info("[StreamingStore]report fail", error));
}
