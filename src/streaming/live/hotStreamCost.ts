import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { LiveDetail } from "#streaming/state/liveDetail.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { TrackEventType, monitorHolder } from "#telemetry/monitorHolder.ts";

/** How long a live ran on more than one device. */
export function reportHotStreamCostReduction({ startTime, id: liveId }: LiveDetail): void {
  if (!startTime) return;
  const endTime = Date.now() + rootStore().streaming.cdnTimeGap;
  const extraInfo = JSON.stringify({ totalTime: endTime - startTime, startTime, endTime, liveId });
  rendererLogger.info("reportHotStreamCostReduction", extraInfo);
  monitorHolder.monitor?.sendEvent("COST_REDUCTION", {
    et: TrackEventType.OTHER,
    mainType: "service",
    subType: "hotStream",
    extraInfo,
  });
}
