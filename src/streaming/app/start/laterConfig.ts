/*
 * Fetches remote settings side by side, works out the product list's address and the effect
 * switch, and writes the results to the local store in one call. The address alone goes to the
 * streaming store. A failed request is logged and ends the work before anything is written, so the
 * stored values from before remain.
 */
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/textForm.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { holdsId, holdsPartOf } from "#streaming/app/start/remoteLists.ts";
import type { StreamingStore } from "#streaming/app/stores/streamingStore.ts";

/** What the program's windows and its next start need of the service, but not this one. Never fails. */
export async function initRequest(streaming: StreamingStore): Promise<void> {
  try {
    // Promise.all keeps the order of the calls, so the names on the left must stay in step with
    // the list. One rejection is enough to give up the others' results.
    const [materials, cameras, effects, pages, exitTimeout, crashes, cpu] = await Promise.all([
      liveRoomApi.listCameraFilterCategories(),
      liveConfigApi.fetchCameraEffectConfig(),
      liveConfigApi.fetchEffectConfig(),
      liveConfigApi.fetchCommodityListConfig(),
      liveConfigApi.fetchProcessExitTimeout(),
      liveConfigApi.fetchStartupConfig(),
      queryProcessorName(),
    ]);
    const list = pages["commodity-list"] as { upgradeUrl?: string; downgradeUrl?: string };
    const { enableNewCommodityList: isNew } = streaming;
    streaming.commodityListUrl = textOf(isNew ? list.upgradeUrl : list.downgradeUrl);
    // Either match is enough: the stored login id in one list, or the processor's name against the
    // other.
    const isEnableEffect =
      holdsId(effects["whiteListUidOfEffect"], textOf(localStore.get(StoreKey.LOGIN_ID))) ||
      holdsPartOf(effects["whiteListCpuOfEffect"], cpu);
    // The keys are names in StoreKey and not the stored keys themselves; satisfies lets the
    // compiler refuse a name that StoreKey lacks, and the loop below translates them.
    const values = {
      EFFECT_CONFIG: { isEnableEffect },
      CAMERA_FILTER_MATERIALLIST: materials.model,
      CAMERA_EFFECT: cameras["live_effect"],
      PROCESS_EXIT_TIMEOUT: exitTimeout,
      CRASH_REPORT_NUM_LIMIT: Number(crashes["crashReportNumLimit"]),
      IS_CRASH_RELOAD_PAGE: isSameString(crashes["isCrashReloadPage"], true),
      USE_STREAMING_CONTAINER_WINDOW_GPU_LIST: crashes["useStreamingContainerWindowGpuList"],
    } satisfies Partial<Record<keyof typeof StoreKey, unknown>>;
    localStore.setList(
      Object.entries(values).map(([name, value]) => ({
        key: StoreKey[name as keyof typeof values],
        value,
      })),
    );
  } catch (error) {
    rendererLogger.info("[StreamingStore]init request fail", error);
  }
}
