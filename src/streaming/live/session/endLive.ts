import { when } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StopStreamReason } from "#common/stream.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { ConfirmOptions } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { endWithLive } from "#streaming/diagnostics/violations.ts";
import { reportHotStreamCostReduction } from "#streaming/live/hotStreamCost.ts";
import {
  checkLiveInfo,
  type LiveCheck,
  mayManageLive,
  NO_LIVE,
} from "#streaming/live/session/checkLive.ts";
import { endedAtService } from "#streaming/live/session/endedByService.ts";
import { Patience } from "#streaming/live/session/patience.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import waitingFans from "#streaming/live/waiting.svg";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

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

/** Milliseconds that a host on the air waits for a question, and for the end of his live. */
const ASKED_WITHIN = 2000;
const ENDS_WITHIN = 10_000;
/** Viewers see him no more, and a page that has just come back asks for much else. */
const AT_LEISURE = 60_000;

/** "暂停/结束直播". */
export async function confirmPauseOrStopLive(extra: ConfirmOptions = {}): Promise<void> {
  const press = onAir.press("leave");
  if (press === undefined) return;
  rendererLogger.info("[footer]confirmPauseOrStopLive start");
  const drop = () => onAir.happened({ what: "dropped", press });
  const check = await checkBeforeQuestion();
  if (check === "failed") {
    if (!(await pauseWithoutService(extra))) drop();
    return;
  }
  if (check === "over") {
    if (onAir.state.press === press && onAir.isWanted) tryStopStream(NORMAL);
    else drop();
    return;
  }
  const answer = await confirmInLive({ ...FAREWELL, cancelText: "暂停直播", ...extra });
  rendererLogger.info("[footer]confirmPauseOrStopLive res", answer);
  if (answer === DialogResult.confirm) await requestEndLive(press);
  else if (answer === "cancel") tryStopStream(NORMAL);
  else drop();
}

/** "结束直播", when the push has ended already. */
export async function confirmStopLive(): Promise<void> {
  const press = onAir.press("leave");
  if (press === undefined) return;
  rendererLogger.info("[footer]confirmStopLive start");
  const drop = () => onAir.happened({ what: "dropped", press });
  try {
    const { liveValid } = await checkLiveInfo(true, { timeout: ENDS_WITHIN });
    if (!liveValid) {
      drop();
      return;
    }
  } catch (error) {
    toast.error(String(error), PUSH_NOTICE);
    drop();
    return;
  }
  const answer = await confirmInLive({ ...FAREWELL, cancelText: "取消" });
  rendererLogger.info("[footer]confirmStopLive res", answer);
  if (answer === DialogResult.confirm) await requestEndLive(press);
  else drop();
}

/** Whoever wants to leave the air does not wait for the service: what it says later closes the question. */
async function checkBeforeQuestion(): Promise<"over" | "failed" | "open"> {
  const late = new Promise<LiveCheck>((resolve) =>
    setTimeout(() => resolve({ liveValid: true }), ASKED_WITHIN),
  );
  try {
    const { liveValid } = await Promise.race([checkLiveInfo(true), late]);
    return liveValid ? "open" : "over";
  } catch (error) {
    rendererLogger.info("[footer]checkLiveStatusValid err", error);
    return "failed";
  }
}

/** A host can always leave the air, also when the service does not answer. */
async function pauseWithoutService(extra: ConfirmOptions = {}): Promise<boolean> {
  const answer = await confirmInLive({
    contentIcon: waitingFans,
    content: "接口请求异常",
    subContent: "是否要立即结束直播？",
    okText: "暂停直播",
    showCancel: true,
    cancelText: "取消",
    order: 999,
    ...extra,
  });
  if (answer !== DialogResult.confirm) return false;
  tryStopStream(NORMAL);
  return true;
}

/** The live ends at the service, then his push. `press`: what he has begun for it. */
export async function requestEndLive(
  press: number,
  patience = new Patience(ENDS_WITHIN),
): Promise<void> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  const { bridge } = startedEngine();
  const drop = () => {
    bridge.EndLive(false);
    onAir.happened({ what: "dropped", press });
  };
  if (!live) {
    toast.error(NO_LIVE, PUSH_NOTICE);
    drop();
    return;
  }
  bridge.EndLive(true); // whatever becomes of this page
  const isCurrent = () => streaming.currentLiveDetail?.id === live.id;
  // whom the service leaves without an answer can leave the air without it
  const giveUp = async () => {
    const isLeft = patience.left === 0 && onAir.isWanted && isCurrent();
    if (!isLeft || !(await pauseWithoutService())) drop();
  };
  if (!(await patience.for(mayManageLive))) {
    await giveUp();
    return;
  }
  if (!isCurrent()) {
    drop(); // the service was first
    return;
  }
  rendererLogger.info("[footer]requestEndLive start");
  let hasEnded: boolean;
  try {
    hasEnded = await patience.for((limits) =>
      endedAtService(live.id, liveRoomApi.endLive({ liveId: live.id }, limits)),
    );
    rendererLogger.info("[footer]requestEndLive succ", hasEnded);
  } catch (error) {
    const text = error instanceof Error ? error.message : String(error);
    rendererLogger.info("[footer]requestEndLive fail", text);
    toast.error(text || NOT_ENDED, PUSH_NOTICE);
    const details = { user_id: rootStore().user.userId, live_id: live.id, endLiveError: text };
    sendTrace(startedEngine(), "operation", details);
    await giveUp();
    return;
  }
  if (!isCurrent()) {
    drop(); // he has gone on to another one
    return;
  }
  if (hasEnded) {
    streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.END });
    if (streaming.hotStreamInfo) reportHotStreamCostReduction(live);
  } else toast.error(NOT_ENDED, PUSH_NOTICE); // he leaves the air all the same, and finds the live in his list
  tryStopStream(NORMAL);
  streaming.onCurrentLiveEnded();
  endWithLive();
}

/**
 * The host has said it to a page that was lost: viewers see him no more, and then the live ends. Where the service
 * refuses that he finds it paused.
 */
export async function finishEnd(): Promise<void> {
  tryStopStream(NORMAL);
  await when(() => !onAir.isBusy);
  const press = onAir.press("leave");
  if (press !== undefined) await requestEndLive(press, new Patience(AT_LEISURE));
}
