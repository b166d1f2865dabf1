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

/** Sub-types of "device" that this machine has reported: each is told once for good. */
const REPORTED = "costTracker.cachedTypes";

/** Tells what the program has saved the host. Lost where the page has no tracker for it. */
export function reportCostReduction(given: CostReduction | readonly CostReduction[]): void {
  if (localStore.isOn(StoreKey.IS_QST_NET) || isPre() || import.meta.env.DEV) {
    rendererLogger.info("[zdv-cost-tracker][local] reportCostReduction: ", given);
    return;
  }
  let entries = [given].flat() as readonly CostReduction[];
  if (entries.some(({ mainType }) => mainType === "device")) {
    const reported = stateMarkStore.get<string[]>(REPORTED) ?? [];
    entries = entries.filter(
      ({ mainType, subType }) => mainType !== "device" || !reported.includes(subType),
    );
    const devices = entries.filter(({ mainType }) => mainType === "device");
    stateMarkStore.set(REPORTED, [...reported, ...devices.map(({ subType }) => subType)]);
  }
  const { __ZDV_COST_TRACKER__: tracker } = globalThis as {
    __ZDV_COST_TRACKER__?: { reportCostReduction(entries: readonly CostReduction[]): void };
  };
  tracker?.reportCostReduction(entries);
}
