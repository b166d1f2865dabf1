import { type FeatureSwitches, storedValues } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { StoreItem } from "#common/stores.ts";
import { isSameString } from "#common/text.ts";
import type { FeatureSwitchKey } from "#renderer/base/tables/featureSwitchKeys.ts";

/** Which remote switch is kept where. Pure: the answers of the service in, what is stored out. */

type FeatureName = keyof FeatureSwitches;

/**
 * Switches of the client's configuration, by their names there: the feature switch that each one sets,
 * and its value when the configuration has none. Without such a value the store's own default holds.
 */
const clientSwitches: Readonly<Record<string, readonly [FeatureName, (boolean | number)?]>> = {
  enableGreenAuto: ["enableGreenAuto"],
  enableRecordCommonLog: ["enableRecordCommonLog"],
  disableTextElement: ["disableTextElement"],
  local_media_max_size: ["localMediaMaxSize"],
  lowestPowerLevelForGreenScreen: ["lowestPowerLevelForGreenScreen"],
  enableClientMixStreamVideo: ["enableClientMixStreamVideo", true],
  enableClientMixStreamVideoTimer: ["enableClientMixStreamVideoTimer", true],
  enable_mobile_camera: ["enableMobileCamera", true],
  enableAiCopilot: ["enableAiCopilot", true],
  disableRapidMode: ["disableRapidMode"],
  rapidModeForceOpen: ["rapidModeForceOpen"],
  enableLiveCopilotAutoDetect: ["enableLiveCopilotAutoDetect", false],
  enableCacheManagerSw: ["enableCacheManagerSw", true],
  enableDetectNetworkUnavailable: ["enableDetectNetworkUnavailable", true],
  enableSegmentLongLeg: ["enableSegmentLongLeg", true],
  enableStreamUnitChange: ["enableStreamUnitChange", true],
  webglPlayerFrameRate: ["webglPlayerFrameRate", 60],
  enableSystemBrowserErrorTip: ["enableSystemBrowserErrorTip", true],
  enableShowHwEncode: ["enableShowHwEncode", false],
};

export const REMOTE_SWITCH_KEYS = Object.keys(clientSwitches);
export const REMOTE_SWITCH_DEFAULTS: Readonly<Record<string, unknown>> = Object.fromEntries(
  Object.entries(clientSwitches).flatMap(([name, [, value]]) =>
    value === undefined ? [] : [[name, value]],
  ),
);

/** A right that the host lacks is missing or false. */
export type Permissions = Readonly<Partial<Record<string, unknown>>>;

/** Rights that are feature switches of the same name. */
const switchedByRight = [
  "enableSaveCacheFilePeriodically",
  "disableMicroModuleSandbox",
  "disableOverrideKorrinEnv",
  "unableMyFilterSpliteControl",
  "enableHotStreamExceptionAndDegrade",
  "enableSupport4K",
] as const satisfies readonly (FeatureName & FeatureSwitchKey)[];

const isOn = (permissions: Permissions, name: FeatureSwitchKey) =>
  isSameString(permissions[name], true);

export function featureSwitchesOf(
  permissions: Permissions,
  remote: Readonly<Record<string, unknown>>,
): StoreItem<FeatureSwitches>[] {
  const ofClient = Object.entries(clientSwitches).map(([name, [key]]) => {
    const isAllowed = key !== "enableAiCopilot" || isOn(permissions, "LiveDiagnosis");
    return itemOf(key, isAllowed ? remote[name] : false);
  });
  return [
    { key: "enableNewCommodityList", value: isOn(permissions, "enableNewCommodityListV2") },
    ...switchedByRight.map((key) => ({ key, value: isOn(permissions, key) })),
    ...ofClient,
  ];
}

/** The service writes yes and no, and numbers, as text too. */
function itemOf(key: FeatureName, value: unknown): StoreItem<FeatureSwitches> {
  const isNumber = typeof storedValues["feature-switch"][key].fallback === "number";
  const read = isNumber ? Number(value) : isSameString(value, true);
  return { key, value: value === undefined ? undefined : read } as StoreItem<FeatureSwitches>;
}

/** Rights that are kept in the default store. */
const storedRights = {
  ENABLE_NEW_EFFECT_MATERIAL: "enableNewEffectMaterial",
  ENABLE_PLAY_GIFT_EFFECTS: "enablePlayGiftEffects",
  ENABLE_PLAY_FACE_GIFT_EFFECTS: "enablePlayFaceGiftEffects",
  ENABLE_CLOSE_MEIYAN_BY_VIRTUAL_CAMERA: "enableCloseMeiyanByVirtualCamera",
  ENABLE_DUMP_AUDIO_DATA: "enableDumpAudioData",
  ENABLE_NEW_LIVE_EDIT: "enableLiveEdit_V2",
  ENABLE_CUSTOMER_SERVICE: "enableCustomerService",
  ENABLE_SOURCE_WARN_TIPS: "enableSourceWarnTips_V1",
  ENABLE_SCENE_SOURCE_REPORT: "doSceneSourceReport",
  ENABLE_AUDIO_PLAYOUT: "enableAudioPlayout",
  ENABLE_HIDE_OPERATE_COMMODITY: "enableHideOperateCommodity",
  ENABLE_ICON_FLUCTUATION: "enableIconFluctuation_V5",
  ENABLE_INCREMENT_UPDATE: "enableIncrementUpdate",
  ENABLE_SILENT_UPDATE: "enableSilentUpdate",
  ENABLE_DEGRADE_DYNAMIC_FILTERS: "enableDegradeDynamicFilters",
  ENABLE_EXIT_SERVER: "enableExitServer",
  ENABLE_VIRTUAL_CAMERA_LIMIT: "enableVirtualCameraLimit",
  ENABLE_RETRY_REQUEST: "enableRetryRequest",
  UNABLE_CHROME_AND_COLOR_FILTER: "unableChromeAndColorFilter",
  CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE: "enableMyTemplateConfig",
  ENABLE_VIDEO_SLIDE: "enableVideoSlide",
  ENABLE_VIDEO_SLIDE_RECORD: "enableVideoSlideRecord",
  UNABLE_SYNCHRON_SCENE: "unableSynchronScene",
  ENABLE_DEGRADE_RTMP: "enableDegradeRtmp",
  ENABLE_NEW_HOTSTREAM_CHECK: "enableNewHotStreamCheck",
  ENABLE_SUPPORT_UPLOAD_LOG: "enableSupportUploadLog",
} as const satisfies Partial<Record<keyof typeof StoreKey, FeatureSwitchKey>>;
type StoredRight = keyof typeof storedRights;

/** Hosts whose lives are guaranteed are not interrupted by an update. */
const notForGuaranteed: readonly string[] = ["ENABLE_INCREMENT_UPDATE", "ENABLE_SILENT_UPDATE"];

export function storedRightsOf(permissions: Permissions, isGuaranteed: boolean): StoreItem[] {
  return (Object.keys(storedRights) as StoredRight[]).map((name) => {
    const right = storedRights[name];
    // the one right that holds until it is taken away
    const isGiven = name === "UNABLE_SYNCHRON_SCENE" && permissions[right] === undefined;
    const value = isGiven || isOn(permissions, right);
    return {
      key: StoreKey[name],
      value: value && !(isGuaranteed && notForGuaranteed.includes(name)),
    };
  });
}

/** Whether traces of earlier installations are cleared, and whether the service decides that. */
export function registryCleaning(
  permission: unknown,
  stored: { permit: boolean | undefined; remove: boolean | undefined },
): { permit: boolean; remove: boolean | undefined } {
  const permit = isSameString(permission, true) ? (stored.permit ?? true) : true;
  const isTold = permission !== undefined && permission !== false;
  return { permit, remove: permit && isTold ? isSameString(permission, false) : stored.remove };
}
