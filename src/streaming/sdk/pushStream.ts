/*
 * Acts on what the engine reports of a push and gathers what is needed to start one. A report's
 * details are parsed and judged against the last told status, and the verdict leads to a notice,
 * to the recorder's listeners, to the stream without overlays, or to the stream's own status and
 * listeners. Before a push, other functions here build the engine's settings from the live and the
 * local stores, and ask the service for an address. The told status and the error code live on the
 * engine model, so reports have to be taken in the order in which they arrive.
 */
import { StoreKey } from "#common/storeKey.ts";
import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { retry } from "#renderer/base/retry.ts";
import { localStore, rapidModeStore } from "#renderer/base/stores.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import { Matter } from "#streaming/sdk/matters.ts";
import { running } from "#streaming/sdk/programme.ts";
import {
  BLOCKED,
  isNetworkStop,
  judgeState,
  type StateDetails,
  type StreamStateReport,
} from "#streaming/sdk/pushState.ts";
import { ResourceLevel } from "#streaming/sdk/resourceLevel.ts";

export const FAILED_START = "开播初始化失败，请稍后重试";
const PURE_STOPPED = "检测到您网络条件不佳，已为您自动关闭 “无贴片讲解” 功能";
const LONG_NOTICE = 10;
const PURE_EVENTS = "/orvessalive-Electron.pureflow";

/** Takes in what the engine reports, whoever has to know. */
export function takeState(streamSdk: EngineModel, report: StreamStateReport): void {
  // Kept before toldStatus is overwritten, because the verdict and the listeners need the earlier
  // status.
  const { services, toldStatus: old } = streamSdk;
  const { state, extInfo } = report;
  rendererLogger.info(
    `[StreamSdk]streamingStatus change: from ${old} to ${state}`,
    JSON.stringify(report),
  );
  const { errorcode } = detailsOf(report);
  const verdict = judgeState(state, errorcode, {
    status: old,
    isDelayed: running().delayedUntil > 0,
  });

  // A failed start and a degraded push leave toldStatus and the error code as they were, and no
  // status listener is called for them.
  if (verdict.is === "failedStart") {
    services.toast.error(FAILED_START, undefined, Matter.ON_AIR);
    services.leaveAir(StopStreamReason.OVLIVE_STOP_STREAM_REASON_VYLN_ERROR);
  } else if (verdict.is === "degraded") services.toast.error(BLOCKED, LONG_NOTICE, Matter.ON_AIR);
  else if (verdict.is === "unexpected") {
    rendererLogger.warn("[StreamSdk]unexpected stream status", state);
  } else if (verdict.is === "recorder") {
    rendererLogger.info("[StreamSdk]live recorder event", state);
    // Stored before the listeners run, so one that reads the store finds the new state.
    localStore.set(StoreKey.RECORD_STATUS, verdict.state);
    for (const listener of streamSdk.liveRecorderStatusChangeCallback) listener(verdict.state);
  } else if (verdict.is === "pure") takePureState(streamSdk, report);
  else if (verdict.is === "status") {
    // Error code and status are both set before the listeners run, so a listener that reads the
    // model sees the new values. A report without an error code clears the earlier one.
    streamSdk.streamingErrorCode = errorcode;
    streamSdk.toldStatus = verdict.state;
    services.setMonitorDimension("dim2", verdict.state);
    for (const listener of streamSdk.streamingStatusChangeCallback)
      listener(verdict.state, old, extInfo);
  }
}

/** The stream without overlays: its state, and the host's notice when the network ends it. */
export function takePureState(streamSdk: EngineModel, report: StreamStateReport): void {
  const { services } = streamSdk;
  const state = report.state as StreamingState;
  // A start returns early. What follows deals with the stream's end, whether it stopped as asked
  // or through an error.
  if (state === StreamingState.STREAMING_PURE_STARTED) {
    rendererLogger.info("[StreamSdk]start pure flow live");
    streamSdk.pureflowStatus = state;
    services.record(`${PURE_EVENTS}.pureflowSuccess`);
    return;
  }
  rendererLogger.info("[StreamSdk]pure flow live ends", state);
  // A plain stop is neither recorded nor answered. For the other states the second stream still
  // has to be stopped from here.
  if (state !== StreamingState.STREAMING_PURE_STOPED) {
    const details = detailsOf(report);
    services.record(`${PURE_EVENTS}.pureflowError`, {
      status: state,
      stopReason: Number(details.stop_reason),
      errorCode: textOf(details.errorcode),
      errorMessage: textOf(details.errorMessage),
    });
    // Without a stop reason this passes NaN, since Number(undefined) is NaN.
    services.tryStopPureStream(Number(details.stop_reason));
    if (isNetworkStop(details)) services.toast.info(PURE_STOPPED);
  }
  // Set last: tryStopPureStream above is called while the model still holds the earlier status.
  streamSdk.pureflowStatus = state;
}

/**
 * Gives an object in any case, so callers can take fields from it unchecked. Missing text, or text
 * that doesn't begin with "{", gives an empty object, as does a parse that yields null or
 * undefined.
 */
function detailsOf({ extInfo }: StreamStateReport): StateDetails {
  if (typeof extInfo !== "string" || !extInfo.startsWith("{")) return {};
  return (safeJsonParse(extInfo) as StateDetails | undefined) ?? {};
}

/** What the service and the engine have to know of a live before it is pushed. */
export interface PushInfo {
  readonly liveId: string;
  readonly setting: { readonly dynamicResolution?: boolean; readonly streamDelaySecond?: number };
  readonly mainSupportInfo: unknown;
  readonly encryptProtocol: unknown;
  readonly extInfo: string;
  readonly liveType: number | undefined;
}

/**
 * Some keys are there only under a condition: spreading false adds nothing, so live_type is absent
 * without a live type and stream_delay_s while delayed streaming is off. The resource level uses
 * || where the live's detail uses ??, so a stored 0 or empty text also becomes the low level,
 * while an empty detail stays as it is.
 */
export function pushInfoOf(streamSdk: EngineModel, push: PushInfo) {
  const { liveId, setting, mainSupportInfo, encryptProtocol, extInfo, liveType } = push;
  return {
    sei_timestamp_send_interval: 2000,
    liveId,
    liveDetail: localStore.get(StoreKey.CURRENT_LIVE_DETAIL_STR) ?? "",
    extInfo,
    enableCtrlDynamic: setting.dynamicResolution,
    main_support_info: mainSupportInfo,
    encrypt_protocol: encryptProtocol,
    ...(liveType !== undefined && { live_type: liveType }),
    resource_level: localStore.get(StoreKey.RESOURCE_LEVEL) || ResourceLevel.E_RESOURCE_LEVEL_LOW,
    ...(streamSdk.services.isDelayStreamEnabled() && { stream_delay_s: setting.streamDelaySecond }),
    "1080p_permission_improve": rapidModeStore.get("improve1080p"),
  };
}

/** In milliseconds, for each of several questions: viewers wait for the answer. */
const ANSWERS_WITHIN = 6000;

/** Nothing when the service names none: then the program's own setting holds. */
export async function findPushAddress(liveId: string): Promise<string | undefined> {
  // Without a live there is nothing to ask about, so no request goes out.
  if (!liveId) return undefined;
  try {
    // The time limit belongs to a single request, so several slow ones add up.
    const ask = () => liveRoomApi.queryLiveCheckInfo({ liveId }, { timeout: ANSWERS_WITHIN });
    return (await retry(ask, 3)).pushAddress;
  } catch (error) {
    rendererLogger.error("[StreamSdk]push address unknown", error);
    // A failure looks to the caller just like an answer without an address, so it doesn't stop the
    // start of the live.
    return undefined;
  }
}
