import { DetectMode, DiagnosisTipType } from "#common/diagnosis.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { readResult } from "#streaming/diagnostics/beforeLiveDetect.ts";
import { tellNetworkLost } from "#streaming/live/session/networkNotice.ts";
import {
  reportNetworkUnavailable,
  reportStreamSuccessRate,
} from "#streaming/live/session/streamReports.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const MOST_RETRIES = 3;

/** A push that the network has failed begins again while the ingest can be reached. Returns what ends it. */
export function retryAfterNetworkLoss(streamSdk: StreamSdk): () => void {
  return beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
    const result = readResult(found);
    if (!result || !isSameString(result.detectMode, DetectMode.STREAMING)) return;
    const { streaming } = rootStore();
    const hasFailed = StreamingStateUiMap[streamSdk.streamingStatus] === StreamingUiState.ERROR;
    // meanwhile it has come back, or the host has ended it
    if (!hasFailed && !liveSession.isInterrupted) return;
    const isUnavailable = result.tips.some(
      ({ tipType, isException }) =>
        isSameString(tipType, DiagnosisTipType.NETWORK_UNAVAILABLE) &&
        isSameString(isException, true),
    );
    rendererLogger.info(
      "[room-status]isNetworkUnavailable",
      isUnavailable,
      streaming.startStreamErrorRetryNum,
    );
    if (!isUnavailable) streaming.startStreamErrorRetryNum++;
    const shouldRetryStartStream =
      !isUnavailable && streaming.startStreamErrorRetryNum <= MOST_RETRIES;
    if (shouldRetryStartStream) startAgain(streamSdk);
    else tellNetworkLost();
    reportNetworkUnavailable(streamSdk, { shouldRetryStartStream });
  });
}

function startAgain(streamSdk: StreamSdk): void {
  const { streaming, user } = rootStore();
  const end = streamSdk.onStreamingStatusChange((status) => {
    rendererLogger.info("[room-status]onStreamingStatusChange", status);
    const face = StreamingStateUiMap[status];
    if (face === StreamingUiState.LOADING) return; // nothing is decided yet
    end();
    const isStreamSuccess = face === StreamingUiState.STARTED;
    if (isStreamSuccess) reportNetworkUnavailable(streamSdk, { retryStreamSuccess: true });
    reportStreamSuccessRate(isStreamSuccess);
  });
  if (streamSdk.checkIsStreaming()) return; // it tries by itself until the host ends it
  const extInfo = localStore.get(StoreKey.CURRENT_LIVE_EXT_INFO);
  void streaming.startStream({ anchorLevel: user.anchorLevel, extInfo });
}
