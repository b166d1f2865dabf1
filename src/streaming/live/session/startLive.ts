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
import { acceptInputs, countShownSources } from "#streaming/live/session/checkInputs.ts";
import {
  checkLiveInfo,
  fetchLiveCheck,
  mayManageLive,
  NO_LIVE,
  showViolationCheckModal,
} from "#streaming/live/session/checkLive.ts";
import { isDigitalMix, openLiveControl } from "#streaming/live/session/enterLive.ts";
import { LiveType } from "#streaming/live/session/liveType.ts";
import {
  awaitOpenRoom,
  forgetAskedRoom,
  keepAskedRoom,
  noticeOpenRoom,
} from "#streaming/live/session/openRoom.ts";
import { isSilence, Patience } from "#streaming/live/session/patience.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { isFetchingScenes } from "#streaming/live/session/sceneDownload.tsx";
import { startReports } from "#streaming/live/session/startReports.ts";
import { bindStream } from "#streaming/live/session/streamPlace.ts";
import { reportRapidLive } from "#streaming/live/session/streamReports.ts";
import { plainStart } from "#streaming/live/session/streamStarts.ts";
import waitingFans from "#streaming/live/waiting.svg";
import { running } from "#streaming/sdk/programme.ts";
import { FAILED_START } from "#streaming/sdk/pushStream.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { isEngineThere } from "#streaming/state/engineFailure.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** The road from the host's press of the button to the push. */

const ALREADY_LIVE = "该预告已转成直播";
const OTHER_LIVE = "该用户已经有直播内容";
/** He has closed the gateway's verification. */
const HOST_REFUSED = messageOf(FailureText.USER_INPUT_CANCEL);
/** Whoever asks again hears the same, only later. */
const SETTLED: readonly unknown[] = [ALREADY_LIVE, OTHER_LIVE, HOST_REFUSED];

/** For the answers of the service; the first picture has what is left, and some seconds more. */
const ANSWERS_WITHIN = 20_000;
const PICTURE = { after: 5000, least: 10_000 };

/** He has chosen another live, or has left the way in another manner: nothing more comes of it, nor of its answers. */
const LEFT = Symbol("left");

/** One way from the button to the push. */
class Start {
  readonly press: number;
  readonly patience = new Patience(ANSWERS_WITHIN);
  #holds: () => boolean;

  constructor(press: number) {
    this.press = press;
    this.#holds = this.#untilHeLeaves();
  }

  async ask<Answer>(request: (limits: { timeout: number }) => Promise<Answer>): Promise<Answer> {
    try {
      return await this.patience.for(request);
    } finally {
      this.goOn();
    }
  }

  get isLeft(): boolean {
    return !this.#holds();
  }

  /** After whatever has taken time. */
  goOn(): void {
    if (this.isLeft) throw LEFT;
  }

  /** Gives the number of the host's word: from now on he is on the air as soon as it can be. */
  async goOnAir(liveId: string): Promise<number | undefined> {
    this.goOn();
    const word = await startedEngine().bridge.GoOnAir(liveId);
    this.#holds = this.#untilHeLeaves();
    return word;
  }

  #untilHeLeaves(): () => boolean {
    return untilHeSaysElse(() => onAir.state.press === this.press);
  }
}

/** "立即开播": the live begins at the service, then the push. */
export async function startLive(): Promise<void> {
  await run(beginLive);
}

/**
 * "继续直播": the live runs at the service, the push has ended. `isSure` when he has just said that he wants
 * to be on the air again.
 */
export async function continueLive(isSure = false): Promise<void> {
  await run((start) => resumeLive(start, isSure));
}

/** One ordinary stream of a guaranteed live, whose lines could not be kept together. Gives whether it begins. */
export async function continuePlainly(): Promise<boolean> {
  return run(async (start) => {
    const live = rootStore().streaming.currentLiveDetail;
    const word = live && (await start.goOnAir(live.id));
    if (word === undefined) return false;
    const patience = ANSWERS_WITHIN + PICTURE.after;
    onAir.happened({ what: "ready", press: start.press, start: plainStart(word), patience });
    return true;
  });
}

/** A way that gives false has ended; an unforeseen failure ends it too. */
async function run(way: (start: Start) => Promise<boolean>): Promise<boolean> {
  if (isFetchingScenes()) return false;
  const press = onAir.press("start");
  if (press === undefined) return false;
  try {
    if (await way(new Start(press))) return true;
  } catch (error) {
    rendererLogger.error("[footer]start fail", error);
    if (error !== LEFT) toast.error(NO_LIVE, PUSH_NOTICE);
  }
  onAir.happened({ what: "dropped", press });
  return false;
}

async function beginLive(start: Start): Promise<boolean> {
  if (!rootStore().streaming.currentLiveDetail) {
    toast.error(NO_LIVE, PUSH_NOTICE);
    return false;
  }
  const { liveValid, liveInfo } = await start.ask((limits) => checkLiveInfo(false, limits));
  if (!liveValid) return false;
  // this device joins a live that another one has begun
  if (liveInfo?.moreHotStreamUrl && liveInfo.liveStatus === LiveStatus.LIVE)
    return resumeLive(start);
  if (!hasElements() || !(await hasEngine(start)) || !(await acceptInputs())) return false;
  start.goOn();
  startedEngine().sendStreamActionLog("ovlive_start_live");
  const word = await askServiceToStart(start);
  return word !== undefined && preparePush(start, { word });
}

/** Asked before the live begins, too: viewers would come into an empty room. */
function hasElements(): boolean {
  const scene = startedEngine().getCurrentScene();
  if (scene?.getSourceList()?.length || rootStore().streaming.hasVisibleOutput) return true;
  void confirm({ content: "当前场景为空", subContent: "请至少添加一个元素", okText: "好的" });
  return false;
}

/** Without one nobody would see anything in his room. */
async function hasEngine(start: Start): Promise<boolean> {
  const isThere = await start.ask(isEngineThere);
  if (!isThere) toast.error(FAILED_START, PUSH_NOTICE);
  return isThere;
}

const log = (name: string) => startedEngine().sendStreamActionLog(name);

/** Gives the number of the host's word: from now on viewers may come in. */
async function askServiceToStart(start: Start): Promise<number | undefined> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!live) return undefined;
  const { patience } = start;
  const opened = async () => {
    if (start.isLeft) {
      noticeOpenRoom(live);
      return undefined;
    }
    streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.LIVING });
    return start.goOnAir(live.id);
  };
  keepAskedRoom(live.id);
  try {
    const retries = localStore.isOn(StoreKey.ENABLE_RETRY_REQUEST) ? 3 : 1;
    const ask = (limits: { timeout: number }) => liveRoomApi.startLive({ liveId: live.id }, limits);
    const { result } = await retry(() => patience.for(ask), retries, {
      isAnswer: (error) => SETTLED.includes(error) || patience.left === 0 || start.isLeft,
    });
    if (result) {
      log("ovlive_start_live_success");
      return await opened();
    }
    forgetAskedRoom();
    if (!start.isLeft) toast.error("直播间开启失败，请稍后重试", PUSH_NOTICE);
    return undefined;
  } catch (error) {
    const text = String(error);
    log("ovlive_start_live_failed");
    if (!start.isLeft) toast.error(text, PUSH_NOTICE);
    if (text === ALREADY_LIVE) return opened();
    if (isSilence(text)) void awaitOpenRoom(live);
    else forgetAskedRoom();
    if (text === OTHER_LIVE && !start.isLeft) void offerOtherLive();
    return undefined;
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

async function resumeLive(start: Start, isSure = false): Promise<boolean> {
  startReports.continueTime = Date.now();
  const { liveValid } = await start.ask((limits) => checkLiveInfo(false, limits));
  if (!liveValid) {
    showViolationCheckModal();
    return false;
  }
  if (!(await hasEngine(start))) return false;
  // who has just said that he wants to go on is not asked about his devices: his viewers wait
  if (!isSure && !(await acceptInputs())) return false;
  const shown = countShownSources();
  // in director mode they have a picture of their own while he prepares the next one
  if (shown === 0 && !rootStore().streaming.hasVisibleOutput) {
    rendererLogger.info("[footer]开播场景元素检查 validSource:", shown);
    void confirm({ content: "请至少添加一个元素后再开播", okText: "好的" });
    return false;
  }
  return (isSure || (await isReady())) && preparePush(start, { isResume: true, isSure });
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

/** The last checks, then "3, 2, 1" and the push. `word`: he has said already that he comes. */
async function preparePush(
  start: Start,
  {
    word: given,
    isResume = false,
    isSure = false,
  }: { word?: number; isResume?: boolean; isSure?: boolean },
): Promise<boolean> {
  const { press, patience } = start;
  const streamSdk = startedEngine();
  const live = rootStore().streaming.currentLiveDetail;
  if (!live) {
    toast.error(NO_LIVE, PUSH_NOTICE);
    return false;
  }
  const [right, check, room] = await start.ask((limits) =>
    Promise.allSettled([
      mayManageLive(limits),
      fetchLiveCheck(live.id, limits),
      liveRoomApi.pushMultiRoomStream({ liveId: live.id }, limits),
    ]),
  );
  const mayManage = right.status === "fulfilled" && right.value;
  if (!mayManage || streamSdk.checkIsStreaming() || !hasElements()) return false;
  streamSdk.bridge.StartExceptionDetect(true);
  let liveInfo: LiveCheckInfo;
  let extInfo: string | undefined;
  try {
    if (check.status === "rejected") throw check.reason;
    liveInfo = check.value;
    extInfo = await bindStream(liveInfo);
  } catch (error) {
    rendererLogger.info("[footer]checkliveinfo", error);
    if (error !== false) toast.error(NO_LIVE, PUSH_NOTICE); // false: the host has been asked or told already
    return false;
  }
  // what the service still receives may be his own stream, whose line has died
  const isOwn = isSure || running().word.lostIn === live.id;
  if (!(await acceptOtherDevices(live.id, liveInfo, isOwn))) return false;
  if (isResume && liveInfo.liveBizType === LiveBizType.CHATROOM) {
    rendererLogger.info("[footer]chatroom");
    void confirm({
      closable: false,
      content: "暂不支持在pc端恢复聊天室直播，请重新发起直播",
      okText: "我知道了",
    });
    return false;
  }
  if (!mayPushToRoom(room)) return false;
  reportRapidLive(streamSdk);
  start.goOn();
  const word = given ?? (await start.goOnAir(live.id));
  if (word === undefined) return false;
  await countdown();
  const push = { ...placeOf(liveInfo), word, extInfo, anchorLevel: rootStore().user.anchorLevel };
  const { streamDelaySecond } = rootStore().streaming.globalSetting;
  const wait = Math.max(PICTURE.least, patience.left + PICTURE.after) + streamDelaySecond * 1000;
  onAir.happened({ what: "ready", press, start: push, patience: wait });
  return true;
}

/** Where the service takes the stream, and as what. */
function placeOf({ liveUseRtmpPush, liveLimitTypeList, pushAddress }: LiveCheckInfo) {
  const { hotStreamMainSupportInfo: support } = rootStore().streaming;
  const streamUrl = liveUseRtmpPush ? (support?.cur_input_stream_url ?? "") : "";
  const isDigital = liveLimitTypeList?.includes("digitalAnchorLive") ?? false;
  return {
    useSelfRtmp: liveUseRtmpPush === true,
    streamUrl,
    pushAddress,
    liveType: isDigital ? LiveType.DIGITAL_LIVE : undefined,
  };
}

/** Another device may push this live already. */
async function acceptOtherDevices(
  liveId: string,
  info: LiveCheckInfo,
  isOwn: boolean,
): Promise<boolean> {
  const { streaming } = rootStore();
  startReports.isMixedLive = isSameString(info.isMixedLive, true);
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
  if (isOwn || streaming.hotStreamInfo || info.liveStatus !== LiveStatus.LIVE) return true;
  const answer = await confirmInLive({
    content: "有其他设备正在推流，当前客户端无法开播。是否进入场控？",
    okText: "进入直播详情",
    showCancel: true,
    cancelText: "留在这里",
  });
  if (answer === DialogResult.confirm) openLiveControl(liveId);
  return false;
}

type RoomAnswer = Awaited<ReturnType<typeof liveRoomApi.pushMultiRoomStream>>;

function mayPushToRoom(room: PromiseSettledResult<RoomAnswer>): boolean {
  if (room.status === "rejected") {
    rendererLogger.info("[footer]checkMultiroomStatus error:", room.reason);
    toast.error("开始推流失败，请稍后重试", PUSH_NOTICE);
    return false;
  }
  const { success, errorCode, errorInfo } = room.value;
  if (success || errorCode !== "-999") return true;
  void confirm({ content: errorInfo, okText: "确定" });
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
