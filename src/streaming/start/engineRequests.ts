import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { isPreAtLoad } from "#renderer/base/appInfo.ts";
import { getJson } from "#renderer/base/getJson.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { FEATURE_SWITCH_KEYS } from "#renderer/base/tables/featureSwitchKeys.ts";
import { type ConfigItem as RemoteItem, parseConfigItems } from "#renderer/remote/configItem.ts";
import { parseToConfigItem } from "#renderer/remote/configItemUsers.ts";
import { queryKeptDocument } from "#renderer/remote/keptDocument.ts";
import type { KnownPowers } from "#streaming/sdk/bridge/computingPower.ts";
import type { ConfigItem, RemoteSdkConfig } from "#streaming/sdk/bridge/startConfiguration.ts";
import { beautyConfigOf, beautyDefaultsOf } from "#streaming/start/beautyConfig.ts";
import { REMOTE_SWITCH_DEFAULTS, REMOTE_SWITCH_KEYS } from "#streaming/start/remoteSwitches.ts";

/** What the engine's start needs to know of the service. One failure is a failure of all. */
export async function askForEngineStart() {
  const userId = textOf(localStore.get(StoreKey.LOGIN_ID));
  const [
    nodeSdkConfig,
    powerLevels,
    knownPowers,
    cpuName,
    permissions,
    apm,
    filters,
    isGuaranteed,
    client,
  ] = await Promise.all([
    liveConfigApi.fetchNodeSdkConfig() as Promise<RemoteSdkConfig>,
    liveConfigApi.fetchEngineLaunchConfig(),
    getComputingPowerServerConfig(),
    getBeautyConfig(userId),
    liveConfigApi.queryPermissions(FEATURE_SWITCH_KEYS),
    queryKeptDocument("ORV_APM"),
    liveConfigApi.fetchBeautyFilterConfig(),
    askWhetherGuaranteed(userId),
    loadClientConfig(),
  ]);
  return {
    nodeSdkConfig,
    powerLevels,
    knownPowers,
    cpuName,
    permissions,
    apm,
    filters,
    isGuaranteed,
    client,
  };
}

const POWER_LIMIT = 3000;

/** Without an answer the machine stays rated as it was at an earlier start, or is not rated. */
async function getComputingPowerServerConfig(): Promise<KnownPowers | undefined> {
  const address = isPreAtLoad ? settings.computingPowerPreAddress : settings.computingPowerAddress;
  try {
    const known = await getJson<KnownPowers>(`${address}/computing-power`, POWER_LIMIT);
    return known.cpu.length > 0 && known.gpu.length > 0 ? known : undefined;
  } catch (error) {
    rendererLogger.info("[StreamingStore]getComputingPowerServerConfig fail", error);
    return undefined;
  }
}

/** The live platform as the program itself asks it. */
export const frontAddress = () =>
  `${isPreAtLoad ? settings.livePlatformPreAddress : settings.livePlatformAddress}/api/front/zdv`;

async function askWhetherGuaranteed(userId: string): Promise<boolean> {
  const query = new URLSearchParams({ anchorId: userId });
  const { model } = await getJson<{ model?: unknown }>(
    `${frontAddress()}/checkImpGuaranteeUser?${query}`,
  );
  return isSameString(model, true);
}

/** The client's own configuration, as it holds for this user. */
async function loadClientConfig() {
  const document = await queryKeptDocument("CLIENT_BASE_CONFIG");
  const itemsIn = (name: string) =>
    ((document?.[name] ?? []) as readonly RemoteItem[]).flatMap(
      (item) => parseToConfigItem(item) ?? [],
    );
  const switches = parseConfigItems(itemsIn("switchConfig"), {
    keys: REMOTE_SWITCH_KEYS,
    defaultData: REMOTE_SWITCH_DEFAULTS,
  });
  const forEngine = itemsIn("clientConfig").map(({ id, value, type = "bool" }): ConfigItem => ({
    id,
    value,
    type,
  }));
  return { switches, forEngine };
}

/** Keeps what the beauty filters are set up by. Never fails; answers the processor's name. */
async function getBeautyConfig(userId: string): Promise<string> {
  const cpuName = await queryProcessorName();
  try {
    const rights = ["enableCustomMakeUp", "enableBeautyBody", "enableGreenMattingCamera"];
    const [lists, permissions] = await Promise.all([
      liveConfigApi.fetchBeautyConfig(),
      liveConfigApi.queryPermissions(rights),
      keepBeautyDefaults(),
    ]);
    const hasCustomMakeUp = isSameString(permissions["enableCustomMakeUp"], true);
    const hasMatting = isSameString(permissions["enableGreenMattingCamera"], true);
    const beautyConfig = beautyConfigOf(lists, {
      userId,
      cpu: cpuName,
      hasCustomMakeUp,
      hasChosenBlur: localStore.has(StoreKey.CAMERA_SETTING_BLURALPHATYPE),
      isPre: isPreAtLoad,
    });
    localStore.setList([
      { key: StoreKey.ENABLE_CUSTOM_MEIZHUANG, value: hasCustomMakeUp },
      { key: StoreKey.GREEN_SCREEN_MATTING_IMAGE, value: hasMatting },
      { key: StoreKey.BEAUTY_CONFIG, value: beautyConfig },
    ]);
  } catch (error) {
    rendererLogger.info("[StreamingStore]getLiveBeautyConfig fail", error);
  }
  return cpuName;
}

async function keepBeautyDefaults(): Promise<void> {
  try {
    const { result } = await liveConfigApi.fetchBeautyTemplates();
    const { beauty, green } = beautyDefaultsOf(textOf(result) || "{}");
    localStore.setList([
      { key: StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING, value: beauty },
      { key: StoreKey.GREEN_SCREEN_DEFAULT_CONFIG, value: green },
    ]);
  } catch (error) {
    rendererLogger.info("[StreamingStore] getBeautyTemplateConfig error ", error);
  }
}
