/*
 * Asks the engine for its statistics once a second, keeps the latest on the engine model and tells
 * the listeners. On every tenth tick it sends a performance report, which joins those statistics
 * with the page's frame lengths and memory figures, and a report on the decorated background. The
 * reports read the status left by the ticks, so nothing is sent until the engine has answered
 * once. Frame lengths gather on the model between reports and are emptied when one is made.
 */
import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { Statistics } from "#platform/media/protocol.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore, sdkConfigStore } from "#renderer/base/stores.ts";
import type { RemoteSdkConfig } from "#streaming/sdk/bridge/startConfiguration.ts";
import { isDone } from "#streaming/sdk/bridge/streamSdkBridge.ts";
import type { LiveRoomStats, EngineModel } from "#streaming/sdk/engineModel.ts";
import { isHeldAt25 } from "#streaming/sdk/heldRate.ts";
import { currentLive, loginId, pushFeature, sendTrace } from "#streaming/sdk/usageReports.ts";

const TICK = 1000;
const TICKS_PER_REPORT = 10;
const MEGABYTE = 1_048_576;
/** Counted by the page, over all of its engines. */
let ticks = 0;

/** Returns what ends it. */
export function followRoomStatus(streamSdk: EngineModel, mainUserId: string): () => void {
  // The first report measures its elapsed time from here.
  streamSdk.lastIntervalTime = Date.now();
  const timer = setInterval(() => tick(streamSdk, mainUserId), TICK);
  return () => clearInterval(timer);
}

function tick(streamSdk: EngineModel, mainUserId: string): void {
  const statistics = streamSdk.bridge.GetLiveRoomStats();
  // Without a good answer the last status stays and no listener is called.
  if (statistics && isDone(statistics)) takeStatistics(streamSdk, statistics, mainUserId);
  // Repeated at each tick, whether or not the statistics came.
  streamSdk.bridge.PreventScreenLock();
  // Runs from 0 to 9 and starts over, so the reports below go out when it returns to 0, about
  // every ten seconds.
  ticks = (ticks + 1) % TICKS_PER_REPORT;
  if (ticks !== 0) return;
  // Not awaited: the decoration report doesn't wait for the memory figures.
  void sendPerformance(streamSdk);
  sendDecoration(streamSdk);
}

function takeStatistics(streamSdk: EngineModel, statistics: Statistics, mainUserId: string): void {
  // Gets the engine's own figures, before the picture rate is adjusted for display.
  streamSdk.services.checkPureStreamDropRate(statistics);
  // The status is built anew at each tick, so the network state has to be carried over from the
  // last one or it would be lost. While it is unknown the key is left out.
  const { netWorkState } = streamSdk.roomStatus ?? {};
  const status: LiveRoomStats = {
    ...statistics,
    fps: shownFps(statistics.fps, mainUserId),
    ...(netWorkState !== undefined && { netWorkState }),
  };
  streamSdk.roomStatus = status;
  for (const listener of streamSdk.roomStatusChangeCallbacks) listener(status);
}

/** Some hosts are held at 25 pictures a second and see the rate that they chose. */
function shownFps(fps: number, mainUserId: string): number {
  const config = sdkConfigStore.get("config") as { nodeSdkConfig?: RemoteSdkConfig } | undefined;
  const isHeld = isHeldAt25(config?.nodeSdkConfig, mainUserId);
  // A held 25 is shown as 1.2 * 25 = 30, and 20 as 24, while 26 would give 31.2 and is capped at
  // 30. Below 20 the real rate is shown, so a true drop stays visible.
  return isHeld && fps >= 20 ? Math.min(1.2 * fps, 30) : fps;
}

/** How smoothly the page itself ran since the last time, from the lengths of its frames. */
export function pageSmoothness(frames: readonly number[], elapsed: number, stallLimit: number) {
  // No frames means that nothing was measured, which is reported as a smooth page and not as a
  // standstill.
  if (frames.length === 0) return { fps: 60, stallingRate: 0 };
  // A long frame counts with its whole length, not just the part above the limit; one exactly at
  // the limit doesn't count.
  const stalled = frames.filter((time) => time > stallLimit).reduce((sum, time) => sum + time, 0);
  return {
    fps: Math.round(Math.min(frames.length / (elapsed / 1000), 60)),
    stallingRate: oneDecimal(Math.min((stalled / elapsed) * 100, 100)),
  };
}

function oneDecimal(value: number): number {
  return Math.round(value * 10) / 10;
}

export async function sendPerformance(streamSdk: EngineModel): Promise<void> {
  const { roomStatus: status, streamingPageFpsList: frames } = streamSdk;
  const userId = loginId();
  // Leaves before the time and the frames are reset, so the next report that does go out covers
  // this span too.
  if (!status || !userId) return;
  const now = Date.now();
  const elapsed = now - streamSdk.lastIntervalTime;
  // Time and frame list are both renewed before the await below. Frames that come in while the
  // main process answers thus belong to the next report, and the frames and elapsed time of one
  // report cover the same span.
  streamSdk.lastIntervalTime = now;
  const { fps, stallingRate } = pageSmoothness(frames, elapsed, streamSdk.stallingTimeLimit);
  if (frames.length > 0) {
    rendererLogger.info(`Perf_StreamingPage_Fps_${fps}_StallingRate_${stallingRate}`);
  }
  streamSdk.streamingPageFpsList = [];

  const held = await askMain(MachineChannel.DOCUMENT_MEMORY).catch(() => undefined); // a figure less
  // A figure that is missing or no number becomes 0, so a failed question to the main process
  // shows as 0 here. 1,572,864 bytes become 1.5.
  const megabytes = (bytes: unknown) => oneDecimal((Number(bytes) || 0) / MEGABYTE);
  // A non-standard field that not every browser has, hence optional.
  const { memory } = performance as {
    memory?: { usedJSHeapSize: number; totalJSHeapSize: number };
  };
  // Two rates go out: fps is the stream's as the host is shown it, already adjusted by shownFps,
  // and streaming_fps is the page's own.
  sendTrace(streamSdk, "performance", {
    liveId: currentLive()?.id,
    userId,
    pushFeature: pushFeature(streamSdk),
    fps: status.fps,
    averageRenderTime: status.averageRenderTime,
    netRtt: status.netRtt,
    encodeDropedFrames: status.encodeDropedFrames,
    renderDropedFrames: status.renderDropedFrames,
    encoderTotalFrames: status.encoderTotalFrames,
    rendertotalFrames: status.rendertotalFrames,
    outputs: status.outputs,
    psnr: oneDecimal(status.psnr),
    bandwidth: oneDecimal(status.bitrate),
    mem_used: megabytes(status.memoryUsed),
    mem_available: megabytes(status.memoryAvailable),
    mem_system: megabytes(status.memoryTotal),
    mem_jsHeapUsed: megabytes(memory?.usedJSHeapSize),
    mem_jsHeapTotal: megabytes(memory?.totalJSHeapSize),
    mem_blink_allocated: megabytes(held?.elements),
    mem_blink_total: megabytes(held?.total),
    page_file_total: megabytes(status.pageFileTotal),
    page_file_available: megabytes(status.pageFileAvailable),
    page_file_commit: megabytes(status.commitMemory),
    mem_jsHeapUsed_iframe: megabytes(localStore.get(StoreKey.IFRAME_HEAP_MEM)),
    mem_jsHeapUsed_commentpage: megabytes(localStore.get(StoreKey.COMMENTPAGE_HEAP_MEM)),
    cpu_used: oneDecimal(status.cpuCurrentProcessUsage),
    cpu_system: oneDecimal(status.cpuSystemUsage),
    cpu_performance: oneDecimal(status.cpuPerformance),
    streaming_fps: String(fps),
    streaming_stallingRate: String(stallingRate),
  });
}

/** Which picture decorates the background, if one does. */
export function sendDecoration(streamSdk: EngineModel): void {
  const userId = loginId();
  const name = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME);
  if (!streamSdk.roomStatus || !userId || !name) return;
  // Looks in the current scene alone: a decoration in another scene isn't reported.
  const source = streamSdk.getCurrentScene()?.findSourceByName(name);
  if (!source) return;
  const url = source.getPropertyAndSettingValueByName("input");
  sendTrace(streamSdk, "mAIDecorateApplyBitheart", { liveId: currentLive()?.id, userId, url });
}
