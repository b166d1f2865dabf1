/*
 * Sends a group of independent requests after the engine has started and puts their answers into
 * localStore and commodityPages. initRequest returns without waiting, so readers must cope with
 * values that are not there yet or date from an earlier start.
 */
import { holdsId, holdsPartOf } from "#common/remoteLists.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { commodityPages } from "#streaming/direction/goods/commodityWindows.ts";

/**
 * Asks for what the program's windows and its next start need of the service, but not this one. A call
 * that fails takes nothing of the others with it.
 */
export function initRequest(): void {
  // All calls are under way before the first handler is attached below. An exit timeout that is 0
  // or no number is stored as undefined.
  const answers = [
    liveRoomApi
      .listCameraFilterCategories()
      .then(({ model }) => localStore.set(StoreKey.CAMERA_FILTER_MATERIALLIST, model)),
    liveConfigApi
      .fetchCameraEffectConfig()
      .then((effects) => localStore.set(StoreKey.CAMERA_EFFECT, effects["live_effect"])),
    keepEffectRight(),
    liveConfigApi.fetchCommodityListConfig().then((pages) => {
      const list = (pages["commodity-list"] ?? {}) as {
        upgradeUrl?: string;
        downgradeUrl?: string;
      };
      // The switch is read when the answer arrives, not when the request is sent.
      const isNew = featureSwitchStore.isOn("enableNewCommodityList");
      commodityPages.commodityListUrl = textOf(isNew ? list.upgradeUrl : list.downgradeUrl);
    }),
    liveConfigApi
      .fetchProcessExitTimeout()
      .then((timeout) =>
        localStore.set(StoreKey.PROCESS_EXIT_TIMEOUT, Number(timeout) || undefined),
      ),
    liveConfigApi.fetchStartupConfig().then(keepCrashRules),
  ];
  // Each promise gets its own handler, where a shared Promise.all would report just the first
  // failure.
  for (const answer of answers)
    answer.catch((error: unknown) =>
      rendererLogger.info("[StreamingStore]init request fail", error),
    );
}

async function keepEffectRight(): Promise<void> {
  const [effects, cpu] = await Promise.all([
    liveConfigApi.fetchEffectConfig(),
    queryProcessorName(),
  ]);
  // Either list suffices: the host's id or a part of the processor's name. If one of the two
  // requests fails, the stored right stays as it was.
  const isEnableEffect =
    holdsId(effects["whiteListUidOfEffect"], textOf(localStore.get(StoreKey.LOGIN_ID))) ||
    holdsPartOf(effects["whiteListCpuOfEffect"], cpu);
  localStore.set(StoreKey.EFFECT_CONFIG, { isEnableEffect });
}

function keepCrashRules(crashes: Readonly<Record<string, unknown>>): void {
  const isReloaded = isSameString(crashes["isCrashReloadPage"], true);
  const adapters = crashes["useStreamingContainerWindowGpuList"];
  // keepSwitches in initStreamSdk.ts reads the adapter list at a later start.
  localStore.setList([
    { key: StoreKey.CRASH_REPORT_NUM_LIMIT, value: Number(crashes["crashReportNumLimit"]) },
    { key: StoreKey.IS_CRASH_RELOAD_PAGE, value: isReloaded },
    { key: StoreKey.USE_STREAMING_CONTAINER_WINDOW_GPU_LIST, value: adapters },
  ]);
}
