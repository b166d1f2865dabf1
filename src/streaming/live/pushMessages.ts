import { DialogResult } from "#common/dialogResult.ts";
import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { PushMessageType, LIVE_STREAM_CALLBACK, ToastReceiver } from "#common/live.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { FrameSourceName } from "#common/sources.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf, decodeUriText } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { isAssetMissing } from "#renderer/base/assetFiles.ts";
import { lowQualityNoticeBus } from "#renderer/base/buses.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore, downloaderStore } from "#renderer/base/stores.ts";
import { MessageKind } from "#renderer/base/tables/liveRoom.ts";
import { type PushReactions, dataOf } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { pushAudioPlayoutMessage } from "#streaming/audio/audioPlayoutControl.ts";
import { reportAudioSettings } from "#streaming/audio/reportAudioSettings.ts";
import { updateAudioSettings } from "#streaming/diagnostics/recommendedSound.ts";
import { handleViolationMessage } from "#streaming/diagnostics/violations.ts";
import { startDiagnoseVideoRecord } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { showProductCard, showSticker } from "#streaming/direction/goods/pushedCards.ts";
import { playOnce } from "#streaming/direction/newSources/playOnce.ts";
import { takePushedGame } from "#streaming/linkmic/pushedGame.ts";
import { takeGift } from "#streaming/live/gifts/giftPlayer.ts";
import { handleRemoteOrder } from "#streaming/live/remoteHandle.ts";
import { reportPushFeature } from "#streaming/live/session/afterStart.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { noteStreamStopped } from "#streaming/live/session/hotStreamDegrade.ts";
import { startReports } from "#streaming/live/session/startReports.ts";
import { reportStreamAtService } from "#streaming/live/session/streamReports.ts";
import { endTimepoint, takeTimepoint } from "#streaming/live/timepointMessage.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import type { AtmosphereMaterial } from "#streaming/state/materialStore.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { oncePictureIsThere } from "#streaming/state/pictureIsThere.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";
import { hostedPage } from "#windows/hostedPage.ts";

const Type = PushMessageType;

/** What the service tells the host's live. What belongs into the picture waits until there is one. */
export const liveMessages: PushReactions = {
  [Type.STOPPED]: () => endByService(rootStore().streaming.currentLiveDetail?.id), // its topic's
  [Type.SAFE_CALL]: answerSafeCall,
  [Type.ERROR_CORRECTION]: showCorrection,
  [Type.STREAM_SUCCESS_OR_STOPPED]: noteStreamAtService,
  [Type.HOT_STREAM_SUCCESS_OR_STOPPED]: noteStreamAtService,
  [Type.HOT_STREAM_MERGE_SWITCH]: noteStreamAtService,
  [Type.STREAM_UINT_CHANGE]: changeStreamUnit,
  [Type.STUDIO_VIOLATION]: handleViolationMessage,
  [Type.BLACK_SCREEN_SLIENT_VIOLATION]: handleViolationMessage,
  [Type.LOW_QUALITY_NOTICE]: tellLowQuality,
  [Type.LOW_QUALITY_NOTICE_V2]: (message) =>
    lowQualityNoticeBus.emit("LOW_QUALITY_NOTICE", message),
  [Type.SHORT_VIDEO_UPDATE]: oncePictureIsThere((message: PushMessage) => {
    const isAdd = textOf(message.msgHeader.extParams?.["isAdd"]);
    if (isAdd === "false") endTimepoint();
    if (isAdd !== "true") return;
    takeTimepoint(message);
  }),
  [Type.STOP_SHORT_VIDEO]: oncePictureIsThere(endTimepoint),
  [Type.AIINFORMCARD]: oncePictureIsThere(({ msgData }: PushMessage) =>
    showProductCard(fieldsOf(msgData)),
  ),
  [Type.PASTER_REAL]: oncePictureIsThere(({ msgData }: PushMessage) =>
    showSticker(fieldsOf(msgData)),
  ),
  [Type.INTERACTIVE_MATERIAL]: oncePictureIsThere(showMaterial),
  [Type.NEW_BCLINKMIC_MSG]: tellOfCaller,
  [Type.LINKAGE_GAME]: takePushedGame,
  [Type.REWARD_ALPHA_PLAYER]: takeGift,
  [Type.PYXO_SNAPSOT]: oncePictureIsThere(takeFilterSnapshots),
  [Type.BM_TOAST]: showServiceToast,
  [Type.VIDEO_UPLOAD]: sendCameraClip,
  [Type.OPEN_H5_URL]: openPage,
  [Type.UPLOAD_LOG]: uploadLog,
};

/** What it tells all hosts, also one whose engine has not started yet. */
export const messagesToAll: PushReactions = {
  [Type.BM_TOAST]: showServiceToast,
  [Type.VIDEO_UPLOAD]: sendCameraClip,
  [Type.REMOTE_HANDLE]: oncePictureIsThere((message: PushMessage) =>
    handleRemoteOrder(dataOf(message)),
  ),
  [Type.GLOBAL_ANCHOR_TOTAL]: ({ msgData }) =>
    rootStore().material.updateAtmosphereMaterialInfo(msgData as readonly AtmosphereMaterial[]),
  [Type.AUDIO_SETTINGS_GET]: oncePictureIsThere(reportAudioSettings),
  [Type.AUDIO_SETTINGS_UPDATE]: oncePictureIsThere(({ msgData }: PushMessage) =>
    updateAudioSettings(msgData),
  ),
};

function tellOfCaller(): void {
  toast.info("您有新的粉丝连麦消息，请打开“粉丝连麦”面板查看");
  pushAudioPlayoutMessage({
    messageId: "",
    nickName: "",
    content: "您有新的用户发起连麦啦",
    type: MessageKind.LINKMIC,
    timestamp: Date.now(),
  });
}

interface SafeCall {
  extend?: {
    title?: string;
    reason?: string;
    requireTime?: number;
    replyFailMsg?: string;
    type?: string;
    traceId?: string;
  };
}

const PROOF_EVERY = 3000;

/** The service wants to know that a person is there. */
async function answerSafeCall(message: PushMessage): Promise<void> {
  const { streaming } = rootStore();
  const liveId = streaming.currentLiveDetail?.id ?? "";
  const { extend = {} } = dataOf(message) as SafeCall;
  const { type = "hangUp", traceId = "" } = extend;
  const requireTime = extend.requireTime || 180;
  const title = decodeUriText(extend.title) || "温馨提示";
  const deadline = steadyNow() + requireTime * 1000;
  const answer = await confirmInLive({
    order: 1000, // before all others: without an answer in time the live is punished
    closable: false,
    showFooterRight: true,
    title,
    content:
      decodeUriText(extend.reason) ||
      "系统检测到您的直播间疑似存在录播/挂机等行为，请在倒计时结束前点击验证，未在线验证将被确认违规哦~",
    countdowntime: requireTime,
    autoCloseWhenCountdownEnd: true,
    okText: "验证",
  });
  if (answer !== DialogResult.confirm) {
    if (streaming.currentLiveDetail?.id !== liveId) return; // it has ended
    void confirm({
      closable: false,
      title,
      content:
        decodeUriText(extend.replyFailMsg) ||
        "您未在规定时间内进行响应，本场直播已做违规处理，请关注处罚详情。",
      okText: "我知道了",
    });
    return;
  }
  // his proof counts until then, and the line may come back
  for (let isFirst = true; ; isFirst = false) {
    try {
      await liveRoomApi.replySecurityCheck({ type, traceId, liveId });
      return;
    } catch (error) {
      const isLast = steadyNow() + PROOF_EVERY > deadline;
      if (isFirst || isLast) toast.error(String(error));
      if (isLast) return;
      await new Promise((done) => setTimeout(done, PROOF_EVERY));
    }
  }
}

function showCorrection(message: PushMessage): void {
  const { dialog } = rootStore();
  if (!startedEngine().checkIsStreaming()) return;
  dialog.showAnchorCorrection(dataOf(message));
}

/** An older answer may come after a newer one. */
let questionsWhoIsSeen = 0;

/** The service has the stream again, or has lost it; with several devices another may carry it now. */
async function noteStreamAtService(message: PushMessage): Promise<void> {
  const { streaming } = rootStore();
  const { type, upStreamSequence } = dataOf(message);
  rendererLogger.warn("[BeamMsg]stream", type, upStreamSequence);
  const { LIVE_STREAM_CALLBACK_SUCCESS } = LIVE_STREAM_CALLBACK;
  if (type === LIVE_STREAM_CALLBACK_SUCCESS && !startReports.hasReportLiveStreamSuccess) {
    rendererLogger.info("[BeamMsg]live_stream_success");
    reportStreamAtService(true);
  }
  if (type === LIVE_STREAM_CALLBACK.LIVE_STREAM_CALLBACK_STOPPED) noteStreamStopped();
  const liveId = streaming.currentLiveDetail?.id;
  if (!streaming.hotStreamInfo || !liveId) return;
  const { unit, subUnitType } = streaming.hotStreamInfo;
  const wasMain = streaming.hotStreamIsMain;
  const question = ++questionsWhoIsSeen;
  const holds = untilHeSaysElse(() => question === questionsWhoIsSeen);
  try {
    const { result } = await liveRoomApi.queryHotSubstreamInUse({ unit, subUnitType, liveId });
    if (!holds()) return;
    streaming.setHotStreamIsMain(result === true);
    localStore.set(StoreKey.HOT_STREAM_IS_MAIN_STR, result === true ? "main" : "sub");
    rendererLogger.info("[BeamMsg]checkHotStreamingStatus hotStreamIsMain", result);
  } catch (error) {
    rendererLogger.info("[BeamMsg]checkHotStreamingStatus fail", error);
    return;
  }
  if (wasMain || !streaming.hotStreamIsMain) return;
  startedEngine().setAppInfo(JSON.stringify({ yq_user_id: appInfo.loginId }));
  void reportPushFeature(liveId);
  void confirm({
    content: "已切换到当前设备正常直播中",
    subContent: "此消息为系统自动切换直播设备，一切正常请勿担心",
    okText: "我知道了",
  });
  const ids = { live_id: liveId, user_id: appInfo.loginId };
  const details = { ...dataOf(message), upStreamSequence, hotStreamIsMain: true, ...ids };
  sendTrace(startedEngine(), "HotStreamMergeSwitch", details);
}

/** The push is to go to another place. */
function changeStreamUnit(): void {
  if (featureSwitchStore.isOn("enableStreamUnitChange")) onAir.happened({ what: "unitChanged" });
}

function tellLowQuality(message: PushMessage): void {
  const { info, type } = dataOf(message);
  void confirm({
    content: decodeUriText(info),
    okText: "我知道了",
    countdowntime: 5,
    autoCloseWhenCountdownEnd: true,
  });
  startedEngine().sendStreamActionLog("low_quality_notice", "Page_pushFlow", { type });
}

function showServiceToast(message: PushMessage): void {
  const { receiverType, toast: text, duration, from } = dataOf(message);
  if (receiverType !== ToastReceiver.ANCHOR && receiverType !== ToastReceiver.ALL) return;
  toast.error(textOf(text), { seconds: (Number(duration) || 3000) / 1000 });
  const event = {
    event_id: "2201",
    page_name: "Page_Trace_Anchor_Live",
    arg1: "orvessaLive.activityPlay.toast-EXP",
    monitor_map_info: { type: from },
  };
  rootStore().streaming.streamSdk?.sendPureLog(event, "OriginalEvent");
}

/** The service wants to see the raw camera. */
function sendCameraClip(message: PushMessage): void {
  const { taskId, tasks } = dataOf(message);
  rendererLogger.warn("[BeamMsg]event", "VIDEO_UPLOAD", JSON.stringify(tasks));
  const list: readonly unknown[] = Array.isArray(tasks) ? tasks : [];
  const task = list.find((each) => fieldsOf(each)["name"] === FrameSourceName.CaptureVideo);
  if (task) startDiagnoseVideoRecord(textOf(taskId), task);
}

let snapshots = 0;

function takeFilterSnapshots(message: PushMessage): void {
  for (const source of startedEngine().getCurrentScene()?.getSourceListFlat() ?? []) {
    const filter = source.filterOf(BEAUTY_FILTER);
    if (!isCameraType(source.type) || !filter) continue;
    const settings = { pyxoSnapShotCount: ++snapshots, pyxoSnapShotTaskInfo: message.msgData };
    filter.change(settings);
  }
}

interface Material {
  anchorId?: unknown;
  liveId?: unknown;
  pcMaterialList?: readonly string[];
  steps?: readonly string[];
}

const playClip = (path: string) => playOnce(path, "排位赛氛围");

/** A clip for this host and live: fetched ahead, then played once. */
function showMaterial(message: PushMessage): void {
  const { anchorId, liveId, pcMaterialList, steps } = dataOf(message) as Material;
  const live = localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
  if (textOf(anchorId) !== textOf(live?.accountId) || textOf(liveId) !== textOf(live?.id)) return;
  const [url] = pcMaterialList ?? [];
  const [step] = steps ?? [];
  if (!url) return;
  const localPath = () => {
    const path = downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP)?.[url];
    return typeof path === "string" ? path : undefined; // an archive has no clip of its own
  };
  const known = localPath();
  if (step === "show" && known) {
    playClip(known);
    return;
  }
  if (!isAssetMissing(url)) return;
  tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
  if (step !== "show") return;
  const end = downloaderStore.onDidChange(StoreKey.DOWNLOADER_FILE_MAP, () => {
    const path = localPath();
    if (!path) return;
    if (end) end();
    playClip(path);
  });
}

/** The service hears where the log lies; without an upload there is no answer. */
function uploadLog(message: PushMessage): void {
  const { taskId, deviceId, ip } = dataOf(message);
  const live = localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
  const end = hearMain(IpcChannel.UPLOAD_SDK_LOG_DONE, ({ url }) => {
    end();
    liveRoomApi
      .reportLogUpload({
        taskId,
        deviceId,
        ip,
        loginUserId: textOf(live?.accountId),
        liveId: textOf(live?.id),
        ossUrl: url,
        status: 1,
        extendInfo: url ? "Success" : "UploadThread return false.",
      })
      .catch((error: unknown) => rendererLogger.info("[BeamMsg]log upload report fail", error));
  });
  tellMain(IpcChannel.UPLOAD_SDK_LOG);
}

function openPage(message: PushMessage): void {
  const { styleMap } = dataOf(message) as { styleMap?: { url?: string } };
  const url = styleMap?.url ?? "";
  rendererLogger.info("[BeamMsg]open h5 url", url);
  if (!/^https?:\/\//.test(url)) return;
  openWindow(hostedPage, { transparent: true, disableCustomHeader: true, ...styleMap, url });
}
