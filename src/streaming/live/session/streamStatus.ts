import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { RtcErrorCode, StopStreamReason } from "#common/stream.ts";
import {
  isLive,
  StreamingState,
  StreamingStateUiMap,
  StreamingUiState,
} from "#common/streamState.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { tryStopPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import { stopLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { onStreamStarted, reportLiveStreamResult } from "#streaming/live/session/afterStart.ts";
import { buildLiveReview } from "#streaming/live/session/liveReview.ts";
import {
  handleNetworkUnavailable,
  withdrawNetworkNotices,
} from "#streaming/live/session/networkNotice.ts";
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
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { isDelayStreamEnabled } from "#streaming/state/delayStream.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const { STREAMING_STARTING, STREAMING_STARTED, STREAMING_REQUEST_URL } = StreamingState;
const FIREWALL =
  "检测到当前设备网络因防火墙导致直播异常，已为您自动降级保障顺利开播，连麦功能暂不可用，如需使用连麦需要关闭防火墙后重新推流";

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

/** The host delays his stream: the service has it long before the viewers do. */
export function isDelayed(): boolean {
  const { streaming } = rootStore();
  return isDelayStreamEnabled(streaming) && streaming.globalSetting.streamDelaySecond > 0;
}

function handleStreamingStatusChange(
  streamSdk: StreamSdk,
  state: StreamingState,
  previous: StreamingState,
  extInfo: string | undefined,
): void {
  const { streaming } = rootStore();
  rendererLogger.info("[footer]onStreamingStatusChange", liveSession.awaited, state, previous);
  const details = extInfo?.startsWith("{") ? (safeJsonParse(extInfo) as StateDetails) : undefined;
  if (state === STREAMING_STARTED) {
    reportLiveStreamResult();
    reportMobileCameras(streamSdk);
  }
  if (state === STREAMING_STARTING) return;
  const live = streaming.currentLiveDetail;
  const isOver = !live || live.roomStatus === LiveRoomStatus.END;
  if (state === StreamingState.ERROR_EVENT_LIVE_STREAM_NEED_STOPPED && isOver) return;

  const isOwnFault = details !== undefined && !isNetworkStop(details);
  const notice = noticeOf(state, isOwnFault);
  if (notice?.kind === "network") handleNetworkUnavailable(notice.text);
  else if (notice) toast[notice.kind](notice.text, PUSH_NOTICE);
  if (isLive(state)) withdrawNetworkNotices();

  const isError = StreamingStateUiMap[state] === StreamingUiState.ERROR;
  const isKept = isError && handleError(streamSdk, state, previous, details);
  const isLost = state === StreamingState.CONNECTION_DISCONNECT || liveSession.isInterrupted;
  liveSession.isInterrupted = isKept && isLost;
  // a page that comes back while the line is down has not failed to start: it goes on waiting
  const awaited = liveSession.awaited ?? (isKept ? undefined : streaming.waitingStreamStatus);
  if (!isKept) streaming.waitingStreamStatus = undefined;
  complete(streamSdk, state, awaited, isError && !isKept);
  if (isKept) {
    // other windows read the stored state: it must not say that the stream has ended
    streamSdk.streamingStatus = previous;
    localStore.set(StoreKey.CURRENT_STREAMING_STATUS, previous);
  } else streamSdk.streamingStatus = state;
  if (state === StreamingState.STREAMING_STOPPED) liveSession.stopped();
}

/** Gives whether the push goes on. */
function handleError(
  streamSdk: StreamSdk,
  state: StreamingState,
  previous: StreamingState,
  details: StateDetails | undefined,
): boolean {
  const errorcode = details?.errorcode === undefined ? undefined : Number(details.errorcode);
  if (details && errorcode !== RtcErrorCode.ERROR_STOP_STREAM) {
    streamSdk.sendStreamActionLog("live_stream_failed", PERFORMANCE_PAGE, {
      errorCode: String(errorcode),
      errorMessage: String(details.errorMessage),
    });
    reportStreamSuccessRate(false, errorcode);
  }
  for (const notice of errorNotices[errorcode ?? 0] ?? []) tell(notice);
  if (errorcode === RtcErrorCode.ERROR_NO_VIDEO_SEND)
    rootStore().streaming.getTopVisibleCamera()?.bridge.RefreshDevice();
  const isKept = keepsPushing(state, previous, details && { errorcode });
  if (!isKept || endsLinkmic(errorcode)) stopLinkmic(HangupCode.E_HANGUP_CODE_NETWORK_ERROR);
  if (!isKept)
    rootStore().streaming.stopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_VYLN_ERROR);
  return isKept;
}

function tell({ kind, text }: ErrorNotice): void {
  if (kind === "network") handleNetworkUnavailable(text);
  else if (kind === "toast") toast.error(text);
  else void confirm({ closable: false, content: text, okText: "我知道了" });
}

/** The state may be the one that a start or stop waits for. */
function complete(
  streamSdk: StreamSdk,
  state: StreamingState,
  awaited: StreamingState | undefined,
  isError: boolean,
): void {
  const delayed = isDelayed();
  const isStart = awaited === STREAMING_STARTED || (delayed && state === STREAMING_REQUEST_URL);
  const { currentLiveDetail: live } = rootStore().streaming;
  const isPause = live !== undefined && live.roomStatus !== LiveRoomStatus.END;
  const endLabel = isPause ? "暂停直播" : "结束推流";
  const label = isStart ? "开始推流" : endLabel;
  if (awaited !== undefined && state === awaited) {
    if (!delayed) toast.success(`${label}成功`, PUSH_NOTICE);
    liveSession.clearWait();
    liveSession.end();
    if (!isStart) {
      tellMain(IpcChannel.UPLOAD_SDK_LOG);
      buildLiveReview();
    } else if (!delayed) {
      reportStartTime(streamSdk);
      onStreamStarted();
    }
  } else if (delayed && state === STREAMING_REQUEST_URL) {
    // the countdown goes on, and so may the host: viewers see him when it has run down
    toast.success(`${label}成功`, PUSH_NOTICE);
    liveSession.end();
    onStreamStarted();
  } else if (awaited !== undefined && isError) {
    tryStopPureStream();
    if (streamSdk.streamingErrorCode === RtcErrorCode.ERROR_INITIALIZE_QVRT_TRANSPORT_FAIL)
      toast.error(FIREWALL, { ...PUSH_NOTICE, seconds: 10 });
    else toast.error(`${label}失败，请稍后重试`, PUSH_NOTICE);
    liveSession.clearWait();
    liveSession.clearCountdown();
    liveSession.end();
  }
}

function reportStartTime(streamSdk: StreamSdk): void {
  const { streaming, user } = rootStore();
  const isReload = liveSession.pushStartTime < 0;
  const start = isReload ? streaming.reloadStartStreamStartTime : liveSession.pushStartTime;
  if (start < 0) return; // of a page before this one
  sendTrace(streamSdk, isReload ? "ReloadStartStreamCostTime" : "StartStreamCostTime", {
    costTime: Date.now() - start,
    userId: user.userId,
    liveId: streaming.currentLiveDetail?.id,
  });
  liveSession.pushStartTime = -1;
  streaming.reloadStartStreamStartTime = -1;
}
