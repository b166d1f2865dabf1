/*
 * Turns the states that the engine reports into notices for the host, reports for the service and
 * one event for onAir. followStream registers two listeners. The one for states parses the details
 * and shows the notice of the state itself; for an error state handleError then reports it, shows
 * the notices of its code and decides whether the push goes on, and that decision reaches onAir
 * with the state. The other listener ends a pure stream and merely informs the host of any other.
 */
import { LiveRoomStatus } from "#common/live.ts";
import { RtcErrorCode, StopStreamReason } from "#common/stream.ts";
import { StreamingState, StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { stopLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { reportLiveStreamResult } from "#streaming/live/session/afterStart.ts";
import { handleNetworkUnavailable } from "#streaming/live/session/networkNotice.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import {
  BROKEN,
  endsLinkmic,
  errorNotices,
  type ErrorNotice,
  keepsPushing,
  noticeOf,
} from "#streaming/live/session/streamErrors.ts";
import {
  PERFORMANCE_PAGE,
  reportMobileCameras,
  reportStreamSuccessRate,
} from "#streaming/live/session/streamReports.ts";
import { isNetworkStop, type StateDetails } from "#streaming/sdk/pushState.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { pushTrouble } from "#streaming/state/streamWords.ts";

const { STREAMING_STARTING, STREAMING_STARTED } = StreamingState;

/** Once for each new engine: tells the host of his stream and completes his starts and stops. */
export function followStream(streamSdk: StreamSdk): void {
  streamSdk.onStreamingStatusChange((state, previous, extInfo) =>
    handleStreamingStatusChange(streamSdk, state, previous, extInfo),
  );
  streamSdk.onRtcEventCallback(() => {
    rendererLogger.info("[footer]onRtcEventCallback");
    if (!streamSdk.isStartPureStream) {
      toast.info("检测到您网络条件不佳，已为您自动降级至 tcp 推流，请检查您的网络");
      return;
    }
    tryStopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_VYLN_ERROR);
    toast.error(BROKEN, PUSH_NOTICE);
  });
}

function handleStreamingStatusChange(
  streamSdk: StreamSdk,
  state: StreamingState,
  previous: StreamingState,
  extInfo: string | undefined,
): void {
  rendererLogger.info("[footer]onStreamingStatusChange", state, previous);
  // Text that does not begin with a brace is not parsed. Details then stay undefined, which
  // keepsPushing answers with false.
  const details = extInfo?.startsWith("{") ? (safeJsonParse(extInfo) as StateDetails) : undefined;
  if (state === STREAMING_STARTED) {
    reportLiveStreamResult();
    reportMobileCameras(streamSdk);
  }
  // Starting ends here: it brings no notice and no event for onAir.
  if (state === STREAMING_STARTING) return;
  const { currentLiveDetail: live } = rootStore().streaming;
  const isOver = !live || live.roomStatus === LiveRoomStatus.END;
  // With no live, or one that has ended, a demand to stop is dropped before any notice, report or
  // event.
  if (state === StreamingState.ERROR_EVENT_LIVE_STREAM_NEED_STOPPED && isOver) return;

  // Without details the cause counts as the network, not as a fault of this machine.
  const isOwnFault = details !== undefined && !isNetworkStop(details);
  if (state === StreamingState.CONNECTION_DISCONNECT) pushTrouble.isOwnFault = isOwnFault;
  // For an own fault a disconnect yields no notice here, while a reconnect yields its own text
  // instead of the usual one.
  const notice = noticeOf(state, isOwnFault);
  if (notice?.kind === "network") handleNetworkUnavailable(notice.text);
  else if (notice) toast[notice.kind](notice.text, PUSH_NOTICE);

  const isError = StreamingStateUiMap[state] === StreamingUiState.ERROR;
  // isKept is also false for states that are no errors, so it means something only together with
  // an error state.
  const isKept = isError && handleError(streamSdk, state, previous, details);
  // After an error that the push survives, toldStatus takes the previous state, for example
  // STREAMING_STARTED when link-mic fails on the air.
  if (isKept) streamSdk.toldStatus = previous;
  const isBlocked =
    streamSdk.streamingErrorCode === RtcErrorCode.ERROR_INITIALIZE_QVRT_TRANSPORT_FAIL;
  // Comes last, so toldStatus is already set and link-mic already told to stop when onAir hears of
  // the state.
  onAir.happened({ what: "told", state, isKept, isBlocked });
}

/** Gives whether the push goes on. */
function handleError(
  streamSdk: StreamSdk,
  state: StreamingState,
  previous: StreamingState,
  details: StateDetails | undefined,
): boolean {
  // The comparisons below and the lists in keepsPushing match strictly, so a code that arrives as
  // the text "-57" would match none of them without Number().
  const errorcode = details?.errorcode === undefined ? undefined : Number(details.errorcode);
  // ERROR_STOP_STREAM is not reported as a failure, nor is an error state without details.
  if (details && errorcode !== RtcErrorCode.ERROR_STOP_STREAM) {
    streamSdk.sendStreamActionLog("live_stream_failed", PERFORMANCE_PAGE, {
      errorCode: String(errorcode),
      errorMessage: String(details.errorMessage),
    });
    reportStreamSuccessRate(false, errorcode);
  }
  // One code may bring several notices: ERROR_NO_VIDEO_SEND shows a toast and then goes through
  // the network notice.
  for (const notice of errorNotices[errorcode ?? 0] ?? []) tell(notice);
  if (errorcode === RtcErrorCode.ERROR_NO_VIDEO_SEND)
    rootStore().streaming.getTopVisibleCamera()?.bridge.RefreshDevice();
  // a connection that main goes on with is no end, whatever has broken it
  const goesOn = state === StreamingState.CONNECTION_DISCONNECT && onAir.isPushing;
  // Missing details are passed on as undefined, not as an empty object, because keepsPushing tells
  // the two apart for ERROR_EVENT_LINK_LIVE.
  const isKept = goesOn || keepsPushing(state, previous, details && { errorcode });
  // Link-mic ends with the push, but also alone: ERROR_MEDIA_CONNECT_PUB_FAIL leaves isKept true
  // and still stops it.
  if (!isKept || endsLinkmic(errorcode)) stopLinkmic(HangupCode.E_HANGUP_CODE_NETWORK_ERROR);
  return isKept;
}

/**
 * The dialog is not awaited, so the state is handled to its end while the host has yet to answer.
 */
function tell({ kind, text }: ErrorNotice): void {
  if (kind === "network") handleNetworkUnavailable(text);
  else if (kind === "toast") toast.error(text);
  else void confirm({ closable: false, content: text, okText: "我知道了" });
}
