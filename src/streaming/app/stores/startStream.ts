/*
 * Turns a request to go live into two calls on the engine: setStreamInfo hands over the live, the
 * settings and the push options, then startStreaming begins the push with the chosen encoder.
 * Everything the request does not carry is read from the store at the moment of the call. Without
 * a live the host sees an error, and without an engine nothing happens.
 */
import { Resolution } from "#common/resolution.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { StreamingStore } from "#streaming/app/stores/streamingStore.ts";

export interface StreamStart {
  anchorLevel?: string;
  /** Push to the host's own address. */
  useSelfRtmp?: boolean;
  extInfo?: string;
  isMainReconnect?: boolean;
  isSdkReconnect?: boolean;
  /** Without one the service is asked. */
  streamUrl?: string;
  resetStartStreamFlag?: boolean;
  liveType?: number;
}

export async function startStream(store: StreamingStore, start: StreamStart): Promise<void> {
  const { currentLiveDetail: live, streamSdk: engine, globalSetting } = store;
  if (!live) {
    toast.error("直播间信息获取失败，请稍后重试");
    return;
  }
  if (!engine) return;
  rendererLogger.info("[StreamingStore]start stream");
  // Cleared before the engine is asked, so that a success noted for an earlier push does not count
  // for this one.
  store.hasReportLiveStreamSuccess = false;
  const { hotStreamMainSupportInfo: support, encryptProtocol } = store;
  const { extInfo, liveType, anchorLevel, streamUrl = "", resetStartStreamFlag = false } = start;
  engine.setStreamInfo(live.id, globalSetting, support, encryptProtocol, extInfo, liveType);
  const { showHwEncodeSwitch, openHwEncode, cpuEnableFor1080, gpuEnableFor1080 } = globalSetting;
  const is1080 = globalSetting.resolutionType === Resolution.RESOLUTION_1080X1920;
  // The host's own choice needs both flags. Otherwise the GPU is preferred only at 1080 when the
  // CPU may not encode it and the GPU may: false, true and true here give true, while any lower
  // resolution gives false.
  const preferGpuEncode =
    (showHwEncodeSwitch && openHwEncode) || (!cpuEnableFor1080 && is1080 && gpuEnableFor1080);
  await engine.startStreaming({
    preferGpuEncode,
    streamUrl,
    resetStartStreamFlag,
    ...(anchorLevel !== undefined && { anchorLevel }),
  });
}
