import { DialogResult } from "#common/dialogResult.ts";
import { LiveRoomStatus, LiveStatus, LiveBizType } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { FailureText, messageOf } from "#gateway/client/vgate/record.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { retry } from "#renderer/base/retry.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { tryStopPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import { acceptInputs, countShownSources } from "#streaming/live/session/checkInputs.ts";
import {
  checkLiveInfo,
  fetchLiveCheck,
  mayManageLive,
  NO_LIVE,
  showViolationCheckModal,
} from "#streaming/live/session/checkLive.ts";
import { isDigitalMix, openLiveControl } from "#streaming/live/session/enterLive.ts";
import { startPushStream } from "#streaming/live/session/pushStart.ts";
import { isFetchingScenes } from "#streaming/live/session/sceneDownload.tsx";
import { reportRapidLive } from "#streaming/live/session/streamReports.ts";
import waitingFans from "#streaming/live/waiting.svg";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

/** The road from the host's press of the button to the push. */

const ALREADY_LIVE = "该预告已转成直播";
const OTHER_LIVE = "该用户已经有直播内容";
/** He has closed the gateway's verification. */
const HOST_REFUSED = messageOf(FailureText.USER_INPUT_CANCEL);

/** "立即开播": the live begins at the service, then the push. */
export async function startLive(): Promise<void> {
  if (isFetchingScenes() || !liveSession.begin()) return;
  await run(beginLive);
}

/**
 * "继续直播": the live runs at the service, the push has ended. `isSure` when he has just said that he wants
 * to be on the air again.
 */
export async function continueLive(isSure = false): Promise<void> {
  if (isFetchingScenes() || !liveSession.begin()) return;
  await run(() => resumeLive(isSure));
}

/** The service wants the push to start anew; no question that the host has open holds that up. */
export async function restartPush(): Promise<void> {
  liveSession.begin();
  await run(() => preparePush({ isStreamUnitChange: true }));
}

/** Gives false when the start has ended; an unforeseen failure ends it too. */
async function run(start: () => Promise<boolean>): Promise<void> {
  try {
    if (await start()) return;
  } catch (error) {
    rendererLogger.error("[footer]start fail", error);
    toast.error(NO_LIVE);
  }
  liveSession.end();
}

async function beginLive(): Promise<boolean> {
  const { streaming } = rootStore();
  if (!streaming.currentLiveDetail) {
    toast.error(NO_LIVE);
    return false;
  }
  const { liveValid, liveInfo } = await checkLiveInfo();
  if (!liveValid) return false;
  // this device joins a live that another one has begun
  if (liveInfo?.moreHotStreamUrl && liveInfo.liveStatus === LiveStatus.LIVE) return resumeLive();
  if (!hasElements() || !(await acceptInputs())) return false;
  startedSdk().sendStreamActionLog("ovlive_start_live");
  return (await askServiceToStart()) && preparePush({});
}

/** Asked before the live begins, too: viewers would come into an empty room. */
function hasElements(): boolean {
  const scene = startedSdk().getCurrentScene();
  if (scene?.getSourceList()?.length) return true;
  void confirm({ content: "当前场景为空", subContent: "请至少添加一个元素", okText: "好的" });
  return false;
}

const log = (name: string) => startedSdk().sendStreamActionLog(name);

async function askServiceToStart(): Promise<boolean> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!live) return false;
  const begun = () => {
    liveSession.roomOpened();
    streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.LIVING });
    return true;
  };
  try {
    const retries = localStore.isOn(StoreKey.ENABLE_RETRY_REQUEST) ? 3 : 1;
    const { result } = await retry(() => liveRoomApi.startLive({ liveId: live.id }), retries, {
      isAnswer: (error) => error === HOST_REFUSED,
    });
    if (result) {
      log("ovlive_start_live_success");
      return begun();
    }
    toast.error("直播间开启失败，请稍后重试");
    return false;
  } catch (error) {
    const text = String(error);
    log("ovlive_start_live_failed");
    toast.error(text);
    if (text === ALREADY_LIVE) return begun();
    if (text === OTHER_LIVE) void offerOtherLive();
    return false;
  }
}

async function offerOtherLive(): Promise<void> {
  const answer = await confirm({
    title: "温馨提示",
    content: "系统检测到您已经开始了一场直播，同一个账号同时只能开一场直播哦！",
    okText: "切换直播场次",
  });
  if (answer === DialogResult.confirm) pageState.setSelectorVisible(true);
}

async function resumeLive(isSure = false): Promise<boolean> {
  liveSession.continueTime = Date.now();
  const { liveValid } = await checkLiveInfo();
  if (!liveValid) {
    showViolationCheckModal();
    return false;
  }
  // who has just said that he wants to go on is not asked about his devices: his viewers wait
  if (!isSure && !(await acceptInputs())) return false;
  const shown = countShownSources();
  if (shown === 0) {
    rendererLogger.info("[footer]开播场景元素检查 validSource:", shown);
    void confirm({ content: "请至少添加一个元素后再开播", okText: "好的" });
    return false;
  }
  return (isSure || (await isReady())) && preparePush({ isResume: true });
}

async function isReady(): Promise<boolean> {
  const answer = await confirmInLive({
    contentIcon: waitingFans,
    content: "马上要开始直播了",
    subContent: "准备好了吗？",
    okText: "立即开播",
  });
  return answer === DialogResult.confirm;
}

/** The last checks, then "3, 2, 1" and the push. */
async function preparePush({
  isResume = false,
  isStreamUnitChange = false,
}: {
  isResume?: boolean;
  isStreamUnitChange?: boolean;
}): Promise<boolean> {
  const { streaming } = rootStore();
  const streamSdk = startedSdk();
  if (!(await mayManageLive()) || streamSdk.checkIsStreaming()) return false;
  if (!hasElements()) return false;
  const live = streaming.currentLiveDetail;
  if (!live) {
    toast.error(NO_LIVE);
    return false;
  }
  streamSdk.bridge.StartExceptionDetect(true);
  let liveInfo: LiveCheckInfo;
  let extInfo: string | undefined;
  try {
    liveInfo = await fetchLiveCheck(live.id);
    extInfo = await bindStream(liveInfo, isStreamUnitChange);
  } catch (error) {
    rendererLogger.info("[footer]checkliveinfo", error);
    if (error !== false) toast.error(NO_LIVE); // false: the host has been asked or told already
    return false;
  }
  if (isStreamUnitChange) {
    startPushStream({ extInfo, liveInfo });
    reportRapidLive(streamSdk);
    return true;
  }
  if (!(await acceptOtherDevices(live.id, liveInfo))) return false;
  if (isResume && liveInfo.liveBizType === LiveBizType.CHATROOM) {
    rendererLogger.info("[footer]chatroom");
    void confirm({
      closable: false,
      content: "暂不支持在pc端恢复聊天室直播，请重新发起直播",
      okText: "我知道了",
    });
    return false;
  }
  if (!(await mayPushToRoom(live.id))) return false;
  reportRapidLive(streamSdk);
  liveSession.roomOpened();
  await countdown();
  if (streaming.currentLiveDetail?.id !== live.id) return false; // the service has ended it meanwhile
  liveSession.pushRetries = 0;
  streaming.startStreamErrorRetryNum = 0;
  startPushStream({ extInfo, liveInfo });
  return true;
}

/** What the engine tells the service of this push; nothing for an ordinary one. */
async function bindStream(info: LiveCheckInfo, goesOn: boolean): Promise<string | undefined> {
  const { streaming } = rootStore();
  startedSdk().isStartHotStream = Boolean(info.moreHotStreamUrl);
  const place = await streaming.getHotStreamInfo(info.moreHotStreamUrl, goesOn);
  const binding = JSON.parse(place ?? "{}") as Record<string, unknown>;
  for (const name of ["trans1080P", "transcodeImportant", "notCheck1080"] as const)
    if (info[name]) binding[name] = true;
  if (!info.notDuva && streaming.terminalAIConfig)
    startedSdk().SetTerminalAIConfig(streaming.terminalAIConfig);
  if (info.notPureLive) tryStopPureStream();
  const text = Object.keys(binding).length > 0 ? JSON.stringify(binding) : undefined;
  rendererLogger.info("[footer]extInfo", text);
  return text;
}

/** Another device may push this live already. */
async function acceptOtherDevices(liveId: string, info: LiveCheckInfo): Promise<boolean> {
  const { streaming } = rootStore();
  liveSession.isMixedLive = isSameString(info.isMixedLive, true);
  if (isDigitalMix(info)) {
    const answer = await confirmInLive({
      title: "数字人/真人混播切换",
      content: "该直播间为数字人/真人混播场次，当前为数字人开播中，确认切换为真人开播吗？",
      height: -1,
      showCancel: true,
      cancelText: "取消",
    });
    return answer === DialogResult.confirm;
  }
  if (streaming.hotStreamInfo || info.liveStatus !== LiveStatus.LIVE) return true;
  const answer = await confirmInLive({
    content: "有其他设备正在推流，当前客户端无法开播。是否进入场控？",
    okText: "进入直播详情",
    showCancel: true,
    cancelText: "留在这里",
  });
  if (answer === DialogResult.confirm) openLiveControl(liveId);
  return false;
}

async function mayPushToRoom(liveId: string): Promise<boolean> {
  try {
    const { success, errorCode, errorInfo } = await liveRoomApi.pushMultiRoomStream({ liveId });
    if (success || errorCode !== "-999") return true;
    void confirm({ content: errorInfo, okText: "确定" });
  } catch (error) {
    rendererLogger.info("[footer]checkMultiroomStatus error:", error);
    toast.error("开始推流失败，请稍后重试");
  }
  return false;
}

function countdown(): Promise<void> {
  return new Promise((resolve) => {
    const end = StreamingEventBus.on("EVENT_COUNTDOWNTIME_OUT", () => {
      end();
      resolve();
    });
    rootStore().dialog.countdownStart();
  });
}
