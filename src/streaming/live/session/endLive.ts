import { DialogResult } from "#common/dialogResult.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StopStreamReason } from "#common/stream.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm, type ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { endWithLive } from "#streaming/diagnostics/violations.ts";
import { reportHotStreamCostReduction } from "#streaming/live/hotStreamCost.ts";
import { checkLiveInfo, mayManageLive, NO_LIVE } from "#streaming/live/session/checkLive.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import waitingFans from "#streaming/live/waiting.svg";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

/** Pausing and ending, each after a question to the host. */

const NORMAL = StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL;
const NOT_ENDED = "直播间关闭失败，请稍后重试";
const FAREWELL: ConfirmOptions = {
  contentIcon: waitingFans,
  content: "你的粉丝正在赶来的路上",
  subContent: "是否要结束直播？",
  okText: "结束直播",
  showCancel: true,
  danger: true,
  order: 999,
};

/** "暂停/结束直播". */
export async function confirmPauseOrStopLive(extra: ConfirmOptions = {}): Promise<void> {
  if (!liveSession.begin()) return;
  rendererLogger.info("[footer]confirmPauseOrStopLive start");
  const check = await mayStop(extra);
  if (check !== "ask") {
    if (check === "refused") liveSession.end();
    return;
  }
  const answer = await confirmInLive({ ...FAREWELL, cancelText: "暂停直播", ...extra });
  rendererLogger.info("[footer]confirmPauseOrStopLive res", answer);
  if (answer === DialogResult.confirm) await requestEndLive();
  else if (answer === "cancel") tryStopStream(NORMAL);
  else liveSession.end();
}

/** "结束直播", when the push has ended already. */
export async function confirmStopLive(): Promise<void> {
  if (!liveSession.begin()) return;
  rendererLogger.info("[footer]confirmStopLive start");
  try {
    const { liveValid } = await checkLiveInfo(true);
    if (!liveValid) {
      liveSession.end();
      return;
    }
  } catch (error) {
    toast.error(String(error));
    liveSession.end();
    return;
  }
  const answer = await confirmInLive({ ...FAREWELL, cancelText: "取消" });
  rendererLogger.info("[footer]confirmStopLive res", answer);
  if (answer === DialogResult.confirm) await requestEndLive();
  else liveSession.end();
}

/** A host can always leave the air, also when the service does not answer. */
async function mayStop(extra: ConfirmOptions): Promise<"ask" | "refused" | "stopping"> {
  try {
    const { liveValid } = await checkLiveInfo(true);
    return liveValid ? "ask" : "refused";
  } catch (error) {
    rendererLogger.info("[footer]checkLiveStatusValid err", error);
  }
  const answer = await confirm({
    contentIcon: waitingFans,
    content: "接口请求异常",
    subContent: "是否要立即结束直播？",
    okText: "暂停直播",
    showCancel: true,
    cancelText: "取消",
    order: 999,
    ...extra,
  });
  if (answer !== DialogResult.confirm) return "refused";
  tryStopStream(NORMAL);
  return "stopping";
}

export async function requestEndLive(): Promise<void> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!live) {
    toast.error(NO_LIVE);
    liveSession.end();
    return;
  }
  if (!(await mayManageLive())) {
    liveSession.end();
    return;
  }
  rendererLogger.info("[footer]requestEndLive start");
  let hasEnded: boolean;
  liveSession.isEnding = true;
  try {
    const { result } = await liveRoomApi.endLive({ liveId: live.id });
    rendererLogger.info("[footer]requestEndLive succ", result);
    hasEnded = Boolean(result);
  } catch (error) {
    const text = error instanceof Error ? error.message : String(error);
    rendererLogger.info("[footer]requestEndLive fail", text);
    toast.error(text || NOT_ENDED);
    const details = { user_id: rootStore().user.userId, live_id: live.id, endLiveError: text };
    sendTrace(startedSdk(), "operation", details);
    liveSession.end();
    return;
  } finally {
    liveSession.isEnding = false;
  }
  if (hasEnded) {
    streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.END });
    if (streaming.hotStreamInfo) reportHotStreamCostReduction(live);
  } else toast.error(NOT_ENDED); // he leaves the air all the same, and finds the live in his list
  tryStopStream(NORMAL);
  streaming.onCurrentLiveEnded();
  endWithLive();
}
