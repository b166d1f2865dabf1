/*
 * Holds the live settings for the settings window and passes changes to the workbench. A store
 * starts from defaults; mount then lays the workbench's values over them, and from there on
 * changes are also sent out. The usual path of a choice is to log it, write it to the local store
 * if it is kept there, replace setting through #change and report usage. Plain products differ:
 * the request and the change of state are two separate methods.
 */
import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { holdsPartOf } from "#common/remoteLists.ts";
import { AudioChannels, AudioMode } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import {
  DEFAULT_GLOBAL_SETTING,
  type GlobalStreamSetting,
  FrameRate,
  type Resolution,
} from "#common/streamSettings.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { changeResolution, delayOf } from "#pages/liveSettings/choices.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { keepDelay } from "#renderer/base/streamDelay.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { GivenOf, OpenedWith } from "#windows/contract.ts";
import { liveSettings } from "#windows/liveSettings.ts";

export const workbench = workbenchOf(liveSettings);

type Change = Partial<GlobalStreamSetting>;
type ProductAnswer = GivenOf<
  (typeof liveSettings)["hears"][typeof IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]
>;

const log = (what: string, value: unknown) =>
  rendererLogger.info(`[GlobalStreamSetting]${what}`, value);

const MUSIC_NOTICE =
  "已开启音乐模式，为保证音质已为您关闭麦克风的增益和降噪，您可前往混音器进行相关设置";

/** The settings as the workbench had them when the window opened, with the host's changes over them. */
export class SettingsStore {
  setting: GlobalStreamSetting = { ...DEFAULT_GLOBAL_SETTING };
  /** Whether this machine's processor can carry the stream without overlays. */
  pureFlowCpuAllowed = true;
  noFilterOnProduct = localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT);
  readonly has4K = featureSwitchStore.isOn("enableSupport4K");
  /**
   * Until mount the values in force are unknown, and #change sends nothing.
   */
  #isMounted = false;
  #isHeldAt25 = false;

  constructor() {
    // autoBind lets panels pass methods as handlers without losing this. With deep off, mobx
    // tracks the reference of setting and not its fields, so setting must be replaced, not
    // mutated.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  mount({ settings, isHeldAt25 = false }: OpenedWith<typeof liveSettings>): void {
    // The workbench wins over changes made before it answered; keys it leaves out keep their
    // value.
    this.setting = { ...this.setting, ...settings };
    this.#isMounted = true;
    this.#isHeldAt25 = isHeldAt25;
    // Not awaited: the window is usable meanwhile, with the pure stream allowed until the check
    // says otherwise.
    void this.#checkProcessor();
  }

  async #checkProcessor(): Promise<void> {
    try {
      // If either request fails, the catch leaves pureFlowCpuAllowed as it was.
      const [config, processor] = await Promise.all([
        liveConfigApi.fetchPureFlowConfig(),
        queryProcessorName(),
      ]);
      this.#allowPureFlow(isListed(config["whiteListCpuOfPureFlow"], processor));
    } catch (error) {
      rendererLogger.info("[GlobalStreamSetting]no processors of the pure stream", error);
    }
  }

  readonly #allowPureFlow = (isAllowed: boolean): void => {
    this.pureFlowCpuAllowed = isAllowed;
  };

  // picture

  chooseResolution(resolution: Resolution): void {
    log("输出分辨率", resolution);
    // Computed from the old setting, so it must come before #change. Going from 1080P at 30 to
    // 720P gives the new size plus a rate of 25, and both are sent as one change.
    const change = changeResolution(this.setting, resolution, this.has4K);
    localStore.set(StoreKey.USER_OUTPUT_RESOLUTION, resolution);
    if (change.fpsType !== undefined) localStore.set(StoreKey.USER_STREAM_FPS, change.fpsType);
    // A missing flag leaves the stored encoder alone; false is not written here.
    if (change.openHwEncode) localStore.set(StoreKey.OPEN_HW_ENCODE, true);
    this.#change(change);
    sendUsage("operation", change);
  }

  chooseRate(fpsType: FrameRate): void {
    log("帧率", fpsType);
    localStore.set(StoreKey.USER_STREAM_FPS, fpsType);
    this.#change({ fpsType });
    if (this.#isHeldAt25) log("输出帧率强制设置为25fps", localStore.get(StoreKey.MAIN_USER_ID));
    // Even when the rate is held at 25, the host's choice is what is stored and sent to the
    // workbench; the usage report alone names 25.
    sendUsage("operation", { fpsType: this.#isHeldAt25 ? FrameRate.FRAME_25FPS : fpsType });
  }

  chooseEncoder(openHwEncode: boolean): void {
    log("视频编码", openHwEncode);
    localStore.set(StoreKey.OPEN_HW_ENCODE, openHwEncode);
    this.#change({ openHwEncode });
    sendUsage("operation", { openHwEncode });
  }

  // sound

  chooseSound(audioMode: AudioMode): void {
    log("音频模式", audioMode);
    const isMusic = audioMode === AudioMode.MUSIC_MODE;
    // Music forces stereo; leaving it keeps the channels as they are, so they stay double.
    const audioChannels = isMusic ? AudioChannels.DOUBLE : this.setting.audioChannels;
    // The mode is saved but the channels are not: AUDIO_CHANNEL_USER_SELECTION is written by
    // setStereo.
    localStore.set(StoreKey.AUDIO_MODE_USER_SELECTION, audioMode);
    this.#change({ audioMode, audioChannels });
    if (isMusic) toast.info(MUSIC_NOTICE);
    sendUsage("operation", { audioMode, audioChannels });
  }

  setStereo(isStereo: boolean): void {
    const audioChannels = isStereo ? AudioChannels.DOUBLE : AudioChannels.SINGLE;
    localStore.set(StoreKey.AUDIO_CHANNEL_USER_SELECTION, audioChannels);
    this.#change({ audioChannels });
    sendUsage("operation", { audioChannels });
  }

  /** The workbench acts on the first of the two changes. */
  synchronise(): void {
    this.#change({ isSetSyncAudioVideo: true });
    // Lowers the flag again, so that it does not stay true in setting and the next press is a
    // change from false once more.
    setTimeout(() => this.#change({ isSetSyncAudioVideo: false }), 1000);
    sendUsage("operation", { setSyncAudioVideo: true });
  }

  // push

  setDelay(seconds: number): void {
    log("推流延迟", seconds);
    // Raised before it is kept and sent, so both places get the same number: 2 becomes 3, 0 stays
    // 0.
    const streamDelaySecond = delayOf(seconds);
    keepDelay(streamDelaySecond);
    this.#change({ streamDelaySecond });
  }

  setPureFlow(isOpen: boolean): void {
    // The switch says open while the key and the setting say closed, hence the negation.
    localStore.set(StoreKey.CLOSE_PURE_FLOW, !isOpen);
    this.#change({ closePureFlow: !isOpen });
    sendUsage("operation", { openPureFlow: isOpen });
  }

  // live room and program

  allowCalls(allowedIncomingCall: boolean): void {
    log("允许其他人连我", allowedIncomingCall);
    this.#change({ allowedIncomingCall });
    // Not awaited; a failed call is logged and the setting stays as the host chose it.
    unheeded(liveConfigApi.updateLinkCallStatus(allowedIncomingCall));
  }

  hideNames(hideUserNick: boolean): void {
    log("直播间隐藏用户信息", hideUserNick);
    this.#change({ hideUserNick });
    unheeded(liveConfigApi.updateHideNick(hideUserNick));
  }

  offerExisting(addExistingSource: boolean): void {
    log("支持添加已有元素", addExistingSource);
    localStore.set(StoreKey.ADD_EXISTING_SOURCE, addExistingSource);
    this.#change({ addExistingSource });
  }

  /** The box follows the workbench's answer. */
  askForPlainProducts(isWished: boolean): void {
    log("商品无滤镜", isWished);
    // noFilterOnProduct is not touched here, so a refused wish does not show as granted.
    workbench.say(IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT, isWished);
    sendUsage("operation", { noFilterOnProduct: isWished });
  }

  takePlainProducts(answer: ProductAnswer): void {
    const { enabled, success, msg } = answer;
    // Taken over whether or not the wish succeeded; success decides the message alone.
    this.noFilterOnProduct = enabled;
    const state = enabled ? "开启" : "关闭";
    if (success) toast.success(`您当前已${state}商品无滤镜功能，美颜滤镜仅针对面部等皮肤区域生效`);
    else if (msg) toast.error(msg);
  }

  signOutAtExit(isLogoutWhenAppExit: boolean): void {
    log("应用退出前默认退出登录", isLogoutWhenAppExit);
    localStore.set(StoreKey.IS_LOGOUT_WHEN_APP_EXIT, isLogoutWhenAppExit);
    this.#change({ isLogoutWhenAppExit });
  }

  allowSmallWindows(isSupportResizeWindow: boolean): void {
    log("窗口大小支持自由调整", isSupportResizeWindow);
    localStore.set(StoreKey.IS_SUPPORT_RESIZE_WINDOW, isSupportResizeWindow);
    this.#change({ isSupportResizeWindow });
  }

  /** The workbench hears of nothing but the change: the rest may be newer there than here. */
  readonly #change = (change: Change): void => {
    // A new object each time, which is what makes the observers render.
    this.setting = { ...this.setting, ...change };
    if (this.#isMounted) workbench.say(IpcChannel.EVENT_CACHE_STREAM_SETTING, change);
  };
}

export interface PanelProps {
  store: SettingsStore;
  /** On air nothing changes that viewers would notice as a break. */
  isLocked: boolean;
}

/** An empty entry stands for every processor. */
function isListed(list: unknown, processor: string): boolean {
  // The list comes from remote configuration and may have another shape, so includes is tried on
  // arrays alone.
  return (Array.isArray(list) && list.includes("")) || holdsPartOf(list, processor);
}

function unheeded(call: Promise<unknown>): void {
  // Without this handler a rejected call would surface as an unhandled rejection.
  call.catch((error: unknown) => rendererLogger.error("[GlobalStreamSetting]", error));
}
