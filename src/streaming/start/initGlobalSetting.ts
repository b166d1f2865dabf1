/*
 * Settles how the host streams, from the service's answers, the stored choices and the engine's
 * present settings. The requests are started apart from their use, so the caller can hold the
 * promise while the engine starts; initGlobalSetting awaits it, rates the machine, chooses
 * resolution, frame rate and audio, and merges the parts so that later spreads win. On the way it
 * writes to localStore and rapidModeStore, and some of these writes are read again further down,
 * so the order of the steps matters. An error is caught and logged here, and the returned promise
 * still resolves.
 */
import { LiveMode } from "#common/live.ts";
import { isWithin } from "#common/remoteLists.ts";
import { StoreKey } from "#common/storeKey.ts";
import {
  type GlobalStreamSetting,
  type EncoderPreset,
  type EncoderType,
  type FrameRate,
  Resolution,
} from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { hasHardwareEncoder } from "#platform/media/hardwareEncoder.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore, rapidModeStore } from "#renderer/base/stores.ts";
import { isHeldAt25 } from "#streaming/sdk/heldRate.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { confirm1080Inspect } from "#streaming/start/resolutionNotices.ts";
import {
  type HardwareCodecRules,
  type Resolution1080Rules,
  type StreamAbilities,
  streamAbilitiesOf,
} from "#streaming/start/streamAbilities.ts";
import { chooseAudio, chooseFrameRate, chooseResolution } from "#streaming/start/streamChoice.ts";
import type { AnchorInfo } from "#streaming/state/anchorInfo.ts";
import { LayoutControl } from "#streaming/state/callStates.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

/**
 * The service is asked for rights by these strings, and can() in initGlobalSetting looks the
 * answers up by the same ones. A right that is newly read there has to be added here too.
 */
const RIGHTS = [
  "pureStreamV2Enabled",
  "1080p",
  "dynamic1080p",
  "hasVideoSourceExceedLimit",
  "initOpenMusicMode",
  "zdvLiveGameEnable60fps",
  "enableClientLinkmicStreamMix",
];

/** What the service says of the way in which this host streams. */
export const askForStreamSetting = () =>
  Promise.all([
    liveRoomApi.queryLiveConfig(),
    liveConfigApi.queryPermissions(RIGHTS),
    liveConfigApi.fetch1080pConfig() as Promise<Resolution1080Rules>,
    liveRoomApi.queryClientConfig(),
    liveConfigApi.queryDualChannelPermission(),
    queryProcessorName(),
  ]);

/** What is not named here is lost with the last run, so only this may be: it comes with scene and live. */
type SettledAtStart = Partial<GlobalStreamSetting> &
  Omit<
    GlobalStreamSetting,
    "isLandscape" | "streamDelaySecond" | "useSelfRtmp" | "encodeLevel" | "encodeType"
  >;

/** Works out how the host streams, and hands it to the engine. What he has stays when that fails. */
export async function initGlobalSetting(
  streaming: StreamingStore,
  streamSdk: StreamSdk,
  host: AnchorInfo,
  asked: ReturnType<typeof askForStreamSetting>,
): Promise<void> {
  try {
    // Runs before the first await because it also stores CLOSE_PURE_FLOW and OPEN_HW_ENCODE, which
    // preferences() and prefersAdapter() read below.
    const rapid = rapidModeSetting();
    // The order must match the list in askForStreamSetting. One rejected request rejects the
    // whole, and then nothing below runs and the setting is not updated.
    const [live, rights, rules, client, dual, cpu] = await asked;
    const can = (name: string) => isSameString(rights[name], true);
    // A machine that has no stored figure yet counts as 0.
    const power = localStore.get(StoreKey.CPU_POWER) ?? 0;
    const machine = {
      ...host,
      cpu,
      power,
      gpu: textOf(localStore.get(StoreKey.CURRENT_GPU)),
      deviceId: streamSdk.getYqdid().yqdid ?? "",
      hasEncoder: await hasHardwareEncoder(),
    };
    const abilities = streamAbilitiesOf(machine, hardwareRules(), rules);
    streaming.linkmicLocalClientMixStream = can("enableClientLinkmicStreamMix")
      ? LayoutControl.CLIENT
      : LayoutControl.SERVER;
    // Not awaited, so a question to the host does not hold up his setting.
    void confirm1080Inspect(abilities, isHeldAt25(streaming.nodeSdkConfig));

    const current = streamSdk.getStreamSettings();
    // Both limits are undefined when the service has no customized config for this host.
    const { pushFps, resolution: lines } = client.userCustomizedConfig ?? {};
    const has60fps = can("zdvLiveGameEnable60fps");
    const { has1080 } = abilities;
    const resolutionType = chooseResolution({
      cached: localStore.get(StoreKey.USER_OUTPUT_RESOLUTION),
      current: current["ResolutionType"] as Resolution | undefined,
      has1080,
      has4k: featureSwitchStore.isOn("enableSupport4K"),
      limit: lines,
    });
    // Number(undefined) is NaN, so a missing limit ends as 0 in maxFps and maxResolution, while a
    // pushFps of "30" gives 30. The choosers get the raw limits instead, where a missing one stays
    // undefined.
    const stream = {
      ...currentSetting(current),
      ...chooseAudio({
        chosen: {
          mode: localStore.get(StoreKey.AUDIO_MODE_USER_SELECTION),
          channels: localStore.get(StoreKey.AUDIO_CHANNEL_USER_SELECTION),
        },
        current: current["AudioMode"],
        hasDualChannel: isSameString(dual["enableDualChannel"], true),
        hasMusicMode: can("initOpenMusicMode"),
      }),
      fpsType: chooseFrameRate({
        cached: localStore.get(StoreKey.USER_STREAM_FPS),
        current: current["FpsType"] as FrameRate | undefined,
        has1080,
        has60fps,
        limit: pushFps,
      }),
      resolutionType,
      enable1080PStream: has1080,
      dynamicResolution: can("dynamic1080p"),
      maxFps: Number(pushFps) || 0,
      maxResolution: Number(lines) || 0,
    };
    const hasPureFlow = can("pureStreamV2Enabled");
    // Stores its findings for other windows as well as answering. It judges the resolution chosen
    // above, not the one that rapid mode may put over it in the final merge.
    const isAdapterDefault = keepAdapterRules(abilities, resolutionType, power, hasPureFlow);
    // The host would get 720 by choice, but rapid mode lifts him to 1080; the flag records that
    // this lift took place.
    if (
      resolutionType === Resolution.RESOLUTION_720X1280 &&
      rapid.resolutionType === Resolution.RESOLUTION_1080X1920
    )
      rapidModeStore.set("improve1080p", true);

    // rapid is spread last so that it beats the host's own choices: with 720 in stream and 1080 in
    // rapid, the setting says 1080. It holds just the keys that rapid mode decides, so the others
    // pass through untouched.
    const setting: SettledAtStart = {
      ...stream,
      ...preferences(),
      has1080,
      cpuEnableFor1080: abilities.cpuEnableFor1080,
      gpuEnableFor1080: abilities.gpuEnableFor1080,
      showHwEncodeSwitch: abilities.showHwEncodeSwitch,
      has30fps: has1080,
      has60fps,
      allowedIncomingCall: isSameString(live.linkCallInStatus, 1),
      hideUserNick: isSameString(live.hideNickStatus, 1),
      openHwEncode: prefersAdapter() || isAdapterDefault,
      hasVideoSourceExceedLimit: can("hasVideoSourceExceedLimit"),
      hasPureFlow,
      ...rapid,
    };
    // Handed over before the report is sent, so an error in the reporting cannot cost the host his
    // setting.
    streaming.updateGlobalSetting(setting);
    streamSdk.sendStreamActionLog("ovlive_1080p_info", undefined, {
      version: appInfo.version,
      userId: host.userId,
      enable: has1080,
      cpuInfo: cpu,
      is_cpu_whitelist: abilities.cpuEnableFor1080,
      is_not_judgeCpu: abilities.isFixed,
    });
    streamSdk.setServerLocalTimeMsGap(streaming.cdnTimeGap);
  } catch (error) {
    // Swallowed on purpose of the flow: initSdk chains fitCameras and the graphics report to this
    // promise, and they run after a failure too.
    rendererLogger.error("load global streaming setting error:", error);
  }
}

/** What rapid mode settles, whatever else is known. */
function rapidModeSetting(): Partial<GlobalStreamSetting> {
  const config = rapidModeStore.get("rapidConfig") as
    | { rapidLiveParams?: Record<string, { enable?: boolean } | undefined> }
    | undefined;
  const modules = config?.rapidLiveParams;
  // Outside speed mode, or without parameters, the empty object changes nothing when it is spread,
  // and the store is left alone.
  if (rapidModeStore.get("liveMode") !== LiveMode.SPEED || !modules) return {};
  const isOn = (name: string) => isSameString(modules[name]?.enable, true);
  const encodesOnAdapter = isOn("video_encode");
  // Stored as well as returned: the returned values decide this start's setting, the stored ones
  // reach whoever reads the keys later.
  localStore.set(StoreKey.CLOSE_PURE_FLOW, true);
  if (encodesOnAdapter) localStore.set(StoreKey.OPEN_HW_ENCODE, true);
  // Spreading false adds no key, so a module that is off leaves the host's own value standing
  // instead of replacing it with undefined or false.
  return {
    closePureFlow: true,
    ...(encodesOnAdapter && { openHwEncode: true }),
    ...(isOn("1080p_enable") && { resolutionType: Resolution.RESOLUTION_1080X1920 }),
  };
}

/**
 * Collects the stored rules by which streamAbilitiesOf judges hardware encoding. They are read at
 * the time of the call, and the cast of byLevel checks nothing at run time.
 */
function hardwareRules(): HardwareCodecRules {
  return {
    refusedDevices: localStore.get(StoreKey.BLACK_LIST_DEVICEID_FOR_HARDWARECODEC),
    isForUser: localStore.isOn(StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID),
    isForLevel: localStore.isOn(StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1),
    byLevel: localStore.get(
      StoreKey.ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG,
    ) as HardwareCodecRules["byLevel"],
    isShownToAll: featureSwitchStore.isOn("enableShowHwEncode"),
    adapters: localStore.get(StoreKey.GPU_LIST_FOR_HWCODEC),
  };
}

/** Other windows read them too. Answers whether the adapter encodes unless the host says otherwise. */
function keepAdapterRules(
  { has1080, cpuEnableFor1080, gpuEnableFor1080 }: StreamAbilities,
  resolution: Resolution,
  power: number,
  hasPureFlow: boolean,
): boolean {
  const is1080 = resolution === Resolution.RESOLUTION_1080X1920;
  const rule = localStore.get(
    StoreKey.SOFTWARE_SWITCH_HWCODEC_CONFIG,
  ) as HardwareCodecRules["byLevel"];
  // All three must hold: the machine may do 1080, 1080 is what was chosen, and the power lies
  // within the stored rule. At 720 the answer is false, whatever the power.
  const isDefault = has1080 && is1080 && isWithin(rule?.cpuPower, power);
  // The processor does not qualify for 1080 but the adapter does, so 1080 depends on the adapter.
  // With cpuEnableFor1080 false and gpuEnableFor1080 true this is true at 1080 and false at 720.
  const isNeeded = !cpuEnableFor1080 && is1080 && gpuEnableFor1080;
  // False is written too, so that a true from an earlier start does not outlive a change of
  // resolution or rules.
  localStore.setList([
    { key: StoreKey.HARDWARE_ENABLE_FOR_1080, value: isNeeded },
    { key: StoreKey.GPU_DEFAULT_FOR_1080, value: isDefault },
    { key: StoreKey.HAS_PURE_FLOW, value: hasPureFlow },
  ]);
  return isDefault;
}

/**
 * Tests for presence first, because a stored "off" is a choice of the host and must not fall
 * through to the preference for his id. That preference counts only while he has stored nothing.
 */
const prefersAdapter = () =>
  localStore.isOn(
    localStore.has(StoreKey.OPEN_HW_ENCODE)
      ? StoreKey.OPEN_HW_ENCODE
      : StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID,
  );

function currentSetting(current: Readonly<Record<string, unknown>>) {
  // A missing value becomes NaN, which is not above 0, so both it and 0 end as 1; a 2 stays 2.
  const noise = Number(current["AudioDenoise"]);
  // The encoder keys are left out when the engine does not name them, rather than set to
  // undefined. That is why SettledAtStart lets them be absent.
  return {
    audioDenoise: noise > 0 ? noise : 1,
    ...(current["EncodeLevel"] !== undefined && {
      encodeLevel: current["EncodeLevel"] as EncoderPreset,
    }),
    ...(current["EncodeType"] !== undefined && {
      encodeType: current["EncodeType"] as EncoderType,
    }),
  };
}

/** What the host has settled in the program's windows. */
function preferences() {
  // closePureFlow is on unless false was stored, so a host who never chose has it on.
  // isSetSyncAudioVideo is not read from the store and starts as false at each call.
  return {
    closePureFlow: !isSameString(localStore.get(StoreKey.CLOSE_PURE_FLOW), false),
    openAutoTrack: localStore.isOn(StoreKey.OPEN_AUTO_TRACK),
    addExistingSource: localStore.isOn(StoreKey.ADD_EXISTING_SOURCE),
    isLogoutWhenAppExit: localStore.isOn(StoreKey.IS_LOGOUT_WHEN_APP_EXIT),
    isSupportResizeWindow: localStore.isOn(StoreKey.IS_SUPPORT_RESIZE_WINDOW),
    isSetSyncAudioVideo: false,
  };
}
