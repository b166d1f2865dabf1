import { StoreKey } from "#common/storeKey.ts";
import type { StopStreamReason } from "#common/stream.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { StreamSdkInitConfig } from "#streaming/sdk/bridge/startConfiguration.ts";
import { DeviceAbility } from "#streaming/sdk/deviceAbility.ts";
import { listenToEngine } from "#streaming/sdk/engineCallbacks.ts";
import { EngineOperations } from "#streaming/sdk/engineOperations.ts";
import { findPushAddress, pushInfoOf, type PushInfo } from "#streaming/sdk/pushStream.ts";
import { keepSourceIds } from "#streaming/sdk/restoreScenes.ts";
import { followRoomStatus } from "#streaming/sdk/roomStatistics.ts";
import type { EngineServices } from "#streaming/sdk/services.ts";
import { ACTIVE_PAGE, currentLive, loginId, sendTrace } from "#streaming/sdk/usageReports.ts";

const STATISTICS_AFTER = 5000;
const ABILITY_CHECK_AFTER = 8000;
const HEARTBEAT = 60_000;

/**
 * The workbench's engine: its state, and all that can be done with it. One a window; after the loss of
 * the engine's process a new one takes its place.
 */
export class StreamSdk extends EngineOperations {
  #pushedLive = "";
  /** What ends each timer. */
  readonly #timers: (() => void)[] = [];

  constructor(config: StreamSdkInitConfig, filterConfig: object, services: EngineServices) {
    super(config, filterConfig, services);
    const { userId, mainUserId } = config;
    sendTrace(this, "InitSDKCostTime", {
      costTime: this.sdkLoadSpendTime,
      userId,
      liveId: currentLive()?.id,
    });
    localStore.set(StoreKey.LIVE_SDK_VERSION, this.version);
    this.bridge.RegisterGlobalCallback();
    if (!config.isMainReconnect && !config.isSdkReconnect) this.checkDeviceAbilitySupported();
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

  // push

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
    // who reads the address of the live's own input could push to it
    const support = { ...(mainSupportInfo as object | undefined), cur_input_stream_url: undefined };
    const told = { ...info, liveDetail: undefined, main_support_info: support };
    rendererLogger.info("[StreamSdk]setStreamInfo", told);
    this.bridge.SetPushInfo(info);
  }

  /**
   * To `streamUrl`, the host's own address, or to where the service wants the live: it is asked unless the
   * caller knows `pushAddress` already. Nothing comes of it when the host has said something else since `word`.
   * Harmless while one is pushed. With `goesOn` a running push stays where it is: the service would name the next
   * free place.
   */
  async startStreaming(start: {
    readonly word: number;
    readonly preferGpuEncode?: boolean;
    readonly anchorLevel?: number | string;
    readonly streamUrl?: string;
    readonly pushAddress?: string | undefined;
    readonly goesOn?: boolean;
    readonly isNew?: boolean;
    readonly resetStartStreamFlag?: boolean;
  }): Promise<void> {
    const { word, preferGpuEncode, anchorLevel, streamUrl, isNew = false } = start;
    const resolution = String(this.getStreamSettings()["ResolutionType"]);
    rendererLogger.info(`View_FuncUse_Resolution_${resolution}_PreferGpuEncode_${preferGpuEncode}`);
    this.sendStreamActionLog("ovlive_start_stream");
    const isThere = start.goesOn === true && this.checkIsStreaming();
    const address = isThere
      ? undefined
      : streamUrl || start.pushAddress || (await findPushAddress(this.#pushedLive));
    this.bridge.StartStream(
      JSON.stringify({
        word,
        preferGpuEncode,
        anchorLevel: Number(anchorLevel),
        cpuPower: Number(localStore.get(StoreKey.CPU_POWER)),
        gpuPower: Number(localStore.get(StoreKey.GPU_POWER)),
        streamUrl: address,
        isNew,
        resetStartStreamFlag: start.resetStartStreamFlag ?? false,
      }),
    );
  }

  stopStreaming(reason: StopStreamReason): void {
    this.services.tryStopPureStream();
    this.bridge.StopStream(true, reason);
  }

  // timers

  syncRoomStatus(mainUserId: string): void {
    this.#timers.push(followRoomStatus(this, mainUserId));
  }

  checkOpenclAbility(): void {
    this.bridge.CheckDeviceAbility(DeviceAbility.OpenCl);
  }

  checkDeviceAbilitySupported(): void {
    this.isOpenclSupported();
    this.#after(ABILITY_CHECK_AFTER, () => this.checkOpenclAbility());
  }

  /** Before a new engine takes its place. Scenes and a running push are not touched. */
  destroy(): void {
    for (const end of this.#timers.splice(0)) end();
    keepSourceIds(this);
    // the next engine's models listen to the same sources
    for (const source of this.scenes.flatMap((scene) => scene.getSourceListFlat(true)))
      source.bridge.forgetModel();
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
