import { StoreKey } from "#common/storeKey.ts";
import { appEventBus } from "#renderer/base/buses.ts";
import { localStore } from "#renderer/base/stores.ts";
import { appendPageData } from "#telemetry/pageAnalytics.ts";

/** As the page bridge leaves them on every page. */
const { runtimeAssetsManager, zdvInfo } = globalThis as {
  runtimeAssetsManager?: {
    onAssetsPrepared(callback: (assets: readonly unknown[]) => void): void;
  };
  zdvInfo?: { version?: string };
};

/** Tells the page's analytics who looks, and the page when the assets released to this user are known. */
export function registerRuntimeAssetsPrepared(): void {
  appendPageData({
    zdv_version: zdvInfo?.version || localStore.get(StoreKey.APP_VERSION),
    anchor_level: Number(localStore.get(StoreKey.ANCHOR_LEVEL)) || 1,
  });
  runtimeAssetsManager?.onAssetsPrepared((assets) =>
    appEventBus.emit("RUNTIME_ASSETS_PREPARED", assets),
  );
}
