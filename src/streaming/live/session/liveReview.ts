import { debounce } from "lodash-es";

import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { LiveReview } from "#renderer/diagnosis/exceptionDetectStore.ts";
import { assembleReview } from "#streaming/live/session/reviewRules.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** What the host sees of his live when it is over. Several ends in a row make one review. */
export const buildLiveReview = debounce(() => {
  const { streaming, exceptionDetect } = rootStore();
  try {
    streaming.streamSdk?.bridge.StartExceptionDetect(false);
    const review = reviewLive();
    exceptionDetect.setReviewData(review);
    monitorHolder.monitor?.sendEvent("LIVE_REVIEW_result", {
      et: TrackEventType.OTHER,
      data: JSON.stringify(review),
    });
  } catch (error) {
    rendererLogger.info("[getLiveReviewData] error: ", error);
    exceptionDetect.setReviewData(undefined);
  }
}, 500);

function reviewLive(): LiveReview {
  const { streaming, exceptionDetect } = rootStore();
  const { afterLiveReviewConfig: review, duringLiveDetectConfig: during } = exceptionDetect;
  if (!review) throw new Error("未开启播后复盘能力");
  if (!streaming.streamSdk) throw new Error("未初始化 streamSdk");
  const { ret, detectRes } = streaming.streamSdk.bridge.GetExceptionDetectResult() ?? {};
  if (!ret || !detectRes) throw new Error("GetExceptionDetectResult error");
  const { exceptionList = {} } = (safeJsonParse(detectRes) ?? {}) as { exceptionList?: object };
  return assembleReview(
    Object.keys(exceptionList),
    during?.tipConfigMap ?? {},
    review.reviewConfigMap,
  );
}
