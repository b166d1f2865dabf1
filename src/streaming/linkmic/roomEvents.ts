import { DialogResult } from "#common/dialogResult.ts";
import {
  LinkMicRoomEvent as RoomEvent,
  LinkMicType,
  PkStatus,
  type RoomEvent as RoomEventRecord,
} from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { isValidJson, safeJsonParse } from "#renderer/base/json.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { endPureStreamForCall } from "#streaming/direction/pureStream/streamFeatures.ts";
import { answerCall } from "#streaming/linkmic/answerCall.ts";
import { getOwnCallInfo } from "#streaming/linkmic/callRecord.ts";
import { giveUpOwnContest, ownCallBeside } from "#streaming/linkmic/crossedCalls.ts";
import {
  createLinkmicScene,
  removeLeftPictures,
  showGuest,
} from "#streaming/linkmic/guestScene.ts";
import { takeUpCall } from "#streaming/linkmic/keptCall.ts";
import { openMicrophoneAgain } from "#streaming/linkmic/ownVoice.ts";
import { followMultiPk, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { handleLinkmicError } from "#streaming/linkmic/roomErrors.ts";
import { startMultiPkLinkmic } from "#streaming/linkmic/startLinkmic.ts";
import { hangupSingleLinkmic, stopLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { syncLinkmicPeerTracksStatus } from "#streaming/linkmic/tracksSync.ts";
import { getLinkMicUnavailableReason, refusalCodes } from "#streaming/linkmic/unavailableReason.ts";
import { logLinkmic } from "#streaming/linkmic/usageEvents.ts";
import { HangupCode, InviteState } from "#streaming/state/callStates.ts";
import { seatCount } from "#streaming/state/linkmicLayout.ts";
import type { CallerRecord, PeerInfo } from "#streaming/state/linkmicStore.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import type { MultiLinkEntry } from "#windows/linkmicList.ts";

/** An event with the other host's own words about himself: texts, never trusted to be more. */
interface Happening extends Omit<RoomEventRecord, "ext"> {
  readonly ext: CallerRecord;
}

/** For each new engine: what happens in the room changes the store, the pictures and what the host reads. */
export function registerLinkmicCallbacks(): void {
  const streamSdk = startedSdk();
  streamSdk.LinkMicSetRoomEventCallback(hear);
  streamSdk.LinkMicSetErrorCallback(handleLinkmicError);
  if (rootStore().linkmic.linkmicType !== undefined) return;
  // the page that knew of this call has gone, and perhaps the call too
  const room = streamSdk.bridge.LinkMicIsInRoom();
  if (!room?.ret) void openMicrophoneAgain();
  const { ringing = [] } = room ?? {};
  const wasInCall =
    localStore.has(StoreKey.CURRENT_CALL) || localStore.isOn(StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS);
  if (room?.ret ? !takeUpCall(streamSdk, room) : wasInCall) {
    stopLinkmic(HangupCode.E_HANGUP_CODE_BY_SELF);
    localStore.delete(StoreKey.CURRENT_CALL);
    // the others have ended it while there was no page
    if (!room?.ret && ringing.length === 0) toast.success("连麦已结束");
    removeLeftPictures();
  }
  for (const call of ringing) hear(JSON.stringify(call));
}

function hear(text: string): void {
  rendererLogger.info("[Linkmic]LinkMicSetRoomEventCallback event", text);
  const record = (safeJsonParse(text) ?? {}) as RoomEventRecord;
  const ext = isValidJson(record.ext) ? (safeJsonParse(record.ext) as CallerRecord) : {};
  rendererLogger.info("[Linkmic]LinkMicSetRoomEventCallback", record.event, JSON.stringify(ext));
  reactions[record.event]?.({ ...record, ext });
}

const reactions: Partial<Record<RoomEvent, (happening: Happening) => void>> = {
  [RoomEvent.REMOTE_NEW_CALL]: takeCall,
  [RoomEvent.REMOTE_ACCEPT](happening) {
    const { linkmic } = rootStore();
    toast.success(`${nameOf(happening)}已接受`);
    const index = linkmic.indexOfUser(happening.userId);
    if (linkmic.linkmicType === LinkMicType.BB_MULTI_PK && index >= 0) linkmic.onUserAccept(index);
  },
  [RoomEvent.REMOTE_REFUSE](happening) {
    const { linkmic } = rootStore();
    const { userId, ext } = happening;
    if (linkmic.linkmicType !== LinkMicType.BB_MULTI_PK) toast.info(`${nameOf(happening)}已拒绝`);
    else if (ext["reasonCode"] === "linked") toast.info(`邀请失败，${nameOf(happening)}正在连麦中`);
    else {
      const words = { title: "对方已拒绝", content: "对方已拒绝，是否重新呼叫" };
      offerToCallAgain(userId, InviteState.REFUSE, words, HangupCode.E_HANGUP_CODE_REMOTE_REJECT);
      return;
    }
    linkmic.onUserLeftById(userId);
    hangupSingleLinkmic(HangupCode.E_HANGUP_CODE_REMOTE_REJECT);
  },
  [RoomEvent.REMOTE_HANGUP](happening) {
    const name = nameOf(happening); // before the seats are cleared
    const wasInCall = rootStore().linkmic.linkmicType !== undefined;
    const { reasonCode } = happening.ext;
    stopLinkmic(HangupCode.E_HANGUP_CODE_BY_SELF);
    if (reasonCode === "notStreaming") {
      if (wasInCall) toast.success("连麦已结束"); // he has left the air, and knows why nobody rings
    } else if (reasonCode === "callTimeout") toast.info("长时间未响应，已拒绝邀请");
    else if (reasonCode === "linked") toast.info("邀请失败，对方正在连麦中");
    else toast.info(`${name}已挂断`);
  },
  [RoomEvent.CALL_TIMEOUT](happening) {
    const { linkmic } = rootStore();
    if (linkmic.indexOfUser(happening.userId) < 0) return;
    const code = HangupCode.E_HANGUP_CODE_CALL_TIMEOUT;
    if (linkmic.linkmicType === LinkMicType.BB_MULTI_PK) {
      const words = { title: "对方无响应", content: "对方无响应，是否重新呼叫？" };
      offerToCallAgain(happening.userId, InviteState.TIMEOUT, words, code);
      return;
    }
    toast.info(`${nameOf(happening)}对方未响应，已自动挂断`);
    linkmic.onUserLeftById(happening.userId);
    hangupSingleLinkmic(code);
  },
  [RoomEvent.REMOTE_FIRST_VIDEO_FRAME]({ userId, video_width = 0, video_height = 0 }) {
    const { linkmic } = rootStore();
    if (!userId || !linkmic.linkmicScene) return;
    void syncLinkmicPeerTracksStatus();
    linkmic.reportLocalVoice();
    showGuest(userId, video_width, video_height);
  },
  [RoomEvent.REMOTE_JOIN_CHANNEL]({ userId, channel_id, seatNumber, ext }) {
    const { linkmic } = rootStore();
    endPureStreamForCall(startedSdk());
    createLinkmicScene();
    linkmic.onChannelIdUpdate(channel_id);
    if (seatNumber === undefined) return;
    const info = peerOf(ext, userId);
    const isUnheard =
      linkmic.linkmicType === LinkMicType.BB_MULTI_PK &&
      isSameString(linkmic.mutedPeersMap[info.userId], true);
    linkmic.setSeat(seatNumber, {
      info,
      index: seatNumber,
      status: InviteState.NULL,
      muted: isUnheard,
    });
    if (isUnheard) startedSdk().LinkMicMuteRemote(info.userId, true, true);
  },
  [RoomEvent.REMOTE_LEAVE_CHANNEL]({ userId }) {
    const { linkmic } = rootStore();
    const index = linkmic.indexOfUser(userId);
    const seat = linkmic.linkmicPeersInfo[index];
    if (!userId || !linkmic.linkmicScene || !seat?.info) return;
    toast.success(`已离开：${textOf(seat.info.userNick)}`);
    if (seat.source) startedSdk().LinkMicRemoveVideoFrameSource(userId, seat.source.bridge);
    const { linkmicType, isContestOn } = linkmic;
    const needPreserveInfo = linkmicType === LinkMicType.BB_MULTI_PK && isContestOn;
    linkmic.onUserLeft(index, { needPreserveInfo });
    hangupSingleLinkmic(HangupCode.E_HANGUP_CODE_BY_SELF);
  },
  [RoomEvent.REMOTE_MUTE](happening) {
    toast.success(`${nameOf(happening)}已静音`);
    rootStore().linkmic.updateMuteById(happening.userId, true);
  },
  [RoomEvent.REMOTE_UNMUTED](happening) {
    toast.success(`${nameOf(happening)}已解除静音`);
    rootStore().linkmic.updateMuteById(happening.userId, false);
  },
  [RoomEvent.LOCAL_MUTE]: () => rootStore().linkmic.updateLocalVoiceEnabled(false),
  [RoomEvent.LOCAL_UNMUTED]() {
    rootStore().linkmic.updateLocalVoiceEnabled(true);
    if (!isMicrophoneOpen()) startedSdk().LinkMicMuteSelf(true); // or the others would read that he is heard
  },
  [RoomEvent.INVITE_REMOTE_FAILED](happening) {
    toast.info(`${nameOf(happening)}呼叫失败`);
    rootStore().linkmic.onUserLeftById(happening.userId);
    hangupSingleLinkmic(HangupCode.E_HANGUP_CODE_MAKE_CALL_ERROR);
  },
  [RoomEvent.GET_CHANNEL_ID]({ channel_id }) {
    if (!channel_id) return;
    const { linkmic } = rootStore();
    linkmic.onChannelIdUpdate(channel_id);
    linkmic.reportLocalVoice();
    if (enterAnsweredCall()) createLinkmicScene();
  },
  [RoomEvent.PK_STATUS_CHANGE]({ pkStatus, pkRemainingTime = 0 }) {
    const { linkmic } = rootStore();
    if (linkmic.linkmicType === undefined) return; // the last word of a contest that was hung up
    if (pkStatus !== undefined)
      linkmic.updatePkStatus({ pkStatus: pkStatus as PkStatus, pkRemainingTime });
    linkmic.checkPollingPkStatus();
    linkmic.checkStopPkLinkmic();
  },
};

function nameOf({ ext, userId }: Happening): string {
  return (
    textOf(ext["nick"]) || rootStore().linkmic.getLinkmicPeerNickById(userId) || textOf(userId)
  );
}

function peerOf(ext: CallerRecord, userId: string | undefined): PeerInfo {
  const id = textOf(userId) || textOf(ext["userId"]);
  return {
    avatar: avatarAddress(id),
    liveId: textOf(ext["room_id"]),
    roomNum: textOf(ext["room_id"]),
    userId: id,
    userNick: textOf(ext["nick"]),
  };
}

function takeCall(happening: Happening): void {
  const { userId = "", channel_id: channel = "", linkType = LinkMicType.BB, ext } = happening;
  const { streaming, linkmic } = rootStore();
  if (linkmic.incomingCallInfo?.userId === userId) return; // a new page may hear of it twice
  const refuse = (reasonCode: string | undefined) => {
    const record = { ...getOwnCallInfo(), ...(reasonCode && { reasonCode }) };
    const mixMode = streaming.linkmicLocalClientMixStream;
    startedSdk().LinkMicAnswerCall(userId, false, JSON.stringify(record), mixMode);
  };
  const ownCall = ownCallBeside({ userId, linkType });
  if (ownCall === "stays") return; // the other program takes it
  if (ownCall === "gives way" && linkType === linkmic.linkmicType) {
    giveUpOwnContest();
    linkmic.incomingCallInfo = { userId, channel, linkType, ext, isTaken: true };
    answerCall();
    return;
  }
  if (ownCall) stopLinkmic(HangupCode.E_HANGUP_CODE_IN_INVITE); // he is asked: it is a call of another kind
  if (linkmic.incomingCallInfo || startedSdk().LinkMicIsInRoom()) {
    toast.error(`正在连线中，已自动拒绝${textOf(ext["nickName"])}的连线邀请`);
    refuse("linked");
    return;
  }
  if (streaming.isInDirectorMode)
    toast.error("导播模式不支持连麦，接受后自动切成连麦布局", { seconds: 5 });
  const refusal = getLinkMicUnavailableReason(streaming);
  if (refusal) {
    toast.error(refusal);
    refuse(refusalCodes[refusal]);
    return;
  }
  if (!userId || linkmic.linkmicScene) return;
  closeWindow({ type: WindowType.LINKMIC_LIST });
  const link_id = [localStore.get(StoreKey.LOGIN_ID), userId, Date.now()].map(textOf).join("_");
  linkmic.incomingCallInfo = { userId, channel, linkType, ext: { ...ext, link_id } };
  const details = { invitatation_send_accout_id: userId, link_id };
  logLinkmic("mlLinkAnswerPanel_EXP", details, { type: linkType, isExposure: true });

  const { BB_MULTI, BB_MULTI_PK } = LinkMicType;
  const isForSeveral = linkType === BB_MULTI || linkType === BB_MULTI_PK;
  const config = (ext["config"] ?? {}) as MultiLinkEntry["parsedConfig"];
  if (linkmic.linkmicPeersInfo.length === 0) {
    const seats = seatCount(isForSeveral, config.maxUsersCount);
    linkmic.linkmicPeersInfo = Array.from({ length: seats }, () => undefined);
  }
  const known = linkmic.indexOfUser(userId);
  const free = linkmic.linkmicPeersInfo.findIndex((seat) => !seat?.info);
  linkmic.setSeat(known >= 0 ? known : Math.max(0, free), {
    info: peerOf(ext, userId),
    muted: isForSeveral && !isSameString(ext["tracksMask"] ?? 0, 0),
    status: InviteState.NULL,
  });
  linkmic.multiLinkmicEntryInfo ??= {
    name: "",
    config: JSON.stringify(config),
    parsedConfig: config,
    icon: "",
  };
}

/** The host has taken the call that was waiting. Gives whether there is something to show. */
function enterAnsweredCall(): boolean {
  const { linkmic } = rootStore();
  const { incomingCallInfo: call } = linkmic;
  if (!call) return true;
  const { ext, linkType, userId } = call;
  linkmic.incomingCallInfo = undefined;
  linkmic.updateLinkmicType(linkType);
  linkmic.setLinkmicRoomId(textOf(ext["linkageRoomId"]));
  linkmic.linkmicPeerUserId = userId;
  if (linkType === LinkMicType.BB_PK)
    linkmic.linkmicPkGameInfo = { pkId: ext["pkId"] as string | number };
  if (linkType !== LinkMicType.BB_MULTI_PK) return true;
  if (!linkmic.linkageRoomId) {
    toast.error("没有找到对应的连麦房间");
    return false;
  }
  startedSdk().SetLinkMicType(LinkMicType.BB_MULTI_PK);
  setPkStatus(MULTI_PK, PkStatus.PkStatus_BeforePreparing);
  followMultiPk();
  return true;
}

/** While the seat still says why nobody has come; afterwards the question goes by itself. */
function offerToCallAgain(
  userId: string | undefined,
  status: InviteState,
  words: { title: string; content: string },
  code: HangupCode,
): void {
  const { linkmic, dialog } = rootStore();
  const index = linkmic.indexOfUser(userId);
  const { info } = linkmic.linkmicPeersInfo[index] ?? {};
  const entryInfo = linkmic.multiLinkmicEntryInfo;
  if (!info || !entryInfo) return;
  const timestamp = Date.now() + (index + 1) / 100; // the host may be asked something else too
  let isOpen = true;
  linkmic.onUserAnswerFailWithStatus(index, status, () => {
    if (isOpen) dialog.hideConfirm(DialogResult.close, timestamp);
  });
  const options = {
    ...words,
    timestamp,
    closable: true,
    okText: "确定",
    cancelText: "取消",
    showCancel: true,
  };
  void confirm(options).then((answer) => {
    isOpen = false;
    if (answer === DialogResult.confirm)
      void startMultiPkLinkmic({ info: { ...info }, targetIndex: index, entryInfo });
    else if (answer === DialogResult.cancel) {
      linkmic.onUserLeftById(userId);
      hangupSingleLinkmic(code);
    }
  });
}
