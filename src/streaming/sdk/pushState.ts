/*
 * Sorts a numeric state from the engine into a verdict that says who has to deal with it.
 * Initialisation errors are looked at first, by error code and present status; then come unknown
 * states, the recorder's, those of the stream without overlays, and last the ones the window
 * ignores. Nothing here keeps state or has side effects: the caller passes the present status in
 * and acts on the verdict.
 */
import { PureStreamStopReason, RtcErrorCode } from "#common/stream.ts";
import { StreamingState, StreamingUiState, uiStateOf } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";

/** What the engine reports of the push, the recorder, and the stream without overlays. */
export interface StreamStateReport {
  readonly state: number;
  /** JSON when it begins with "{". */
  readonly extInfo?: string;
}

/**
 * Parsed from JSON, so a code may come as a number or as text; compare it with isSameString, not
 * with ===.
 */
export interface StateDetails {
  readonly errorcode?: number | string;
  readonly errorMessage?: string;
  readonly stop_reason?: number | string;
}

/** By a firewall: for the host. */
export const BLOCKED =
  "检测到当前设备网络因防火墙导致直播异常，已为您自动降级保障顺利开播，连麦功能暂不可用，如需使用连麦需要关闭防火墙后重新推流";

/** What a report means for the window. */
type StateVerdict =
  | { is: "status"; state: StreamingState }
  | { is: "recorder"; state: StreamingState }
  | { is: "pure"; state: StreamingState }
  /** The service did not answer in time: the start has failed. */
  | { is: "failedStart" }
  /** The push goes on without the long-lived channel. */
  | { is: "degraded" }
  | { is: "ignored" }
  | { is: "unexpected" };

/**
 * Typed as a set of plain numbers, so that a raw state can be looked up before it is known to be a
 * StreamingState.
 */
const recorderStates: ReadonlySet<number> = new Set([
  StreamingState.RECORDING_STARTING,
  StreamingState.RECORDING_STARTED,
  StreamingState.RECORDING_STOPPING,
  StreamingState.RECORDING_STOPPED,
  StreamingState.RECORDING_STARTED_FAILED,
  StreamingState.RECORDING_STOPPED_FAILED,
]);
const pureStates: ReadonlySet<number> = new Set([
  StreamingState.STREAMING_PURE_STARTED,
  StreamingState.STREAMING_PURE_STOPED,
  StreamingState.STREAMING_PURE_NEED_STOP,
  StreamingState.STREAMING_PURE_ERROR,
]);
const channelFailures = [
  RtcErrorCode.ERROR_INITIALIZE_QVRT_TRANSPORT_TIMEOUT,
  RtcErrorCode.ERROR_INITIALIZE_QVRT_TRANSPORT_FAIL,
];

export function judgeState(
  state: number,
  errorCode: unknown,
  now: { readonly status: StreamingState; readonly isDelayed: boolean },
): StateVerdict {
  if (state === StreamingState.ERROR_EVENT_INITIALIZE) {
    const isTimeout = isSameString(errorCode, RtcErrorCode.ERROR_QVRT_MSG_TIMEOUT);
    // A timeout fails the start only while the stream is starting. At another status it falls
    // through and is judged like other states.
    if (isTimeout && now.status === StreamingState.STREAMING_STARTING) return { is: "failedStart" };
    // These count at whatever status the stream has. An initialisation error with another code
    // goes on to the checks below.
    if (channelFailures.some((code) => isSameString(errorCode, code))) return { is: "degraded" };
  }
  const uiState = uiStateOf(state);
  // Must come before the cast: after it the number is known to have a place among the window's
  // states.
  if (uiState === undefined) return { is: "unexpected" };
  const known = state as StreamingState;
  if (recorderStates.has(state)) return { is: "recorder", state: known };
  if (pureStates.has(state)) return { is: "pure", state: known };
  // A request for the address is normally ignored, but a delayed stream reports it as a status.
  const isAwaited = state === StreamingState.STREAMING_REQUEST_URL && now.isDelayed;
  return uiState === StreamingUiState.IGNORE && !isAwaited
    ? { is: "ignored" }
    : { is: "status", state: known };
}

export function isNetworkStop({ stop_reason: reason }: StateDetails): boolean {
  return isSameString(reason, PureStreamStopReason.STOP_REASON_NETWORK);
}
