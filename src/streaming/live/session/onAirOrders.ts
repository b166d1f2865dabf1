import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { openFooterSurveys } from "#streaming/live/footerSurveys.ts";
import { onStreamStarted } from "#streaming/live/session/afterStart.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { finishEnd } from "#streaming/live/session/endLive.ts";
import {
  endHotStreamChecks,
  endHotStreamDegrade,
} from "#streaming/live/session/hotStreamDegrade.ts";
import { buildLiveReview } from "#streaming/live/session/liveReview.ts";
import { tellNetworkLost } from "#streaming/live/session/networkNotice.ts";
import { reportRetry } from "#streaming/live/session/networkRetry.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { reportStartTime, startReports } from "#streaming/live/session/startReports.ts";
import { stopStream } from "#streaming/live/session/stopStream.ts";
import { moveStream } from "#streaming/live/session/streamPlace.ts";
import {
  PERFORMANCE_PAGE,
  reportStreamSuccessRate,
} from "#streaming/live/session/streamReports.ts";
import { lastStart, plainStart } from "#streaming/live/session/streamStarts.ts";
import { running } from "#streaming/sdk/programme.ts";
import { onAir, type OnAirHands } from "#streaming/state/onAir.ts";
import type { Order } from "#streaming/state/onAirStep.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import type { StreamStart } from "#streaming/state/startStream.ts";

/** Carries out what follows for the host's stream: nothing else in the workbench starts, moves or stops it. */
export const onAirHands: OnAirHands = {
  isRoomOpen() {
    const live = rootStore().streaming.currentLiveDetail;
    return live !== undefined && live.roomStatus !== LiveRoomStatus.END;
  },
  follow({ tell, orders }) {
    // what failed on the way is over, too
    if (tell.length === 0 && orders.some((order) => order.do === "afterStop"))
      toast.close(PUSH_NOTICE.about);
    for (const { kind, text, ...time } of tell) toast[kind](text, { ...PUSH_NOTICE, ...time });
    for (const order of orders) carryOut(order);
  },
  late() {
    const support = rootStore().streaming.hotStreamMainSupportInfo;
    const most = localStore.get(StoreKey.START_STREAM_ERROR_NUM_LIMIT) ?? 3;
    rendererLogger.info("[footer]exceed streaming status waiting timer", most);
    return localStore.isOn(StoreKey.ENABLE_DEGRADE_RTMP) && support
      ? { what: "late", again: { most, address: support.cur_input_stream_url } }
      : { what: "late" };
  },
};

function carryOut(order: Order): void {
  switch (order.do) {
    case "start":
      startPushStream(order.start);
      break;
    case "resume":
      void startStream({
        ...lastStart(order.word),
        isMainReconnect: order.after === "page",
        isSdkReconnect: order.after === "engine",
      });
      break;
    case "startPlain":
      rootStore().streaming.setHotStreamPlace(undefined);
      void startStream({ ...plainStart(order.word), isNew: true, staysThere: true });
      break;
    case "move":
      void moveStream(order.word, order.anyway);
      break;
    case "stop":
      if (order.isLast) {
        endHotStreamDegrade();
        if (onAir.isPushing) openFooterSurveys();
      }
      endHotStreamChecks();
      stopStream(order.reason);
      break;
    case "endLive":
      void finishEnd();
      break;
    case "leaveClosedRoom":
      endByService(running().word.live);
      break;
    case "afterStart":
      if (running().delayedUntil === 0) reportStartTime();
      onStreamStarted();
      break;
    case "afterStop":
      tellMain(IpcChannel.UPLOAD_SDK_LOG);
      buildLiveReview();
      break;
    case "reportFailure":
      if (order.ofOwnAddress)
        startedEngine().sendStreamActionLog("ovlive_start_rtmp_stream_failed");
      startedEngine().sendStreamActionLog("live_stream_failed", PERFORMANCE_PAGE);
      reportStreamSuccessRate(false);
      break;
    case "tellNetworkLost":
      tellNetworkLost();
      break;
    case "reportRetry":
      reportRetry(order.goesOn);
  }
}

function startPushStream(start: StreamStart): void {
  if (start.resetStartStreamFlag && start.streamUrl)
    startedEngine().sendStreamActionLog("ovlive_start_rtmp_stream");
  startReports.pushStartTime = Date.now();
  startStream(start).catch((error: unknown) => {
    rendererLogger.error("[footer]start stream fail", error);
    onAir.happened({ what: "late" });
  });
}

function startStream(start: StreamStart): Promise<void> {
  startReports.hasReportLiveStreamSuccess = false;
  return rootStore().streaming.startStream(start);
}
