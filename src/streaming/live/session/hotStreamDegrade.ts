import { DialogResult } from "#common/dialogResult.ts";
import { HOT_STREAM_DEGRADE_MODE as HotStreamDegradeType } from "#common/live.ts";
import { StreamingStateUiMap, StreamingUiState } from "#common/streamState.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { TraceRecord } from "#gateway/client/vgateClient.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { confirm, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import {
  checkedOnce,
  type Checks,
  type DegradeAnswer,
  type DegradeError,
  NO_CHECKS,
} from "#streaming/live/session/degradeRules.ts";
import { continuePlainly } from "#streaming/live/session/startLive.ts";
import { reportStreamSuccessRate } from "#streaming/live/session/streamReports.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/**
 * A guaranteed live arrives by several devices at once. When they cannot be kept together the service has
 * this device push one plain stream instead.
 */

const TAG = "[checkHotStreamExceptionAndDegrade]";
const FIRST_INTERVAL = 10_000;
const TITLE = "重保链路异常";

/** One loop at a time: what an earlier one still waits for comes too late. */
let current: object | undefined;
let checkHotStreamExceptionTimer: ReturnType<typeof setTimeout> | undefined;
/** Each time that the service has lost the stream since the last trouble was told. */
let liveStreamCallbackStoppedList: readonly unknown[] = [];
/** When the host was told that a plain stream takes over. */
let restartTold: number | undefined;

/** With each push of such a live. */
export function checkHotStreamExceptionAndDegrade(): void {
  const { streaming } = rootStore();
  const liveId = streaming.currentLiveDetail?.id;
  if (!featureSwitchStore.isOn("enableHotStreamExceptionAndDegrade") || !liveId) return;
  const loop = {};
  current = loop;
  liveStreamCallbackStoppedList = [];
  let checks: Checks = { ...NO_CHECKS, times: [Date.now()] };
  let interval = FIRST_INTERVAL;

  const isOver = () => loop !== current || !onAir.isWanted;
  const schedule = () => {
    endHotStreamChecks();
    checkHotStreamExceptionTimer = setTimeout(() => void check(), interval);
  };
  const check = async () => {
    if (isOver()) return;
    try {
      const trace: TraceRecord = {};
      const status = await liveRoomApi.queryHotStreamStatus({ liveId }, trace);
      if (isOver()) return;
      const answer = status as DegradeAnswer;
      const info = safeJsonParse(textOf(answer.moreHotStreamInfo)) as HotStreams | undefined;
      if (!isSameString(answer.enableLoop, true) || !info) {
        const why = info ? "stopLoop" : "hotStreamingInfo empty";
        rendererLogger.info(TAG + why);
        return;
      }
      interval = Number(answer.loopMilliseconds) || interval;
      const outcome = checkedOnce(checks, answer, {
        now: Date.now(),
        traceId: trace.traceId,
        stopped: liveStreamCallbackStoppedList,
      });
      checks = outcome.checks;
      liveStreamCallbackStoppedList = outcome.stopped;
      const { error } = outcome;
      const type = textOf(answer.degradeType);
      if (error) rendererLogger.info(TAG, error, type);
      if (!error || type === HotStreamDegradeType.notReportAndDegrade) {
        schedule();
        return;
      }
      const feature = featureOf(info, error, checks.errors);
      const degradeId = reportStart(liveId, error, type, feature);
      liveStreamCallbackStoppedList = [];
      if (type === HotStreamDegradeType.reportAndDegrade) degrade(liveId, degradeId, feature);
      else schedule();
    } catch (error) {
      rendererLogger.info(`${TAG}getHotStreamStatusInfo fail`, error);
      checks = { ...checks, errors: [] };
      if (!isOver()) schedule();
    }
  };
  schedule();
}

interface HotStreams {
  unitHotStreamInfoList?: readonly {
    unit?: unknown;
    subUnitHotStreamInfoList?: readonly { subStreamStatus?: unknown }[];
  }[];
}

function featureOf(info: HotStreams, errorType: DegradeError, errors: readonly object[]): object {
  const { streaming, user } = rootStore();
  const unit = info.unitHotStreamInfoList?.find(({ subUnitHotStreamInfoList = [] }) =>
    subUnitHotStreamInfoList.some(({ subStreamStatus }) => !isSameString(subStreamStatus, false)),
  )?.unit;
  return {
    deviceId: startedEngine().getYqdid().yqdid,
    appVersion: appInfo.version,
    platform: "ZDV",
    userId: user.userId,
    liveId: streaming.currentLiveDetail?.id,
    isCurrentStreamActive: streaming.hotStreamIsMain,
    type: streaming.hotStreamIsMain ? "main" : "sub",
    unit,
    errorType,
    ...(errorType === "streamStatusDegrade"
      ? { streamStatusDegradeErrorList: errors }
      : { interruptionDegradeErrorList: liveStreamCallbackStoppedList }),
  };
}

/** Gives the degrade's id once the service has answered. */
function reportStart(
  liveId: string,
  errorType: DegradeError,
  degradeType: string,
  feature: object,
): () => string {
  let id = "defaultDegradeId";
  trace("HotStreamDegradeStart", feature);
  liveRoomApi
    .reportHotStreamDegradeStart({
      liveId,
      errorType,
      degradeType,
      feature: JSON.stringify(feature),
    })
    .then(({ result }) => {
      if (result) id = result;
    })
    .catch((error: unknown) =>
      rendererLogger.info(`${TAG}reportHotStreamDegradeStart fail`, error),
    );
  return () => id;
}

const trace = (name: string, details: object) => sendTrace(startedEngine(), name, details);

/** A plain stream takes the place of the torn ones, unless the host leaves meanwhile. */
function degrade(liveId: string, degradeId: () => string, feature: object): void {
  const streamSdk = startedEngine();
  const loop = {};
  current = loop;
  const told = Date.now();
  restartTold = told;
  const end = streamSdk.onStreamingStatusChange((state) => {
    const seen = StreamingStateUiMap[state];
    if (loop !== current) {
      end();
      return;
    }
    if (seen !== StreamingUiState.STARTED && seen !== StreamingUiState.ERROR) return;
    end();
    rendererLogger.info(`${TAG}streamingStatus`, state);
    const pushSuccess = seen === StreamingUiState.STARTED;
    if (!pushSuccess) {
      rootStore().dialog.hideConfirm(DialogResult.close, told); // it says that all is well
      void offerPush(streamSdk, loop);
    }
    const result = { ...feature, pushSuccess, degradeId: degradeId() };
    trace("HotStreamDegradeResult", result);
    reportStreamSuccessRate(pushSuccess);
    liveRoomApi
      .reportHotStreamDegradeResult({
        liveId,
        degradeId: degradeId(),
        pushSuccess,
        feature: JSON.stringify(feature),
      })
      .catch((error: unknown) =>
        rendererLogger.info(`${TAG}reportHotStreamDegradeResult fail`, error),
      );
  });
  onAir.happened({ what: "torn" });
  const content =
    "当前重保链路异常，已自动断开主/备路并重新推一路无热备能力的流，您无需再手动重新推流";
  void confirm({ order: 999, title: TITLE, content, okText: "我知道了", timestamp: told });
}

/** The host is off the air, and one click away from it as soon as his line is back. */
async function offerPush(streamSdk: StreamSdk, loop: object): Promise<void> {
  const answer = await confirm({
    order: 999,
    title: TITLE,
    titleIcon: DialogTitleIcon.INFO,
    content: "重保降级后推流失败，请尽快联系平台",
    okText: "重新推流",
    showCancel: true,
    cancelText: "我知道了",
  });
  if (answer !== DialogResult.confirm || loop !== current || onAir.isWanted) return;
  const end = streamSdk.onStreamingStatusChange((state) => {
    const seen = StreamingStateUiMap[state];
    const isOver = loop !== current; // he has left since, and would be offered what does nothing
    if (isOver || seen === StreamingUiState.STARTED || seen === StreamingUiState.ERROR) end();
    if (!isOver && seen === StreamingUiState.ERROR) void offerPush(streamSdk, loop);
  });
  if (!(await continuePlainly())) end();
}

export function noteStreamStopped(): void {
  liveStreamCallbackStoppedList = [...liveStreamCallbackStoppedList, { timestamp: Date.now() }];
}

/** No push, no checks; the next one begins its own. */
export const endHotStreamChecks = (): void => clearTimeout(checkHotStreamExceptionTimer);

/** The host has ended or paused the live: nothing may begin by itself any more. */
export function endHotStreamDegrade(): void {
  current = undefined;
  if (restartTold !== undefined) rootStore().dialog.hideConfirm(DialogResult.close, restartTold);
  restartTold = undefined;
}
