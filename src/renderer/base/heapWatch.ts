import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingOf } from "#common/stores.ts";
import { fieldsOf } from "#common/text.ts";
import { heapUsed } from "#platform/desktop/page/windowFrame.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Kilobytes, 15 GiB: from here on a machine counts as one with 16. */
const MUCH = 15_728_640;
const MEGABYTE = 1024 * 1024;

/**
 * Pages of the service that stay open for a whole evening may grow without end. At the service's own
 * limit such a page is loaded anew. Returns what ends the watch.
 */
export function watchHeap(page: {
  tag: string;
  /** Where the last figure is kept. */
  key: SettingOf<number>;
  every: number;
  reload(): void;
}): () => void {
  const look = async () => {
    const { total } = await askMain(MachineChannel.MEMORY);
    const used = await heapUsed();
    rendererLogger.info(`[${page.tag}]systemMemoryTotal`, total);
    rendererLogger.info(`[${page.tag}]heapUsed`, used);
    localStore.set(page.key, used);
    const limits = fieldsOf(localStore.get(StoreKey.JS_HEAP_MEM_LIMIT_CONFIG));
    const limit = limits[total >= MUCH ? "memoryGreatorThanOrEqual16" : "memoryLessThanOrEqual8"];
    if (typeof limit !== "number" || used / MEGABYTE < limit) return;
    rendererLogger.info(`[${page.tag}]reload window`);
    page.reload();
  };
  const timer = setInterval(
    () => void look().catch((error: unknown) => rendererLogger.info(`[${page.tag}]heap`, error)),
    page.every,
  );
  return () => clearInterval(timer);
}
