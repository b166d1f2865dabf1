import { reaction } from "mobx";

import { DetectMode, DiagnosisTipType } from "#common/diagnosis.ts";
import { StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";
import { beforeLiveDetectBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { readResult } from "#streaming/diagnostics/beforeLiveDetect.ts";
import {
  reportNetworkUnavailable,
  reportStreamSuccessRate,
} from "#streaming/live/session/streamReports.ts";
import { running } from "#streaming/sdk/programme.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The line itself may come back before, and then nobody is asked. */
const LOOK_EVERY = 8000;

/**
 * While viewers see nothing new, another place for the stream is looked for: the one that it has may hold its
 * last connection for alive, and refuse it for minutes. Returns what ends it.
 */
export function watchInterruption(): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const ends = [
    reaction(
      () => running().isStill,
      (isStill) => {
        clearInterval(timer);
        if (isStill) timer = setInterval(() => onAir.happened({ what: "still" }), LOOK_EVERY);
      },
      { fireImmediately: true },
    ),
    beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
      const result = readResult(found);
      if (!result || !isSameString(result.detectMode, DetectMode.STREAMING)) return;
      const isUnavailable = result.tips.some(
        ({ tipType, isException }) =>
          isSameString(tipType, DiagnosisTipType.NETWORK_UNAVAILABLE) &&
          isSameString(isException, true),
      );
      const { startStreamErrorRetryNum } = onAir.state;
      rendererLogger.info(
        "[room-status]isNetworkUnavailable",
        isUnavailable,
        startStreamErrorRetryNum,
      );
      onAir.happened({ what: "examined", isOpen: !isUnavailable });
    }),
  ];
  return () => {
    clearInterval(timer);
    for (const end of ends) end();
  };
}

/** What the service learns of it; of another try also how that ends. */
export function reportRetry(shouldRetryStartStream: boolean): void {
  const streamSdk = startedEngine();
  reportNetworkUnavailable(streamSdk, { shouldRetryStartStream });
  if (!shouldRetryStartStream) return;
  const end = streamSdk.onStreamingStatusChange((status) => {
    rendererLogger.info("[room-status]onStreamingStatusChange", status);
    const face = StreamingStateUiMap[status];
    if (face === StreamingUiState.LOADING) return; // nothing is decided yet
    end();
    const isStreamSuccess = face === StreamingUiState.STARTED;
    if (isStreamSuccess) reportNetworkUnavailable(streamSdk, { retryStreamSuccess: true });
    reportStreamSuccessRate(isStreamSuccess);
  });
}
