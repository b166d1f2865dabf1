import { IpcChannel } from "#common/ipcChannel.ts";
import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StopStreamReason } from "#common/stream.ts";
import { askMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordMemoryNotEnough } from "#renderer/base/usageRecords.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { countMemory, type MemoryReading, NO_READINGS } from "#streaming/live/memoryRules.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendPureLog } from "#streaming/sdk/usageReports.ts";
import { onAir } from "#streaming/state/onAir.ts";

/** Of this page, over all of its engines. */
let counts = NO_READINGS;

/**
 * Looks at the machine's memory with each of the engine's figures: a host is warned before it runs out,
 * and a live ends in order before the system ends the program.
 */
export async function watchMemory(streamSdk: StreamSdk, onWarning: () => void): Promise<void> {
  const figures = await askMain(MachineChannel.MEMORY);
  const reading = { free: figures.free / 1024, swapFree: figures.swapFree / 1024 };
  const { warns, exits, isLow, ...outcome } = countMemory(counts, reading, {
    warning: streamSdk.memoryAvailableLimit || 500,
    exit: streamSdk.memoryAvailableExitLimit || 200,
    swapExit: streamSdk.swapMemoryAvailableExitLimit || 200,
    mayExit: streamSdk.openMemryLimitDetect,
  });
  counts = outcome.counts;
  if (isLow) rendererLogger.info(`Perf_Memory_Free_${reading.free}_SwapFree_${reading.swapFree}`);
  if (warns) {
    onWarning();
    recordMemoryNotEnough();
    report(streamSdk, "MemoryAvailable", reading);
    logProcesses(streamSdk, "memoryAvailable");
  }
  if (exits) await leave(streamSdk, reading);
}

async function leave(streamSdk: StreamSdk, reading: MemoryReading): Promise<void> {
  if (onAir.isWanted) tryStopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL);
  if (localStore.isOn(StoreKey.ENABLE_EXIT_SERVER)) streamSdk.exitServer();
  report(streamSdk, "MemoryAvailableByAppExit", reading);
  logProcesses(streamSdk, "memoryAvailableByAppExit");
  await confirm({
    title: "内存耗尽警告",
    content: "检测到当前内存即将耗尽，建议清理内存空间后继续开播",
    countdowntime: 3,
    autoCloseWhenCountdownEnd: true,
    okText: "我知道了",
  });
  tellMain(IpcChannel.APP_EXIT);
}

function report(streamSdk: StreamSdk, arg1: string, { free, swapFree }: MemoryReading): void {
  const event = {
    event_id: "2101",
    page_name: "Page_Trace_Anchor_Live",
    arg1,
    monitor_map_info: {
      user_id: loginId(),
      live_id: localStore.get(StoreKey.CURRENT_LIVE_ID),
      memoryFree: free,
      swapFree,
    },
  };
  sendPureLog(streamSdk, event, "OriginalEvent");
}

const COUNTED = 50;

function logProcesses(streamSdk: StreamSdk, what: string): void {
  const processes = streamSdk.bridge.GetHighestMemoryConsumingProcess(COUNTED) ?? [];
  const total = processes.reduce((sum, { physicsMBs }) => sum + physicsMBs, 0);
  const tag = `[room-status]${what} getAllProcessesMemoryInfo`;
  rendererLogger.info(tag, total, JSON.stringify(processes));
}
