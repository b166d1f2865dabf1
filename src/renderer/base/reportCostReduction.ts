import { StoreKey } from "#common/storeKey.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore, stateMarkStore } from "#renderer/base/stores.ts";

export interface CostReduction {
  mainType: "device" | "service" | "make";
  subType: string;
  /** Where it was found out. */
  scene?: string;
  extraInfo?: string;
}

/** Tells what the program has saved the host. Lost where the page has no tracker for it. */
export function reportCostReduction(given: CostReduction | readonly CostReduction[]): void {
  if (localStore.isOn(StoreKey.IS_QST_NET) || isPre() || import.meta.env.DEV) {
    rendererLogger.info("[zdv-cost-tracker][local] reportCostReduction: ", given);
    return;
  }
  let entries = [given].flat() as readonly CostReduction[];
  if (entries.some(({ mainType }) => mainType === "device")) {
    // each is told once for good
    const reported = stateMarkStore.get("costTracker")?.cachedTypes ?? [];
    entries = entries.filter(
      ({ mainType, subType }) => mainType !== "device" || !reported.includes(subType),
    );
    const devices = entries.filter(({ mainType }) => mainType === "device");
    const cachedTypes = [...reported, ...devices.map(({ subType }) => subType)];
    stateMarkStore.set("costTracker", { cachedTypes });
  }
  const { __ZDV_COST_TRACKER__: tracker } = globalThis as {
    __ZDV_COST_TRACKER__?: { reportCostReduction(entries: readonly CostReduction[]): void };
  };
  tracker?.reportCostReduction(entries);
}
