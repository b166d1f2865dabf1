import { LiveMode } from "#common/live.ts";
import type { OpenStoreFile, StoreContent } from "#common/storeFile.ts";
import { LocalStore, NamedStore } from "#common/stores.ts";

/**
 * Every store of the program with its defaults. The names are the files' names in the data folder
 * ("feature-switch" is feature-switch.json), so they stay.
 */
export function openStores(open: OpenStoreFile) {
  const local = (name: string) => new LocalStore(open(name));
  const named = <Content extends object>(name: string, defaults: Content) =>
    new NamedStore(open(name, defaults as StoreContent), defaults);

  return {
    /** The default store: the keys of `StoreKey`, settings of panels, check boxes of dialogs. */
    localStore: local("config"),
    /** `DOWNLOADER_FILE_MAP`: where a downloaded address lies. */
    downloaderStore: local("downloader"),
    /** Copies made of local files, and local pictures uploaded already. */
    tempFileStore: local("tempFile"),
    /** `CUSTOM_SHORTCUTS`: the host's own keys over the default ones. */
    shortcutStore: local("shortcut"),

    /** `windows.<window type>.baseInfo`: where each window stood last in this run. */
    windowConfigStore: named("windowConfig", {}),
    featureSwitchStore: named("feature-switch", featureSwitches),
    beforeLiveDetectStore: named("before-live-detect", {
      showEntry: false,
      config: { ...detectConfig, detectActionConfig: [] as unknown[] },
    }),
    duringLiveDetectStore: named<{
      cachedDetectData: unknown[];
      pendingDetectData: unknown[];
      /** Milliseconds. */
      latestCheckedDetectTimestamp?: string;
      /** The live in which they were detected. */
      liveId?: string;
      config: typeof detectConfig;
    }>("during-live-detect", {
      cachedDetectData: [],
      pendingDetectData: [],
      config: detectConfig,
    }),
    afterLiveReviewStore: named("after-live-review", {
      config: {
        regex: "",
        enable: false,
        minVersion: "",
        maxVersion: "",
        reviewConfig: [] as unknown[],
      },
    }),
    /** The address of the commodity list opened last. */
    commodityStore: named("commodity", { commodityListUrl: "" }),
    userGuideStore: named("user-guide", {
      guideConfigs: [] as unknown[],
      userGuideStorage: {},
      userGuideSetting: { hasTourGuideFinished: false },
    }),
    liveCopilotStore: named("live-copilot", {
      hasOpened: false,
      sessionId: "",
      chatCache: { messages: [] as unknown[], messageInteractionMap: {} },
    }),
    /** Beauty configuration kept for reconnects and child windows. */
    configLocalStore: named("configLocal", {}),
    /** What the experience tracker was told to report. */
    oqmConfigStore: named<{ config?: Record<string, unknown> }>("oqm-config", {}),
    rapidModeStore: named<{ rapidConfig?: unknown; liveMode: LiveMode; improve1080p: boolean }>(
      "rapid-mode",
      { liveMode: LiveMode.NORMAL, improve1080p: false },
    ),
    /** What the engine was started with last, for reconnects. */
    sdkConfigStore: named<{ config?: unknown; powerConfig?: unknown }>("sdk-config", {}),
    /** Notices given once. */
    stateMarkStore: named("state-mark", {}),
    /** A text source being edited when its window went. */
    sourceEditStore: named<{ historyEditText?: unknown }>("source-edit", {}),
  };
}

export type Stores = ReturnType<typeof openStores>;

const detectConfig = {
  regex: "",
  enable: false,
  minVersion: "",
  maxVersion: "",
  detectTipConfig: [] as unknown[],
};

/** Remote switches; the workbench writes them when the engine starts. */
const featureSwitches = {
  enableAiCopilot: false,
  enableNewCommodityList: false,
  disableOverrideKorrinEnv: false,
  disableMicroModuleSandbox: false,
  enableSaveCacheFilePeriodically: true,
  enableDetectNetworkUnavailable: true,
  unableMyFilterSpliteControl: true,
  enableRunWithTest: false,
  enableHotStreamExceptionAndDegrade: false,
  enableSupport4K: false,
  enableGreenAuto: false,
  enableRecordCommonLog: false,
  permitQVRemoveYQReg: true,
  disableTextElement: false,
  /** Megabytes; -1 = no limit. */
  localMediaMaxSize: -1,
  lowestPowerLevelForGreenScreen: 3,
  enableClientMixStreamVideo: true,
  enableClientMixStreamVideoTimer: true,
  disableRapidMode: false,
  rapidModeForceOpen: false,
  enableLiveCopilotAutoDetect: false,
  enableCacheManagerSw: true,
  enableSegmentLongLeg: true,
  enableMobileCamera: true,
  enableStreamUnitChange: true,
  webglPlayerFrameRate: 60,
  enableSystemBrowserErrorTip: true,
  enableShowHwEncode: false,
};
export type FeatureSwitches = typeof featureSwitches;
