import { debounce } from "lodash-es";

import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";

/** What the host sees of his live when it is over. Several ends in a row make one review. */
export const buildLiveReview = debounce(() => {
  const { streaming, exceptionDetect } = rootStore();
  try {
    streaming.streamSdk?.bridge.StartExceptionDetect(false);
    exceptionDetect.setReviewData(reviewOf(streaming.streamSdk?.bridge.GetExceptionDetectResult()));
  } catch (error) {
    rendererLogger.info("[getLiveReviewData] error: ", error);
    exceptionDetect.setReviewData(undefined);
  }
}, 500);

/** Only what the engine has found; how it is grouped for the host comes with the detection's tips. */
function reviewOf(result: unknown): unknown {
  const { ret, detectRes } = (result ?? {}) as { ret?: unknown; detectRes?: string };
  if (!ret || !detectRes) throw new Error("GetExceptionDetectResult error");
  const { exceptionList = {} } = (safeJsonParse(detectRes) ?? {}) as { exceptionList?: object };
  return { exceptionData: Object.values(exceptionList) };
}
