import type { LiveDetail } from "#common/live.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** How long a live ran on more than one device. */
export function reportHotStreamCostReduction({ startTime, id: liveId }: LiveDetail): void {
  if (!startTime) return;
  const endTime = Date.now() + rootStore().streaming.cdnTimeGap;
  const extraInfo = JSON.stringify({ totalTime: endTime - startTime, startTime, endTime, liveId });
  reportCostReduction({ mainType: "service", subType: "hotStream", extraInfo });
}
