/*
 * Builds the window's StreamSdk from one of two sources of the same shape. After a crash of the
 * main process or the loss of the engine, prepareAgain takes the configuration that an earlier
 * start stored; otherwise, or when none is stored, prepare asks the service and stores switches
 * and configuration for the windows and for the next restart. initStreamSdk then constructs the
 * engine and puts it on the streaming store only when its native part exists. An error while
 * preparing or building is logged and answered with undefined, so callers must check for it.
 */
import { holdsPartOf } from "#common/remoteLists.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { isPreAtLoad } from "#renderer/base/appInfo.ts";
import { LOG_DIR, readInfoFromLocalPath } from "#renderer/base/jsonFiles.ts";
import { isWin7or8 } from "#renderer/base/pageSurroundings.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import {
  configLocalStore,
  featureSwitchStore,
  localStore,
  sdkConfigStore,
} from "#renderer/base/stores.ts";
import { ChoiceConfigversion } from "#renderer/remote/beauty/beautyConfig.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { KnownPowers } from "#streaming/sdk/bridge/computingPower.ts";
import type { PowerInfo, StreamSdkInitConfig } from "#streaming/sdk/bridge/startConfiguration.ts";
import { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { askForEngineStart } from "#streaming/start/engineRequests.ts";
import { engineServices } from "#streaming/start/engineServices.ts";
import {
  featureSwitchesOf,
  type Permissions,
  registryCleaning,
  storedRightsOf,
} from "#streaming/start/remoteSwitches.ts";
import { type ResourceLevelConfig, resourceLevelOf } from "#streaming/start/resourceLevel.ts";
import { initTerminalAIConfig } from "#streaming/start/terminalAiConfig.ts";
import { logStartFailure } from "#streaming/state/logStartFailure.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import type { UserStore } from "#streaming/state/userStore.ts";

export interface EngineStart {
  /** The scene that is current afterwards. */
  sceneIndex?: number | undefined;
  /** After the loss of the engine's process. */
  isSdkReconnect?: boolean;
  /** What the service was asked already. */
  asked?: ReturnType<typeof askForEngineStart> | undefined;
}

/**
 * Serves as text and as handle: the notice is closed by the same string with which it was shown,
 * so both uses have to share this constant.
 */
const POOR_NETWORK = "检测到您当前网络不佳，请重启软件重试下";

/** Starts the window's engine, or finds the running one. Nothing when there is none afterwards. */
export async function initStreamSdk(
  streaming: StreamingStore,
  user: UserStore,
  start: EngineStart,
): Promise<StreamSdk | undefined> {
  // The mere presence of the key counts, not the time it holds.
  const isMainReconnect = localStore.has(StoreKey.MAIN_CRASH_RELOAD_START_TIME);
  const isSdkReconnect = start.isSdkReconnect ?? false;
  // Takes away the notice of an earlier failed attempt before this one begins.
  toast.close(POOR_NETWORK);
  const flags = { isMainReconnect, isSdkReconnect };
  try {
    // Undefined has two causes, a normal start and a restart without a stored configuration. Both
    // lead to prepare() below.
    const again =
      isMainReconnect || isSdkReconnect ? await prepareAgain(streaming, user) : undefined;
    const begun = Date.now();
    const { config, filters } = again ?? (await prepare(streaming, user, start));
    const prepared = Date.now();
    // The services get a function rather than the engine, because streaming.streamSdk is assigned
    // only further down; they look it up when they need it. The flags are spread last so that they
    // describe this start and not the stored one.
    const streamSdk = new StreamSdk(
      { ...config, ...flags },
      filters,
      engineServices(() => streaming.streamSdk),
    );
    // An object without its native part is of no use: it is destroyed, and the streaming store is
    // not given it.
    if (!streamSdk.bridge.nativeIns) {
      streamSdk.destroy();
      return undefined;
    }
    // Measured only when prepare() ran. If the caller passed its requests in `asked`, the time
    // covers just the rest of the wait for them.
    if (!again) {
      const userId = textOf(localStore.get(StoreKey.LOGIN_ID));
      sendTrace(streamSdk, "InitSDKRequestCostTime", { costTime: prepared - begun, userId });
    }
    streaming.streamSdk = streamSdk;
    streaming.syncDevicePowerInfo();
    void streamSdk.getStreamSdkConfig();
    return streamSdk;
  } catch (error) {
    logStartFailure("[StreamingStore]initStreamSdk request fail", error);
    // with a login that has ended everything fails: the login window is on its way
    if (localStore.isOn(StoreKey.LOGIN_SUCCESS)) toast.error(POOR_NETWORK, { seconds: 0 });
    return undefined;
  }
}

/**
 * What both ways of preparing return, and what the StreamSdk constructor takes as its first two
 * arguments.
 */
interface Preparation {
  config: StreamSdkInitConfig;
  filters: object;
}

/** What the service has said of such machines, for an engine that comes after a loss. */
let computingPowerServerConfig: KnownPowers | undefined;

/** As the engine was started last, without a request; nothing when it never was. */
async function prepareAgain(
  streaming: StreamingStore,
  user: UserStore,
): Promise<Preparation | undefined> {
  const config = sdkConfigStore.get("config") as StreamSdkInitConfig | undefined;
  const powerConfig = sdkConfigStore.get("powerConfig") as PowerInfo | undefined;
  // Leaves before it touches the user or the streaming store, so that prepare() can take over from
  // an unchanged state.
  if (!config) return undefined;
  // Puts back what the skipped requests would have brought. An empty stored level does not
  // overwrite the one the user store has.
  user.mainUserId = config.mainUserId;
  user.anchorLevel = textOf(localStore.get(StoreKey.ANCHOR_LEVEL)) || user.anchorLevel;
  streaming.nodeSdkConfig = config.nodeSdkConfig;
  const filters = configLocalStore.get(StoreKey.FILTER_CONFIG_HANDLE_DATA) ?? {};
  const cpuName = await queryProcessorName();
  // prepare() stores its configuration without processor name and power figures, so both are added
  // afresh here.
  return {
    config: { ...config, cpuName, ...powers(computingPowerServerConfig, powerConfig) },
    filters,
  };
}

/** What rates the machine: the newest figures, else the result of an earlier start. */
const powers = (known: KnownPowers | undefined, powerConfig: PowerInfo | undefined) => ({
  ...(known && { computingPowerServerConfig: known }),
  ...(!known && powerConfig && { powerConfig }),
});

/** Asks the service, and keeps its switches where the program's windows read them. */
async function prepare(
  streaming: StreamingStore,
  user: UserStore,
  { isSdkReconnect = false, asked = askForEngineStart() }: EngineStart,
): Promise<Preparation> {
  // The `asked` default above is evaluated only when the caller passed nothing, so requests that
  // are already under way are not sent a second time.
  const userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  // The host and the answers are awaited together, and a rejection of either ends the preparation.
  // The host himself may be missing, hence the fallbacks below.
  const [host, answers] = await Promise.all([user.getAnchorInfo(), asked]);
  const mainUserId = host?.mainUserId ?? "";
  const { nodeSdkConfig, permissions, client, isGuaranteed, cpuName } = answers;
  const isOn = (name: string) => isSameString(permissions[name], true);

  // Rated by the main id where there is one, else by the login id; without a host the level counts
  // as "1".
  const resourceLevel = resourceLevelOf(
    localStore.get(StoreKey.RESOURCE_LEVEL_CONFIG) as ResourceLevelConfig | undefined,
    { id: mainUserId || userId, anchorLevel: host?.anchorLevel ?? "1", isGuaranteed },
  );
  streaming.nodeSdkConfig = nodeSdkConfig;
  // Lives in the module, so it serves a lost engine but not a reloaded page; there powers() falls
  // back on the stored powerConfig.
  computingPowerServerConfig = answers.knownPowers;
  // isSdkReconnect can be true here, namely when prepareAgain found no stored configuration.
  if (host && isOn("openTerminalAIAfter740") && !isSdkReconnect && !isGuaranteed)
    void initTerminalAIConfig(streaming, host, cpuName); // its readers observe it
  keepSwitches(permissions, client.switches, { isGuaranteed, resourceLevel });

  const config = {
    isProd: !isPreAtLoad,
    userId,
    mainUserId,
    resourceLevel,
    nodeSdkConfig,
    computingPowerQVConfig: answers.powerLevels,
    orvApmConfig: answers.apm,
    enableGetGpuInfo: isOn("enableGetGpuInfo"),
    forceDiscreteCard: isOn("isForceDiscreteGraphicsCard"),
    enableAnsAi: isOn("enableAnsAi_V1"),
    enableSwitchCuda: isOn("enableSwitchCuda"),
    enablePyxoIPC_V5: isOn("enablePyxoIPC_V5"),
    featureSwitchConfig: client.forEngine,
    enableDegradeDynamicFilters: isOn("enableDegradeDynamicFilters"),
    enableRunWithTest: isOn("enableRunWithTest"),
  };
  const filters = ChoiceConfigversion(answers.filters).ZDVPyxoFilterConfig ?? {};
  // This is the copy that prepareAgain reads, together with the filters stored next. A field that
  // a restart needs must be in config, or be added again there.
  sdkConfigStore.set("config", config);
  configLocalStore.setList([
    { key: StoreKey.FILTER_CONFIG_HANDLE_DATA, value: filters },
    { key: StoreKey.CONFIG_HANDLE_PARAMS, value: answers.filters },
  ]);
  // Used only when the service named no figures: powers() passes on one of the two or neither,
  // never both.
  const powerConfig = sdkConfigStore.get("powerConfig") as PowerInfo | undefined;
  return {
    config: { ...config, cpuName, ...powers(answers.knownPowers, powerConfig) },
    filters,
  };
}

/**
 * Spreads the service's answers over two stores: feature switches go to featureSwitchStore, rights
 * and the choice of window to localStore.
 */
function keepSwitches(
  permissions: Permissions,
  switches: Readonly<Record<string, unknown>>,
  { isGuaranteed, resourceLevel }: { isGuaranteed: boolean; resourceLevel: number },
): void {
  // Works from the values stored so far and replaces them under the same keys, so it has to read
  // them before the lists below are written.
  const cleaning = registryCleaning(permissions["enableRemoveYQRegedit"], {
    permit: featureSwitchStore.get("permitQVRemoveYQReg"),
    remove: localStore.get(StoreKey.REMOVE_YQ_REGEDIT),
  });
  featureSwitchStore.setList([
    ...featureSwitchesOf(permissions, switches),
    { key: "permitQVRemoveYQReg", value: cleaning.permit },
  ]);
  // One reason is enough. The crash record comes last, so its file is read only when the others do
  // not apply. The adapter list is stored by laterConfig.ts after the engine has started, so a new
  // list first counts at a following start.
  const inContainer =
    isSameString(permissions["useStreamingContainerWindow"], true) ||
    isWin7or8 ||
    holdsPartOf(
      localStore.get(StoreKey.USE_STREAMING_CONTAINER_WINDOW_GPU_LIST),
      textOf(localStore.get(StoreKey.CURRENT_GPU)),
    ) ||
    hasGpuCrashed();
  // inContainer is stored when false as well, which takes back a true from an earlier start.
  localStore.setList([
    { key: StoreKey.RESOURCE_LEVEL, value: resourceLevel },
    ...storedRightsOf(permissions, isGuaranteed),
    { key: StoreKey.USE_STREAMING_CONTAINER_WINDOW, value: inContainer },
    { key: StoreKey.REMOVE_YQ_REGEDIT, value: cleaning.remove },
  ]);
}

function hasGpuCrashed(): boolean {
  // The cast checks nothing, and the optional access lets an undefined record through without
  // throwing.
  const crash = readInfoFromLocalPath(`${LOG_DIR}/crashinfo.json`);
  return isSameString((crash as { isGpuCrash?: unknown } | undefined)?.isGpuCrash, true);
}
