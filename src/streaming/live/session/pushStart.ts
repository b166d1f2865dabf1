import { StoreKey } from "#common/storeKey.ts";
import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { LiveType } from "#streaming/live/session/liveType.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { PUSH_ANSWERS_IN } from "#streaming/live/session/stopStream.ts";
import {
  PERFORMANCE_PAGE,
  reportStreamSuccessRate,
} from "#streaming/live/session/streamReports.ts";
import { isDelayStreamEnabled } from "#streaming/state/delayStream.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const FAILED = "开始推流失败，请稍后重试";
const MOST_RETRIES = 3;

export interface PushStart {
  extInfo: string | undefined;
  liveInfo: LiveCheckInfo;
  streamUrl?: string;
  resetStartStreamFlag?: boolean;
}

/** One start of the push; the engine's "started" completes it, else it is tried anew or given up. */
export function startPushStream(start: PushStart): void {
  const { extInfo, liveInfo, resetStartStreamFlag = false } = start;
  const { streaming, user } = rootStore();
  const support = streaming.hotStreamMainSupportInfo;
  const streamUrl = liveInfo.liveUseRtmpPush
    ? (support?.cur_input_stream_url ?? "")
    : (start.streamUrl ?? "");
  const isDigital = liveInfo.liveLimitTypeList?.includes("digitalAnchorLive") ?? false;
  localStore.set(StoreKey.CURRENT_LIVE_EXT_INFO, extInfo);
  const answersIn = PUSH_ANSWERS_IN + delayOf(streaming) * 1000;
  liveSession.expectState(StreamingState.STREAMING_STARTED, answersIn, () => {
    liveSession.clearCountdown();
    rendererLogger.info("[footer]exceed streaming status waiting timer", liveSession.pushRetries);
    streaming.stopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_EXTERNAL_ERROR);
    if (localStore.isOn(StoreKey.ENABLE_DEGRADE_RTMP) && support) pushAgain(start);
    else giveUp();
  });
  liveSession.pushStartTime = Date.now();
  streaming
    .startStream({
      anchorLevel: user.anchorLevel,
      extInfo,
      useSelfRtmp: liveInfo.liveUseRtmpPush === true || streamUrl !== "",
      streamUrl,
      // a push that did not arrive asks anew
      pushAddress: resetStartStreamFlag ? undefined : liveInfo.pushAddress,
      resetStartStreamFlag,
      liveType: isDigital ? LiveType.DIGITAL_LIVE : undefined,
    })
    .catch((error: unknown) => {
      rendererLogger.error("[footer]start stream fail", error);
      liveSession.clearWait();
      liveSession.clearCountdown();
      giveUp();
    });
  countDownDelay();
}

/** The last try goes to the device's own address. */
function pushAgain(start: PushStart): void {
  const { streaming } = rootStore();
  const most = localStore.get(StoreKey.START_STREAM_ERROR_NUM_LIMIT) ?? MOST_RETRIES;
  const retry = ++liveSession.pushRetries;
  if (retry > most) {
    startedSdk().sendStreamActionLog("ovlive_start_rtmp_stream_failed");
    giveUp();
    return;
  }
  const isLast = retry === most;
  if (isLast) startedSdk().sendStreamActionLog("ovlive_start_rtmp_stream");
  const address = isLast ? streaming.hotStreamMainSupportInfo?.cur_input_stream_url : undefined;
  startPushStream({ ...start, streamUrl: address ?? "", resetStartStreamFlag: true });
}

function giveUp(): void {
  const { streaming } = rootStore();
  toast.error(FAILED, PUSH_NOTICE);
  streaming.stopReportTaskTiming();
  startedSdk().sendStreamActionLog("live_stream_failed", PERFORMANCE_PAGE);
  reportStreamSuccessRate(false);
  liveSession.end();
}

/** A delayed stream reaches the viewers only when this has run down. */
function countDownDelay(): void {
  const { streaming } = rootStore();
  streaming.streamDelayCountdownSecond = delayOf(streaming);
  if (streaming.streamDelayCountdownSecond <= 0) return;
  liveSession.countDown(() => streaming.streamDelayCountdownSecond-- > 0);
}

/** Seconds; nothing leaves the program before they are over. */
const delayOf = (streaming: StreamingStore) =>
  isDelayStreamEnabled(streaming) ? streaming.globalSetting.streamDelaySecond : 0;
