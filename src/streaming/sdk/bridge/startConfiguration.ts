/*
 * Turns the workbench's start configuration, stored settings and the machine's adapters into the
 * arguments of the engine's configuration call. `configureEngine` has the graphics judged first,
 * because the switches depend on that result, then takes or works out the power ratings, describes
 * the app and calls `InitOvliveSdkConfig`. After the call it writes the results to `localStore`,
 * where the judged beauty configuration replaces the one it was made from. Rating the machine also
 * fills `sdkConfigStore` and `rapidModeStore`.
 */
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { GpuSelection } from "#common/stream.ts";
import { isSameString, textOf } from "#common/text.ts";
import { client } from "#platform/media/client/pageClient.ts";
import type { Adapter } from "#platform/media/protocol.ts";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { LOG_DIR, readInfoFromLocalPath } from "#renderer/base/jsonFiles.ts";
import { isWin7, isWindows } from "#renderer/base/pageSurroundings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore, rapidModeStore, sdkConfigStore } from "#renderer/base/stores.ts";
import { CLIENT_APP_NAME } from "#streaming/sdk/bridge/clientAppName.ts";
import {
  getBestMatchComputingPowerInfo,
  type KnownPower,
  type PowerLevels,
  type RatedDevice,
  rated,
} from "#streaming/sdk/bridge/computingPower.ts";
import { DEFAULT_SWITCH_DATA_MAP } from "#streaming/sdk/bridge/defaultSwitchData.ts";

/** What the workbench starts the engine with. */
export interface StreamSdkInitConfig {
  /**
   * False keeps `online_mode` off; true is not enough by itself, since `isPre()` turns it off as
   * well.
   */
  readonly isProd: boolean;
  readonly userId: string;
  readonly mainUserId: string;
  readonly resourceLevel?: number | string;
  /** The page has come back after a crash; the engine may still run. */
  readonly isMainReconnect?: boolean;
  /** The engine's process was lost. */
  readonly isSdkReconnect?: boolean;
  /**
   * Goes to the engine whole, with `orvApmConfig` put in; only the match rules and the two
   * rapid-live members are read here.
   */
  readonly nodeSdkConfig: RemoteSdkConfig;
  readonly computingPowerQVConfig?: PowerConfig;
  readonly orvApmConfig?: unknown;
  readonly enableGetGpuInfo?: boolean;
  readonly forceDiscreteCard?: boolean;
  /**
   * Not enough by itself: the current adapter must also be on the stored `whiteListGpuOfCuda`.
   */
  readonly enableSwitchCuda?: boolean;
  /**
   * One of four conditions for `enable_pyxo_ipc_filter`, beside Windows, a version other than 7
   * and a judged beauty configuration that allows it.
   */
  readonly enablePyxoIPC_V5?: boolean;
  readonly enableDegradeDynamicFilters?: boolean;
  readonly enableRunWithTest?: boolean;
  /**
   * These go ahead of the flags made here. Ids are not compared, so an id named in both places is
   * sent twice.
   */
  readonly featureSwitchConfig?: readonly ConfigItem[];
  /**
   * Without it `ratePower` returns nothing and stores nothing.
   */
  readonly computingPowerServerConfig?: {
    readonly cpu: readonly KnownPower[];
    readonly gpu: readonly KnownPower[];
  };
  /**
   * Ratings made earlier. When they are given they are used as they stand, and neither
   * `sdkConfigStore` nor `rapidModeStore` is written.
   */
  readonly powerConfig?: PowerInfo;
  /** The first processor's model. */
  readonly cpuName?: string;
}

export interface ConfigItem {
  readonly id: string;
  readonly value: string;
  readonly type: string;
}

/** The remote configuration of the engine, as far as it is read here. */
export interface RemoteSdkConfig extends Readonly<Record<string, unknown>> {
  readonly computingPowerMatchConfig?: {
    readonly allMatchRule?: readonly string[];
    /**
     * Whole adapter names, not parts of names. Such an adapter is looked up under the processor's
     * name.
     */
    readonly gpuMatchRule?: readonly string[];
  };
  readonly RapidLiveParams?: readonly {
    readonly strategy_level: unknown;
    readonly modules: readonly { readonly name?: string; readonly enable?: boolean }[];
  }[];
  readonly RapidLivePowerRange?: unknown;
}

interface PowerConfig {
  readonly CPU_Power_Level?: PowerLevels;
  readonly GPU_Power_Level?: PowerLevels;
  readonly Device_Power_Level?: unknown;
  readonly PyxoBeauty_Power_Level?: unknown;
}

/** How strong the machine is. */
export interface PowerInfo {
  readonly CPU: RatedDevice;
  readonly GPU: readonly RatedDevice[];
  readonly Device_Power_Level: unknown;
  readonly PyxoBeauty_Power_Level: unknown;
  /**
   * Keyed by the names in `beautyRights`; the values are the texts "true" and "false", not
   * booleans.
   */
  readonly PyxoBeauty_UserId_WhiteList: Readonly<Record<string, string>>;
}

/** Which beauty features a host may use, by the member of his beauty configuration that says so. */
const beautyRights = {
  SkinSegment: "isEnableSkinAlphaByUid",
  SkinBlurAlpha: "isEnableCommonBlurAlphaByUid",
  AIMeiyan: "isEnableAIBlurAlphaByUid",
  AIMeiyanMultipleFace: "isEnableGanSkinMultipleFaceByUid",
  BeautyBody: "isEnableBeautyBodyByUid",
  BrightEnhance: "isEnableBrightEnhanceByUid",
} as const;

type BeautyConfig = Readonly<Record<string, unknown>>;

/** Works out what the engine is started with, hands it over, and keeps what others read later. */
export function configureEngine(config: StreamSdkInitConfig, extra: object): void {
  const cpuName = config.cpuName?.trim() ?? "";
  const { currentGpu, forceDiscrete, beautyConfig } = judgeGraphics(config, cpuName);
  const switches = [
    ...(config.featureSwitchConfig ?? []),
    flag("enable_get_gpu_info", config.enableGetGpuInfo),
    flag("force_discrete_card", forceDiscrete),
    flag(
      "enable_pyxo_ipc_filter",
      isWindows && !isWin7 && config.enablePyxoIPC_V5 && beautyConfig?.["isEnablePyxoAlone"],
    ),
    flag("enable_degrade_dynamicfilters", config.enableDegradeDynamicFilters),
  ];
  const powerInfo = config.powerConfig ?? ratePower(config, cpuName);
  const app = describeApp(config);
  // The arguments go by position. In the third, `orvApmConfig` wins over a member of that name in
  // the remote configuration, and in the last, `chroma_key_config` wins over one in `extra`.
  // Without ratings the engine gets an empty object rather than nothing.
  client.InitOvliveSdkConfig(
    JSON.stringify(app),
    JSON.stringify(switches),
    JSON.stringify({ ...config.nodeSdkConfig, orvApmConfig: config.orvApmConfig }),
    DEFAULT_SWITCH_DATA_MAP,
    packageFolder(),
    JSON.stringify(powerInfo ?? {}),
    JSON.stringify({
      ...extra,
      chroma_key_config: localStore.get(StoreKey.GREEN_SCREEN_DEFAULT_CONFIG),
    }),
  );
  // Stays undefined when there are no ratings or no rated adapter bears this name, as when no
  // beauty configuration is stored and `currentGpu` is empty.
  const gpu = powerInfo?.GPU.find(({ name }) => name === currentGpu);
  // `forceDiscrete` is the judged value, which can be false although the caller asked for true.
  // Without a beauty configuration its key and `CURRENT_GPU` are left untouched, so an earlier
  // start's adapter name stays in the store.
  localStore.setList([
    { key: StoreKey.IS_FORCE_DISCRETECARD, value: forceDiscrete },
    { key: StoreKey.APP_INFO, value: app },
    { key: StoreKey.CPU_POWER, value: powerInfo?.CPU.power },
    { key: StoreKey.GPU_POWER, value: gpu?.power },
    ...(beautyConfig
      ? [
          { key: StoreKey.BEAUTY_CONFIG, value: beautyConfig },
          { key: StoreKey.CURRENT_GPU, value: currentGpu },
        ]
      : []),
  ]);
  rendererLogger.info("[StreamSdk]InitOvliveSdkConfig", switches, powerInfo, app);
}

/** Named after the version that runs. */
function packageFolder(): string {
  return `node_modules/@qst/nodeovlivesdk_${appInfo.version}`;
}

function flag(id: string, value: unknown): ConfigItem {
  // Goes by truthiness and writes text: undefined becomes "false", and so does 0, while a filled
  // string becomes "true".
  return { id, value: String(Boolean(value)), type: "bool" };
}

/** The session's secret is no part of it: this record is stored, and handed to every beauty filter. */
function describeApp({ isProd, userId, mainUserId, ...config }: StreamSdkInitConfig) {
  // The same object is sent to the engine and stored as `APP_INFO`, so a member added here reaches
  // both. Stored settings such as `live_mode` are read once, at this moment; a later change does
  // not alter the record.
  return {
    app_key: settings.clientAppKey,
    app_name: CLIENT_APP_NAME,
    rtc_server_name: CLIENT_APP_NAME,
    app_version: appInfo.version,
    device_id: "abc",
    resource_level: textOf(config.resourceLevel),
    yq_user_id: userId,
    user_id: userId,
    mainUserId,
    krnforpc_version: "0.0.0",
    online_mode: isProd && !isPre(),
    qst_net: localStore.get(StoreKey.IS_QST_NET),
    enable_auto_test: Boolean(config.enableRunWithTest) && localStore.isOn(StoreKey.APP_RUN_TEST),
    live_mode: rapidModeStore.get("liveMode"),
  };
}

/** What the beauty filter may ask of the graphics adapter. */
function judgeGraphics(config: StreamSdkInitConfig, cpuName: string) {
  const beauty = localStore.get(StoreKey.BEAUTY_CONFIG);
  const forceDiscrete = config.forceDiscreteCard ?? false;
  // With no beauty configuration there are no lists to check against, so the caller's wish stands
  // and neither the adapters nor the crash record is read.
  if (!beauty) return { currentGpu: "", forceDiscrete, beautyConfig: undefined };

  // Both kinds are asked for, discrete first, and the first adapter found counts. A machine with
  // one of each is therefore judged by its discrete adapter, and one without a discrete adapter by
  // its integrated one.
  const [adapter] = [GpuSelection.GPU_FORCE_DISCRETE, GpuSelection.GPU_FORCE_INTEGRATED].flatMap(
    adaptersOf,
  );
  const currentGpu = adapter?.adapterName.trim() ?? "";
  rendererLogger.info("[StreamSdk]currentGpu", currentGpu);
  // A list entry needs to be only part of the name, in either case: the entry "x 30" covers
  // "Adapter X 300". A list that is missing or no array covers nothing.
  const isListed = (name: string, list: string) => {
    const entries = beauty[list];
    const known = Array.isArray(entries) ? entries.map(textOf) : [];
    return known.some((entry) => name.toLowerCase().includes(entry.toLowerCase()));
  };
  // The record may be missing, and its flag may be a boolean or text, hence the optional access
  // and the comparison by `isSameString`.
  const crash = readInfoFromLocalPath(`${LOG_DIR}/crashinfo.json`);
  const isGpuCrash = isSameString(
    (crash as { isGpuCrash?: unknown } | undefined)?.isGpuCrash,
    true,
  );
  // The stored configuration is spread first, so the four members worked out here replace those of
  // an earlier start, while the lists they are worked out from are kept for the next one.
  return {
    currentGpu,
    forceDiscrete: forceDiscrete && !isListed(currentGpu, "blackListGpuOfOpenGL"),
    beautyConfig: {
      ...beauty,
      isEnablePyxoAlone:
        !isListed(cpuName, "blackListCpuOfPyxoAlone") &&
        !isListed(currentGpu, "blackListGpuOfPyxoAlone"),
      isBlackLocalGpuOfOpenCL: isGpuCrash,
      isBlackListGpuOfOpenCL: isListed(currentGpu, "blackListGpuOfOpenCL"),
      isEnableCuda: Boolean(config.enableSwitchCuda) && isListed(currentGpu, "whiteListGpuOfCuda"),
    } as BeautyConfig,
  };
}

function adaptersOf(selection: GpuSelection): readonly Adapter[] {
  // Text that yields nothing when parsed counts as a machine without adapters, so callers can map
  // over the result unchecked.
  return (safeJsonParse(client.GetGPUAdapterInfo(selection)) as Adapter[] | undefined) ?? [];
}

/** By what the service knows of other machines; kept for starts without the service. */
function ratePower(config: StreamSdkInitConfig, cpuName: string): PowerInfo | undefined {
  const known = config.computingPowerServerConfig;
  if (!known) return undefined;
  const { allMatchRule = [], gpuMatchRule = [] } =
    config.nodeSdkConfig.computingPowerMatchConfig ?? {};
  const levels = config.computingPowerQVConfig ?? {};
  const rights = localStore.get(StoreKey.BEAUTY_CONFIG);
  const cpuMatch = getBestMatchComputingPowerInfo(cpuName, known.cpu, allMatchRule);
  const powerInfo: PowerInfo = {
    CPU: rated(cpuName, cpuMatch, levels.CPU_Power_Level),
    GPU: adaptersOf(GpuSelection.GPU_ALL).map(({ adapterName }) => {
      // an adapter that is part of the processor is rated by the processor's name
      const name = gpuMatchRule.includes(adapterName.trim()) ? cpuName : adapterName.trim();
      // For an adapter "Graphics 6" under `gpuMatchRule` in a machine with processor "Chip 7",
      // "Chip 7" is looked up in the list of adapters, yet `rated` still gets "Graphics 6" as the
      // name.
      const match = getBestMatchComputingPowerInfo(name, known.gpu, allMatchRule);
      return rated(adapterName, match, levels.GPU_Power_Level);
    }),
    Device_Power_Level: levels.Device_Power_Level,
    PyxoBeauty_Power_Level: levels.PyxoBeauty_Power_Level,
    PyxoBeauty_UserId_WhiteList: Object.fromEntries(
      Object.entries(beautyRights).map(([name, right]) => [
        name,
        String(isSameString(rights?.[right], true)),
      ]),
    ),
  };
  // `GetDevicePowersInfo` of the bridge reads the ratings from here, also on a later start that
  // makes none.
  sdkConfigStore.set("powerConfig", powerInfo);
  rapidModeStore.set("rapidConfig", rapidConfigOf(config.nodeSdkConfig));
  return powerInfo;
}

/** Of a module that is named twice the later entry counts. */
function rapidConfigOf({ RapidLiveParams = [], RapidLivePowerRange }: RemoteSdkConfig) {
  // Entries without a name are dropped, and a missing `enable` counts as false. If "a" is enabled
  // at level 1 and listed again at level 2 without `enable`, the result for "a" is `enable: false`
  // with level 2.
  const modules = RapidLiveParams.flatMap(({ strategy_level, modules: list }) =>
    list.flatMap(({ name, enable = false }) => (name ? [[name, { enable, strategy_level }]] : [])),
  );
  return {
    rapidLiveParams: Object.fromEntries(modules) as object,
    rapidLivePowerRange: RapidLivePowerRange,
  };
}
