import { observable, reaction, runInAction } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { PureStreamStopReason, BackRenderProcessKind } from "#common/stream.ts";
import { Resolution } from "#common/streamSettings.ts";
import { isSameString } from "#common/text.ts";
import { pureScene } from "#platform/media/programme/pureScene.ts";
import type { Statistics } from "#platform/media/protocol.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { DropWatch } from "#streaming/direction/pureStream/dropWatch.ts";
import { programme, running } from "#streaming/sdk/programme.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

/**
 * The second stream of a live, "无贴片讲解": the viewers' picture without what lies above the camera. The
 * engine derives that picture from the first one; here is only whether the stream runs.
 */

const DROPS =
  "检测到您直播画面丢帧严重，已为您自动关闭 “无贴片讲解” 功能，您可自行在 “直播设置” 中重新开启";
const CALLING =
  "检测到您正在连麦，已为您自动关闭 “无贴片讲解” 功能，您可自行在 “直播设置” 中重新开启";
const PUSH = {
  process_info: "",
  sub_type: "live_pureflow_forward",
  extension: "",
  fps: "",
  width: 720,
  height: 1280,
};

/** `isWanted`: from the live's start until somebody has ended it; a camera that comes back brings it back. */
const state = observable({ isWanted: false, processor: "" });
/** Else the host's edit has made it possible. */
let isLiveBeginning = false;
const drops = new DropWatch();

/** When the live has reached the service. */
export function tryStartPureStream(): void {
  const streamSdk = startedEngine();
  record("TryStart");
  isLiveBeginning = true;
  state.isWanted = true;
  isLiveBeginning = false;
  const reason = refusalFor(streamSdk);
  rendererLogger.info("canStartPureStream", streamSdk.isStartPureStream, reason, state.processor);
  if (reason && !streamSdk.isStartPureStream)
    record("CanNotStart", { purestream: "false", reason });
}

/** Whatever ends it: it stays away until the next live, or until the host switches it on anew. */
export function tryStopPureStream(reason: number = PureStreamStopReason.STOP_REASON_USER): void {
  const streamSdk = startedEngine();
  record("TryStop");
  runInAction(() => {
    if (streamSdk.isStartPureStream) stop(streamSdk, reason);
    state.isWanted = false;
  });
}

/** The host finds its switch off. */
export function endPureStreamForGood(): void {
  tryStopPureStream();
  localStore.set(StoreKey.CLOSE_PURE_FLOW, true);
  rootStore().streaming.updateGlobalSetting({ closePureFlow: true });
}

/** The machine has power for them or for the second stream. Who only calls somebody is alone still. */
const hasGuests = (): boolean => running().call.room.guests.length > 0;

/** Begins and ends it as the picture and the host's settings change. Returns what ends that. */
export function followPureStream({ streaming }: RootStore): () => void {
  queryProcessorName().then(
    (name) => {
      state.processor = name;
    },
    (error: unknown) => rendererLogger.info("[pureStream]processor unknown", error),
  );
  const ends = [
    reaction(
      () => {
        const { streamSdk } = streaming;
        return streamSdk && state.isWanted && !refusalFor(streamSdk) && pureScene(programme())
          ? streamSdk
          : undefined;
      },
      (streamSdk) => {
        if (streamSdk && !streamSdk.isStartPureStream) start(streamSdk);
        else if (!streamSdk && streaming.streamSdk?.isStartPureStream) {
          if (hasGuests()) {
            endPureStreamForGood();
            toast.info(CALLING, { seconds: 5 });
          } else stop(streaming.streamSdk, PureStreamStopReason.STOP_REASON_USER);
        }
      },
    ),
    // switched on in the middle of a live
    reaction(
      () => streaming.globalSetting.closePureFlow,
      (isClosed) => {
        if (!isClosed && onAir.isWanted) state.isWanted = true;
      },
    ),
    // a page before this one has begun it
    reaction(
      () => streaming.streamSdk?.currentScene && streaming.streamSdk.isStartPureStream,
      (runs) => {
        if (runs) state.isWanted = true;
      },
      { fireImmediately: true },
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** With many pictures lost the machine is too weak for two streams. */
export function checkPureStreamDropRate(streamSdk: StreamSdk, { outputs }: Statistics): void {
  const config = streamSdk.pureflowConfig;
  const lost = drops.take({
    rate: streamSdk.isStartPureStream ? outputs[0]?.rtc_encode_dropped_rate : undefined,
    seconds: Number(config["checkRtcEncodeDroppedRateTime"]),
    limit: Number(config["encodeDroppedRateOfPureFlow"]),
    now: Date.now(),
  });
  if (lost === undefined) return;
  rendererLogger.info("rtcEncodeDroppedRate", lost);
  endPureStreamForGood();
  toast.info(DROPS, { seconds: 5 });
}

/** One of them needs all the machine's power, or the service's. */
export const excludesPureStream = (streamSdk: StreamSdk): boolean =>
  streamSdk.isStartHotStream || is4k() || hasGuests();
export const is4k = (): boolean =>
  Number(localStore.get(StoreKey.LAST_STREAM_RESOLUTION)) === Resolution.RESOLUTION_4K;

/** Why it may not run now, in the service's words. */
function refusalFor(streamSdk: StreamSdk): string | undefined {
  const { closePureFlow, useSelfRtmp } = rootStore().streaming.globalSetting;
  const { IsLandscape } = programme().stream;
  const processors = streamSdk.pureflowConfig["whiteListCpuOfPureFlow"];
  const processor = state.processor.toLowerCase();
  const isFit =
    Array.isArray(processors) &&
    processors.some((part) => processor.includes(String(part).toLowerCase()));
  if (excludesPureStream(streamSdk)) return "重保、连麦、4K等互斥功能不允许推纯净流";
  if (!isFit) return "不满足cpu型号条件";
  if (isSameString(localStore.get(StoreKey.HAS_PURE_FLOW), false)) return "没有命中服务端白名单";
  if (closePureFlow || !isSameString(localStore.get(StoreKey.CLOSE_PURE_FLOW), false))
    return "直播设置里无贴片模式开关没开";
  if (isSameString(IsLandscape, true)) return "直播横屏不允许推纯净流";
  return useSelfRtmp ? "自定义推流地址不允许推纯净流" : undefined;
}

function start(streamSdk: StreamSdk): void {
  streamSdk.initBackRenderProcess(BackRenderProcessKind.CLOUD_PURE_STREAM_PROCESS);
  const isDone = streamSdk.bridge.StartPureStream(JSON.stringify(PUSH));
  rendererLogger.info("startPureStream", isDone);
  record(isDone ? "Start" : "StartError", {
    purestream: "true",
    reason: isLiveBeginning ? "start" : "sticker",
  });
}

const reasons: Readonly<Record<number, string>> = {
  [PureStreamStopReason.STOP_REASON_NETWORK]: "network",
  [PureStreamStopReason.STOP_REASON_ERROR]: "vyln",
};

function stop(streamSdk: StreamSdk, reason: number): void {
  streamSdk.bridge.StopPureStream(reason ? JSON.stringify({ stop_reason: reason }) : "");
  streamSdk.uninitBackRenderProcess();
  rendererLogger.info("stopPureStream", reason);
  record("Stop", { reason: reasons[reason] ?? "stop" });
}

function record(step: string, details: Readonly<Record<string, string>> = {}): void {
  const live = localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
  recordAnalytics(`/orvessalive-Electron.pureflow.pureflow${step}`, {
    LiveId: live?.id,
    accountId: live?.accountId,
    ...(step !== "Stop" && { cpuName: state.processor }),
    ...details,
  });
}
