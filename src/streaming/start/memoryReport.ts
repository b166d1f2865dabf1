import { MachineChannel } from "#common/mainChannels.ts";
import { memoryWords } from "#common/seenSystem.ts";
import { StoreKey } from "#common/storeKey.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

const EVERY = 180_000;

/**
 * While the host or the service wishes figures, the log tells every three minutes what this page and the
 * machine use. A wish that comes later counts from the next start on. Returns what ends it.
 */
export function reportRendererMemoryInfo(label: string, interval = EVERY): () => void {
  const isWished =
    localStore.isOn(StoreKey.DO_COLLECT_PERFORMANCE) ||
    localStore.isOn(StoreKey.OPEN_COLLECT_PERFORMANCE);
  if (!isWished) return () => {};
  const report = async () => {
    const memory = await askMain(MachineChannel.MEMORY);
    const use = await askMain(MachineChannel.PAGE_USE);
    rendererLogger.info(
      ...memoryWords(label, memory),
      ", memoryUsageInfo",
      JSON.stringify({ residentKilobytes: use?.memory }),
      ", v8HeapStatInfo",
      JSON.stringify(heapFigures()),
      ", v8HeapSpaceInfo",
      JSON.stringify(use?.scripts),
      ", blinkMemoryInfo",
      JSON.stringify(use?.document),
      ", cpuUsage",
      (use?.cpu ?? 0).toFixed(2),
    );
  };
  const timer = setInterval(() => {
    report().catch((error: unknown) => rendererLogger.error(`[${label}]systemTotalMem`, error));
  }, interval);
  return () => clearInterval(timer);
}

/** As Chromium tells them; no standard names them. */
function heapFigures(): object {
  const { memory } = performance as { memory?: Record<string, number> };
  const { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit } = memory ?? {};
  return { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit };
}
