import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { TrackEventType, monitorHolder } from "#telemetry/monitorHolder.ts";

/** How long a live ran on more than one device. */
export async function reportHotStreamCostReduction({
  startTime,
  liveId,
}: {
  startTime: number | undefined;
  liveId: string;
}): Promise<void> {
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
