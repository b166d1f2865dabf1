import { getHeapSpaceStatistics, getHeapStatistics } from "node:v8";

import type { Logger } from "#common/logger.ts";
import { memoryWords } from "#common/seenSystem.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { memoryOf } from "#platform/system/load.ts";
import { readMemory } from "#platform/system/machine.ts";
import { listProcesses } from "#platform/system/processes.ts";

const EVERY = 60_000;

/** While the service wants to know it: what the machine and each of our processes use. */
export function reportMainMemoryInfo(
  { localStore, log, signs }: { localStore: LocalStore; log: Logger; signs: readonly string[] },
  interval = EVERY,
): void {
  const report = async () => {
    const memory = await readMemory();
    const processes = await ownProcesses(signs);
    const cpu = processes.reduce((sum, each) => sum + each.cpu, 0);
    log.info(
      ...memoryWords("Main", memory),
      ", cpuUsageSum",
      cpu.toFixed(2),
      ", memoryUsageInfo",
      JSON.stringify(process.memoryUsage()),
      ", v8HeapStatInfo",
      JSON.stringify(getHeapStatistics()),
      ", v8HeapSpaceInfo",
      JSON.stringify(getHeapSpaceStatistics()),
      ", allProcessMem", // last: a long line is cut
      JSON.stringify(processes),
    );
    localStore.set(StoreKey.APP_METRICS_INFO, processes);
  };
  setInterval(() => {
    const isWanted =
      localStore.isOn(StoreKey.DO_COLLECT_PERFORMANCE) ||
      localStore.isOn(StoreKey.OPEN_COLLECT_PERFORMANCE);
    if (isWanted) report().catch((error: unknown) => log.error("[Main]systemTotalMem", error));
  }, interval).unref();
}

async function ownProcesses(signs: readonly string[]) {
  const own = (await listProcesses()).filter(
    ({ pid, command }) => pid === process.pid || signs.some((sign) => command.includes(sign)),
  );
  return Promise.all(
    own.map(async ({ pid, command, cpu, memory }) => ({
      pid,
      type: pid === process.pid ? "main" : (/--type=([\w-]+)/.exec(command)?.[1] ?? "helper"),
      name: command.split(" ")[0],
      cpu: Number(cpu.toFixed(2)),
      // megabytes
      memoryRss: (memory / 1024).toFixed(0),
      memoryPrivate: (memoryOf(pid) / 1024 / 1024).toFixed(0),
    })),
  );
}
