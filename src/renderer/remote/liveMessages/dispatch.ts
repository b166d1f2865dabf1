import { IpcChannel } from "#common/ipcChannel.ts";
import { PushMessageType } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { isAssetMissing } from "#renderer/base/assetFiles.ts";
import { lowQualityNoticeBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { downloaderStore, localStore } from "#renderer/base/stores.ts";
import { hostedPage } from "#windows/hostedPage.ts";

/** What a push message becomes: mostly an event for the workbench window. */
type Reaction = (message: PushMessage) => void;
const Type = PushMessageType;

/** An event for the workbench; several windows may send the same one. */
interface LiveEvent {
  readonly targetId: number;
  readonly fromId: number;
  readonly event: string;
  readonly payload: unknown;
  readonly messageId?: string;
}

let deliver = (event: LiveEvent) => shell.post(IpcChannel.SEND_TO_WINDOW_BY_ID, event);

/** The workbench's own messages need no way through main. Returns what ends it. */
export function deliverInWorkbench(take: (event: LiveEvent) => void): () => void {
  const toMain = deliver;
  deliver = take;
  return () => {
    deliver = toMain;
  };
}

/** Tells the workbench something, from any page. */
export function tellWorkbench(event: string, payload: unknown, messageId?: string): void {
  const windowId = localStore.get<number>(StoreKey.STEAMING_WIN_ID) ?? -1;
  deliver({
    targetId: windowId,
    fromId: windowId,
    event,
    payload,
    ...(messageId && { messageId }),
  });
}

/** Hands the message on to the workbench under that event. */
const pass =
  (event: string, payload: (message: PushMessage) => unknown = (message) => message): Reaction =>
  (message) => {
    const { subType, messageId } = message.msgHeader;
    rendererLogger.info("[BeamMsg]message", subType);
    tellWorkbench(event, payload(message), messageId);
  };

const info = (message: PushMessage) => ({ info: message.msgData });
const noted: Reaction = ({ msgHeader }) =>
  rendererLogger.info("[BeamMsg]message", msgHeader.subType);

const onLiveTopic: Partial<Record<PushMessageType, Reaction>> = {
  [Type.STOPPED]: pass(IpcChannel.EVENT_BM_LIVE_STOPPED, () => ({})),
  [Type.STREAM_SUCCESS_OR_STOPPED]: pass(IpcChannel.EVENT_BM_LIVE_STREAM_SUCCESS_OR_STOPPED),
  [Type.HOT_STREAM_SUCCESS_OR_STOPPED]: pass(IpcChannel.EVENT_BM_LIVE_STREAM_SUCCESS_OR_STOPPED),
  [Type.HOT_STREAM_MERGE_SWITCH]: pass(IpcChannel.EVENT_BM_LIVE_HOT_STREAM_MERGE_SWITCH),
  [Type.STREAM_UINT_CHANGE]: pass(IpcChannel.EVENT_BM_LIVE_STREAM_UINT_CHANGE),
  [Type.LOW_QUALITY_NOTICE]: pass(IpcChannel.EVENT_BM_LIVE_LOW_QUALITY_NOTICE),
  [Type.STOP_SHORT_VIDEO]: pass(IpcChannel.EVENT_BM_LIVE_HIDE_TIMEPOINT),
  [Type.STUDIO_VIOLATION]: pass(IpcChannel.EVENT_BM_LIVE_VIOLATION),
  [Type.BLACK_SCREEN_SLIENT_VIOLATION]: pass(IpcChannel.EVENT_BM_LIVE_VIOLATION),
  [Type.SAFE_CALL]: pass(IpcChannel.EVENT_BM_LIVE_SAFE_CALL),
  [Type.ERROR_CORRECTION]: pass(IpcChannel.EVENT_BM_LIVE_ERROR_CORRECTION),
  [Type.AIINFORMCARD]: pass(IpcChannel.EVENT_INFOCARD_DATA, info),
  [Type.NEW_BCLINKMIC_MSG]: pass(IpcChannel.EVENT_FANS_LINKMIC_REQUEST, info),
  [Type.PYXO_SNAPSOT]: pass(IpcChannel.EVENT_BM_LIVE_PYXO_SNAPSHOT),
  [Type.REWARD_ALPHA_PLAYER]: pass(IpcChannel.EVENT_BM_REWARD_ALPHA_PLAYER),
  [Type.BM_TOAST]: pass(IpcChannel.EVENT_BM_TOAST),
  [Type.PASTER_REAL]: pass(IpcChannel.EVENT_PASTER_REAL, info),
  [Type.VIDEO_UPLOAD]: pass(IpcChannel.EVENT_BM_VIDEO_UPLOAD),
  [Type.LINKAGE_GAME]: pass(IpcChannel.EVENT_BM_LIVE_LINKAGE_GAME),
  [Type.LOW_QUALITY_NOTICE_V2]: (message) => {
    rendererLogger.info("[BeamMsg]message", message);
    lowQualityNoticeBus.emit("LOW_QUALITY_NOTICE", message);
  },
  [Type.SHORT_VIDEO_UPDATE]: showOrHideVideo,
  [Type.INTERACTIVE_MATERIAL]: showMaterial,
  [Type.OPEN_H5_URL]: openPage,
  [Type.UPLOAD_LOG]: uploadLog,
  [Type.MAIN_SUPPOT_DOWN_GRADE]: noted,
  [Type.P2P_PYXO_ROOMINFO]: noted,
  [Type.FANS_INTERACTION]: noted,
};

const onAnchorTopic: Partial<Record<PushMessageType, Reaction>> = {
  [Type.BM_TOAST]: pass(IpcChannel.EVENT_BM_TOAST),
  [Type.VIDEO_UPLOAD]: pass(IpcChannel.EVENT_BM_VIDEO_UPLOAD),
  [Type.REMOTE_HANDLE]: pass(IpcChannel.EVENT_BM_REMOTE_HANDLE),
};

/** Other windows hear the same messages and leave these to the workbench. */
const onlyInWorkbench: readonly PushMessageType[] = [
  Type.BLACK_SCREEN_SLIENT_VIOLATION,
  Type.LOW_QUALITY_NOTICE_V2,
  Type.STOPPED,
];

export function dispatchLiveMessage(message: PushMessage): void {
  const { subType } = message.msgHeader;
  const { windowType } = (globalThis as { zdvInfo?: { windowType?: string } }).zdvInfo ?? {};
  const isElsewhere = windowType !== undefined && windowType !== WindowType.STREAMING;
  if (isElsewhere && onlyInWorkbench.includes(subType)) return;
  react(onLiveTopic[subType], message);
}

export const dispatchAnchorMessage = (message: PushMessage) =>
  react(onAnchorTopic[message.msgHeader.subType], message);

/** One that cannot be read ends its own handling and no other's. */
function react(reaction: Reaction | undefined, message: PushMessage): void {
  try {
    reaction?.(message);
  } catch (error) {
    rendererLogger.info("[BeamMsg]message fail", message.msgHeader.subType, error);
  }
}

/** A record, or the text of one. */
export function dataOf(message: PushMessage | undefined): Record<string, unknown> {
  const data = message?.msgData;
  return ((typeof data === "string" ? safeJsonParse(data) : data) ?? {}) as Record<string, unknown>;
}

function showOrHideVideo(message: PushMessage): void {
  const isAdd = textOf(message.msgHeader.extParams?.["isAdd"]);
  if (isAdd === "false") pass(IpcChannel.EVENT_BM_LIVE_HIDE_TIMEPOINT)(message);
  if (isAdd !== "true") return;
  pass(IpcChannel.EVENT_BM_LIVE_SHOW_TIMEPOINT)(message);
  pass(IpcChannel.EVENT_AI_DECORATE_UPDATE)(message);
}

interface Material {
  anchorId?: unknown;
  liveId?: unknown;
  pcMaterialList?: readonly string[];
  steps?: readonly string[];
}

/** A clip for this host and live: fetched ahead, then played once. */
function showMaterial(message: PushMessage): void {
  const { anchorId, liveId, pcMaterialList, steps } = dataOf(message) as Material;
  const live = localStore.get<{ id?: string; accountId?: string }>(StoreKey.CURRENT_LIVE_DETAIL);
  if (textOf(anchorId) !== textOf(live?.accountId) || textOf(liveId) !== textOf(live?.id)) return;
  const [url] = pcMaterialList ?? [];
  const [step] = steps ?? [];
  if (!url) return;
  const play = (path: string) =>
    pass(IpcChannel.CREATE_DISPOSABLE_MEDIA_SOURCE, () => ({ url: path, name: "排位赛氛围" }))(
      message,
    );
  const localPath = () =>
    downloaderStore.get<Record<string, string>>(StoreKey.DOWNLOADER_FILE_MAP)?.[url];
  const known = localPath();
  if (step === "show" && known) {
    play(known);
    return;
  }
  if (!isAssetMissing(url)) return;
  shell.post(IpcChannel.START_DOWNLOAD_FILE, { url });
  if (step !== "show") return;
  const end = downloaderStore.onDidChange(StoreKey.DOWNLOADER_FILE_MAP, () => {
    const path = localPath();
    if (!path) return;
    if (end) end();
    play(path);
  });
}

/** The service hears where the log lies; without an upload there is no answer. */
function uploadLog(message: PushMessage): void {
  const { taskId, deviceId, ip } = dataOf(message);
  const live = localStore.get<{ id?: string; accountId?: string }>(StoreKey.CURRENT_LIVE_DETAIL);
  const end = shell.on(IpcChannel.UPLOAD_SDK_LOG_DONE, (done) => {
    end();
    const { url = "" } = (done ?? {}) as { url?: string };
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
  shell.post(IpcChannel.UPLOAD_SDK_LOG, {});
}

function openPage(message: PushMessage): void {
  const { styleMap } = dataOf(message) as { styleMap?: { url?: string } };
  const url = styleMap?.url ?? "";
  rendererLogger.info("[BeamMsg]open h5 url", url);
  if (!/^https?:\/\//.test(url)) return;
  openWindow(hostedPage, { transparent: true, disableCustomHeader: true, ...styleMap, url });
}
