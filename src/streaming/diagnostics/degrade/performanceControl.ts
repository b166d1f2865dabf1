/*
 * Connects the engine's load calls with the degrade rules and carries out what these decide. The
 * remote setting and the host's rights are fetched once; until they arrive, load calls have no
 * effect. Each push keeps a set of the steps it has used up, and a call walks the sorted steps
 * until one is applied or spent. Stopping the push hands back the host's settings, and the next
 * new push empties the set and the list of what was told. The same answer also sets the engine's
 * memory limits and starts the sampling of page frames.
 */
import { once } from "lodash-es";
import { observable } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { VideoEncoderType } from "#common/stream.ts";
import { Resolution } from "#common/streamSettings.ts";
import { StreamingState } from "#common/streamState.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { MEMORY_LIMIT } from "#platform/media/programme/memoryLimit.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { DEFAULT_OOM_ALERT_THRESHOLD } from "#renderer/base/tables/stream.ts";
import { queryPerformanceDetectPermission } from "#renderer/remote/queryPermissions.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import {
  DegradeAction,
  type DegradeStep,
  frameRateOf,
  judge,
  type LoadFigures,
  type Situation,
  stepsOf,
} from "#streaming/diagnostics/degrade/degradeRules.ts";
import { showDegradeToast } from "#streaming/diagnostics/degrade/showDegradeToast.tsx";
import { encodeOnAdapter } from "#streaming/diagnostics/optimizeActions.ts";
import { getCameraBeautyFlags } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { tryStopPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { DegradeEntry } from "#windows/roomStatus.ts";

/**
 * Lightens the stream step by step on a machine that cannot keep up, as the service has set it: each call
 * of the engine takes the next step, and each step is taken once a push.
 */

interface PerformanceRecord {
  readonly performanceControlSetting?: Readonly<Record<string, DegradeEntry>>;
  readonly detectMemoryAvailableExitLimit?: unknown;
  readonly detectSwapMemoryAvailableExitLimit?: unknown;
  readonly detectMemoryLimit?: unknown;
  readonly oomAlertThreshold?: unknown;
  /**
   * Turns on both the sampling of frames and the stalling limit.
   */
  readonly isDetectPageFps?: unknown;
  readonly detectStallingTimeLimit?: unknown;
  readonly jsHeapMemLimitConfig?: unknown;
}

interface Ordered {
  readonly record: PerformanceRecord;
  /**
   * The same objects serve for as long as the page lives, so a set can tell used steps by
   * identity.
   */
  readonly steps: readonly DegradeStep[];
  /**
   * Without this right steps are never taken, though the limits are still applied.
   */
  readonly isOn: boolean;
  readonly mayExit: boolean;
}

/**
 * An empty record stands in for a failed request: it has no steps, no rights, and leaves each
 * limit at its default.
 */
const failed = (error: unknown) => {
  rendererLogger.error("[PerformanceControl]", error);
  return {};
};

/** A page asks once. Without an answer nothing is given up. */
const order = once(async (): Promise<Ordered> => {
  // Each request catches its own failure, so one can fail without losing the other's answer. once
  // keeps that outcome too, and a later followLoad does not ask again.
  const [record, rights] = await Promise.all([
    liveConfigApi.fetchPerformanceConfig().catch(failed) as Promise<PerformanceRecord>,
    queryPerformanceDetectPermission().catch(failed) as Promise<Readonly<Record<string, unknown>>>,
  ]);
  // When the service sends none, a value stored earlier stays in place.
  if (record.jsHeapMemLimitConfig !== undefined)
    localStore.set(StoreKey.JS_HEAP_MEM_LIMIT_CONFIG, record.jsHeapMemLimitConfig);
  return {
    record,
    steps: stepsOf(record.performanceControlSetting),
    isOn: isSameString(rights["openPerformanceDetect"], true),
    mayExit: isSameString(rights["openMemryLimitDetect"], true),
  };
});

/** What this push has been relieved of, as the host was told. */
export const performanceControlList = observable.array<DegradeEntry>([], { deep: false });

/** Returns what ends it. */
export function followLoad(streamSdk: StreamSdk): () => void {
  // Undefined until the answer is there; load calls before that are logged and dropped.
  let ordered: Ordered | undefined;
  let used = new Set<DegradeStep>();
  /** A connection that comes back is the same push. */
  let isNewPush = true;
  let endSampling: (() => void) | undefined;
  let isOver = false;
  void order().then((now) => {
    // If the following ended while the answer was on its way, limits must not be set and no
    // sampling begun that nobody would end.
    if (isOver) return;
    ordered = now;
    applyLimits(streamSdk, now);
    if (isSameString(now.record.isDetectPageFps, true)) endSampling = sampleFrames(streamSdk);
  });

  const ends = [
    streamSdk.onStreamingStatusChange((status) => {
      rendererLogger.info("[PerformanceControl]onStreamingStatusChange", status);
      if (status === StreamingState.STREAMING_STOPPED) {
        // With no step used there is nothing to hand back. The used set itself is kept until the
        // next start.
        if (used.size > 0) restoreSettings(streamSdk);
        isNewPush = true;
      }
      // A start without a stop before it is a reconnect: used steps stay used, and the list the
      // host can look at stays filled.
      if (status !== StreamingState.STREAMING_STARTED || !isNewPush) return;
      isNewPush = false;
      used = new Set();
      performanceControlList.clear();
    }),
    streamSdk.onRtcVideoAlgCallback((text) => {
      // The cast does not check the figures; only an unreadable or empty message is ignored.
      const figures = safeJsonParse(text) as LoadFigures | undefined;
      rendererLogger.info("[PerformanceControl]onRtcVideoAlgCallback", figures);
      if (figures && ordered?.isOn) takeNextStep(streamSdk, ordered.steps, used, figures);
    }),
  ];
  // Ends listening and sampling only. Lowered settings are handed back by the stopped state, not
  // by this.
  return () => {
    isOver = true;
    endSampling?.();
    for (const end of ends) end();
  };
}

/**
 * Takes at most one step that counts for a call. Once all steps are used, further calls do nothing
 * until a new push.
 */
function takeNextStep(
  streamSdk: StreamSdk,
  steps: readonly DegradeStep[],
  used: Set<DegradeStep>,
  figures: LoadFigures,
): void {
  for (const step of steps) {
    if (used.has(step)) continue;
    // Marked before it is judged, so a step that passes is not tried again in this push either.
    // Say A passes and B is spent: this call uses up both and ends, and the next one begins with
    // C.
    used.add(step);
    rendererLogger.info("[PerformanceControl]performanceControlSetting", step.name);
    const verdict = judge(step, figures, situationOf(streamSdk));
    if (verdict === "pass") continue;
    if (verdict === "apply") apply(streamSdk, step, figures);
    return;
  }
}

/**
 * Read anew for each step judged, because the host may change these settings during the push.
 */
function situationOf(streamSdk: StreamSdk): Situation {
  const { user, streaming } = rootStore();
  const { showHwEncodeSwitch, openHwEncode } = streaming.globalSetting;
  const { isOpenCameraMeiZhuang, isOpenBlurAI } = getCameraBeautyFlags();
  return {
    resolution: streamSdk.getStreamSettings()["ResolutionType"],
    encodesOnAdapter: showHwEncodeSwitch && openHwEncode,
    hasMakeup: isOpenCameraMeiZhuang,
    hasBlurAi: isOpenBlurAI,
    anchorLevel: Number(user.anchorLevel) || 0,
    userIds: [textOf(user.mainUserId), textOf(user.userId)],
  };
}

/**
 * What is common to all steps comes first: trace, toast, list and algorithm level. Then comes the
 * step's own change, if it has one. Closing other programs or the app's features has none, so
 * there the host is only told.
 */
function apply(streamSdk: StreamSdk, { name, entry }: DegradeStep, figures: LoadFigures): void {
  const { streaming, user } = rootStore();
  const { tooltip, duration = 3, level = 0 } = entry;
  rendererLogger.info(`[PerformanceControl]${name} exec`);
  sendTrace(
    streamSdk,
    "performanceControl",
    {
      user_id: user.userId,
      live_id: streaming.currentLiveDetail?.id,
      performanceControl: name,
    },
    "Page_Trace_Anchor_Live",
  );
  // The camera's tooltip is the question of a dialog in recommendDevices, so it is neither shown
  // as a toast nor listed.
  if (tooltip && name !== DegradeAction.LOW_CAMERA_FPS_TIPS) {
    showDegradeToast(tooltip, duration);
    performanceControlList.push(entry);
  }
  // The level that sorts the steps is also what the engine is set to; restoreSettings puts it back
  // to 0.
  streamSdk.setRtcVideoAlgLevel(level);
  changes[name]?.(streamSdk, entry, figures);
}

/** Makeup and smoothing are not switched off here: the room status window offers that. */
const changes: Partial<
  Record<string, (streamSdk: StreamSdk, entry: DegradeEntry, figures: LoadFigures) => void>
> = {
  [DegradeAction.LOW_CAMERA_FPS_TIPS]: (_, { tooltip }) => void recommendDevices(tooltip),
  [DegradeAction.SWITCH_H265_CODEC]: encodeOnAdapter,
  // The setting names a separate rate for 1080 x 1920 and for the rest. With minFpsFor1080p "18",
  // frameRateOf gives the 15 picture rate. A missing or unreadable value leaves the rate alone,
  // but the extras are still given up.
  [DegradeAction.LOWER_FRAME_RATE](streamSdk, { perf }, figures) {
    const { ResolutionType } = streamSdk.getStreamSettings();
    const isLarge = isSameString(ResolutionType, Resolution.RESOLUTION_1080X1920);
    const rate = frameRateOf(isLarge ? perf?.minFpsFor1080p : perf?.minFpsFor720p);
    if (rate !== undefined) {
      rendererLogger.info("[PerformanceControl]FpsType", rate);
      streamSdk.setStreamSettings({ FpsType: rate });
    }
    lighten(streamSdk, figures);
  },
  [DegradeAction.LOWER_RESOLUTION]: (streamSdk) =>
    streamSdk.mediaSwitch(Resolution.RESOLUTION_720X1280, VideoEncoderType.ENCODER_UNDEFINED),
};

async function recommendDevices(content: string | undefined): Promise<void> {
  const answer = await confirm({ closable: true, content, okText: "查看设备推荐" });
  // Any answer but the confirmation leaves things as they are.
  if (answer === DialogResult.confirm) openExternal(`${settings.helpAddress}/devices`);
}

/**
 * Kept for the whole page and not reset by restoreSettings, so the AI stream is stopped once at
 * most.
 */
let isAiStopped = false;
/** Films of gifts, which the host had on. */
let areGiftsGivenUp = false;

/** What viewers can do without. */
function lighten(streamSdk: StreamSdk, { cpuUsage, cpuSystemUsage, renderFps }: LoadFigures): void {
  const { streaming, giftStore } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!isAiStopped)
    streamSdk.stopTerminalAIStream(
      JSON.stringify({
        currCPU: String(cpuUsage),
        currSysCPU: String(cpuSystemUsage),
        curFrameRate: renderFps,
        liveId: textOf(live?.id),
        accountId: textOf(live?.accountId),
      }),
    );
  isAiStopped = true;
  tryStopPureStream();
  // Has to be read before the films are switched off in the next line. ||= keeps an earlier true,
  // which a second pass would otherwise overwrite on finding them off already.
  areGiftsGivenUp ||= giftStore.giftAlphaVideoEnable;
  giftStore.setGiftAlphaVideoEnable(false);
}

/** The next live begins as the host has set it. */
function restoreSettings(streamSdk: StreamSdk): void {
  // The steps change rate and resolution through streamSdk, so the host's values are read from the
  // global setting and handed in again. The encoder choice and the stopped streams are not undone
  // here.
  const { streaming, giftStore } = rootStore();
  const { fpsType, resolutionType } = streaming.globalSetting;
  streaming.updateGlobalSetting({ fpsType, resolutionType });
  streamSdk.setRtcVideoAlgLevel(0);
  // Only films that were on are switched on again; a host who had them off keeps them off.
  if (areGiftsGivenUp) giftStore.setGiftAlphaVideoEnable(true);
  areGiftsGivenUp = false;
}

/**
 * Missing, unreadable and 0 all give the default: "300" yields 300, while 0 with a default of 200
 * yields 200. A limit can therefore not be turned off by sending 0.
 */
const limit = (value: unknown, otherwise: number) => Number(value) || otherwise;

/** In megabytes. */
function applyLimits(streamSdk: StreamSdk, { record, mayExit }: Ordered): void {
  // Runs even when the request failed; the record is then empty and the defaults 200, 200 and 500
  // hold.
  streamSdk.openMemryLimitDetect = mayExit;
  streamSdk.memoryAvailableExitLimit = limit(record.detectMemoryAvailableExitLimit, 200);
  streamSdk.swapMemoryAvailableExitLimit = limit(record.detectSwapMemoryAvailableExitLimit, 200);
  streamSdk.memoryAvailableLimit = limit(record.detectMemoryLimit, 500);
  streamSdk.oomAlertThreshold = limit(record.oomAlertThreshold, DEFAULT_OOM_ALERT_THRESHOLD);
  // Follows the assignment of memoryAvailableLimit, so that the saved text is the limit now in
  // force.
  streamSdk.saveExternValue(MEMORY_LIMIT, String(streamSdk.memoryAvailableLimit));
  if (isSameString(record.isDetectPageFps, true))
    streamSdk.stallingTimeLimit = limit(record.detectStallingTimeLimit, 200);
}

/**
 * Milliseconds: the first minute after the configuration arrives is not measured.
 */
const SAMPLED_AFTER = 60_000;

/** How long the page takes for each of its frames; the performance log reads and empties the list. */
function sampleFrames(streamSdk: StreamSdk): () => void {
  // The id of the frame asked for last. It is renewed on each frame, so that ending cancels the
  // one still pending.
  let frame = 0;
  let before = 0;
  const sample = (now: number) => {
    // The first frame has nothing to be measured against and only sets before. Frames at 60016 and
    // 60033 then add 17 to the list.
    if (before > 0) streamSdk.streamingPageFpsList.push(now - before);
    before = now;
    frame = requestAnimationFrame(sample);
  };
  const start = setTimeout(() => {
    frame = requestAnimationFrame(sample);
  }, SAMPLED_AFTER);
  // Either part may be the one still pending: before the minute is over the timeout, afterwards
  // the next frame.
  return () => {
    clearTimeout(start);
    cancelAnimationFrame(frame);
  };
}
