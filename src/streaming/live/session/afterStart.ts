import { DialogResult } from "#common/dialogResult.ts";
import { StreamStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { separateSourceAudioToOss } from "#streaming/direction/localFiles/webCopies.ts";
import { tryStartPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import { offerToGoOn } from "#streaming/linkmic/reconnect.ts";
import { logPushStart } from "#streaming/live/operationTimes.ts";
import { checkHotStreamExceptionAndDegrade } from "#streaming/live/session/hotStreamDegrade.ts";
import { sendStartLogs } from "#streaming/live/session/startLogs.ts";
import { startReports } from "#streaming/live/session/startReports.ts";
import { reportStreamAtService } from "#streaming/live/session/streamReports.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** What follows once viewers can see the host. */
export function onStreamStarted(): void {
  const { streaming } = rootStore();
  const { currentLiveDetail: live } = streaming;
  const streamSdk = startedEngine();
  localStore.delete(StoreKey.INTERRUPTED_LIVE);
  if (live) {
    streamSdk.sendStreamActionLog("ovlive_start_stream_success");
    streamSdk.sendPcBacisLog();
    logPushStart(startReports.continueTime);
    startReports.continueTime = -1;
    tryStartPureStream();
    if (streaming.hotStreamIsMain) void reportPushFeature(live.id);
    if (startReports.isMixedLive) void switchToNormalMixedLive(live.id);
    sendStartLogs(streamSdk);
  }
  if (streaming.hotStreamInfo) checkHotStreamExceptionAndDegrade();
  void separateSourceAudioToOss();
  streaming.reportNoFilterOnProduct(1);
  streamSdk.bridge.StartExceptionDetect(true);
  if (live)
    linkmicApi
      .reportSupportMultiLink({ liveId: live.id, value: true })
      .catch((error: unknown) => rendererLogger.info("[footer]reportSupportMultiLink fail", error));
  void offerToGoOn();
}

export async function reportPushFeature(liveId: string): Promise<void> {
  const { streaming } = rootStore();
  try {
    await liveRoomApi.updatePushFeature({
      liveId,
      pushFeature: startedEngine().getPushFeature() ?? "",
      streamDelaySec: streaming.globalSetting.streamDelaySecond,
    });
  } catch (error) {
    rendererLogger.info("[footer]updatePushFeature fail", error);
  }
}

/** The digital host leaves the picture to the person; without that viewers see both. */
async function switchToNormalMixedLive(liveId: string): Promise<void> {
  for (const holds = untilHeSaysElse(); holds();) {
    try {
      await liveRoomApi.switchToNormalMixedLive({ liveId });
      return;
    } catch (error) {
      rendererLogger.info("[footer]switchToNormalMixedLive fail", error);
      if (!holds()) return;
      const answer = await confirmInLive({
        closable: false,
        content: String(error),
        okText: "重试",
        showCancel: true,
        cancelText: "取消",
      });
      if (answer !== DialogResult.confirm) return;
    }
  }
}

const REPORT_AFTER = 10;

/** Whether the service has the stream too; a push message may have said so before. */
export function reportLiveStreamResult(): void {
  const { streaming } = rootStore();
  const config = localStore.get(StoreKey.ZBT_STREAM_SUCCESS_RATE_CONFIG) as
    | { streamStatusReportExceedTime?: number }
    | undefined;
  const liveId = streaming.currentLiveDetail?.id;
  setTimeout(
    () => {
      if (!liveId || startReports.hasReportLiveStreamSuccess) return;
      liveRoomApi.querySimpleLive({ liveIds: liveId }).then(
        ({ result = [] }) => {
          const entry = result.find((each) => each.liveId === liveId);
          rendererLogger.info("[footer]live_stream", entry?.streamStatus);
          reportStreamAtService(entry?.streamStatus === StreamStatus.LIVING);
        },
        (error: unknown) => rendererLogger.info("[footer]live_stream unknown", error),
      );
    },
    (config?.streamStatusReportExceedTime ?? REPORT_AFTER) * 1000,
  );
}
