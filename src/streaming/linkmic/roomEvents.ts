/*
 * Turns the engine's room events into changes of the link store, messages for the host and steps
 * of the call. An event arrives as JSON text in hear, which parses it and picks the reaction by
 * its event number or name from one table. Reactions change seats, voices and contest status
 * directly, but leave the beginning and end of a call to callHappened. An invitation that fails
 * either empties the seat through miss or, in a contest of several, asks the host through
 * offerToCallAgain.
 */
import { DialogResult } from "#common/dialogResult.ts";
import {
  InviteState,
  LinkMicRoomEvent as RoomEvent,
  LinkMicType,
  type PkStatus,
  type RoomEvent as RoomEventRecord,
} from "#common/linkmic.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { IncomingCall } from "#platform/media/programme/call.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { carryOutCall } from "#streaming/linkmic/callOrders.ts";
import { peerOf } from "#streaming/linkmic/callRecord.ts";
import { callHappened, recordIn, serveCalls } from "#streaming/linkmic/calls.ts";
import type { Words } from "#streaming/linkmic/callStep.ts";
import { createLinkmicScene, showGuest } from "#streaming/linkmic/guestScene.ts";
import { handleLinkmicError } from "#streaming/linkmic/roomErrors.ts";
import { startMultiPkLinkmic } from "#streaming/linkmic/startLinkmic.ts";
import { hangupSingleLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { enterAnsweredCall, takeUpCall } from "#streaming/linkmic/takeUp.ts";
import { syncLinkmicPeerTracksStatus } from "#streaming/linkmic/tracksSync.ts";
import { running } from "#streaming/sdk/programme.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** An event with the other host's own words about himself: texts, never trusted to be more. */
interface Happening extends Omit<RoomEventRecord, "ext"> {
  readonly ext: IncomingCall["ext"];
}

/** For each new engine: what happens in the room changes the record, the pictures and what the host reads. */
export function registerLinkmicCallbacks(): void {
  const streamSdk = startedEngine();
  // Comes before hear is given to the engine, because reactions report their steps through
  // callHappened and those need somebody to carry them out.
  serveCalls(carryOutCall);
  streamSdk.LinkMicSetRoomEventCallback(hear);
  streamSdk.LinkMicSetErrorCallback(handleLinkmicError);
  const { linkmic } = rootStore();
  // A later engine in the same page gets its callbacks above, but the call is taken up once for
  // each store.
  if (linkmic.isTakenUp) return;
  linkmic.isTakenUp = true;
  // Read before takeUpCall, which may end the call, so these are the ones that rang when the page
  // began.
  const { ringing } = running().call.room;
  takeUpCall();
  // They go through hear as text, so a call that rang before the page gets the same parsing and
  // the same step as one that rings now.
  for (const call of ringing) hear(JSON.stringify(call));
}

function hear(text: string): void {
  rendererLogger.info("[Linkmic]LinkMicSetRoomEventCallback event", text);
  // Where parsing gives nothing, the empty record has no event, finds no reaction and ends in the
  // log. The same happens to an event that the table leaves out.
  const record = (safeJsonParse(text) ?? {}) as RoomEventRecord;
  const ext = recordIn(record.ext);
  rendererLogger.info("[Linkmic]LinkMicSetRoomEventCallback", record.event, JSON.stringify(ext));
  reactions[record.event]?.({ ...record, ext });
}

const reactions: Partial<Record<RoomEvent, (happening: Happening) => void>> = {
  [RoomEvent.REMOTE_NEW_CALL]: ({ userId = "", channel_id = "", linkType, ext }) =>
    callHappened({
      what: "rings",
      call: { userId, channel: channel_id, linkType: linkType ?? LinkMicType.BB, ext },
    }),
  // Outside a contest of several an acceptance is just announced; there the seat also has to leave
  // its inviting state, provided he still has one.
  [RoomEvent.REMOTE_ACCEPT](happening) {
    const { linkmic } = rootStore();
    toast.success(`${nameOf(happening)}已接受`);
    const index = linkmic.indexOfUser(happening.userId);
    if (linkmic.linkmicType === LinkMicType.BB_MULTI_PK && index >= 0) linkmic.onUserAccept(index);
  },
  // In a contest of several, "linked" means that asking again is no use, so he is missed at once.
  // Any other reason leads to the question. In other calls a refusal is a miss whatever the
  // reason.
  [RoomEvent.REMOTE_REFUSE](happening) {
    const isContest = rootStore().linkmic.linkmicType === LinkMicType.BB_MULTI_PK;
    const code = HangupCode.E_HANGUP_CODE_REMOTE_REJECT;
    const name = nameOf(happening);
    if (!isContest) miss(happening, code, `${name}已拒绝`);
    else if (happening.ext["reasonCode"] === "linked")
      miss(happening, code, `邀请失败，${name}正在连麦中`);
    else {
      const words = { title: "对方已拒绝", content: "对方已拒绝，是否重新呼叫" };
      offerToCallAgain(happening.userId, InviteState.REFUSE, words, code);
    }
  },
  [RoomEvent.REMOTE_HANGUP](happening) {
    // Read before the step is reported, since ending the call takes the type away and wordsOfEnd
    // depends on it.
    const wasInCall = rootStore().linkmic.linkmicType !== undefined;
    callHappened({ what: "over", tell: wordsOfEnd(happening, wasInCall) });
  },
  [RoomEvent.CALL_TIMEOUT](happening) {
    const { linkmic } = rootStore();
    // Without a seat he is no longer waited for, and a late timeout must not disturb the call.
    if (linkmic.indexOfUser(happening.userId) < 0) return;
    const code = HangupCode.E_HANGUP_CODE_CALL_TIMEOUT;
    if (linkmic.linkmicType === LinkMicType.BB_MULTI_PK) {
      const words = { title: "对方无响应", content: "对方无响应，是否重新呼叫？" };
      offerToCallAgain(happening.userId, InviteState.TIMEOUT, words, code);
      return;
    }
    miss(happening, code, `${nameOf(happening)}对方未响应，已自动挂断`);
  },
  [RoomEvent.REMOTE_FIRST_VIDEO_FRAME]({ userId, video_width = 0, video_height = 0 }) {
    const { linkmic } = rootStore();
    // A picture needs a scene to stand in.
    if (!userId || !linkmic.linkmicScene) return;
    void syncLinkmicPeerTracksStatus();
    linkmic.reportLocalVoice();
    showGuest(userId, video_width, video_height);
  },
  [RoomEvent.REMOTE_JOIN_CHANNEL]({ userId, channel_id, seatNumber, ext }) {
    const { linkmic } = rootStore();
    createLinkmicScene();
    linkmic.onChannelIdUpdate(channel_id);
    // Compared with undefined because seat 0 is a real seat. Without a number the scene and the
    // channel are still brought up to date.
    if (seatNumber === undefined) return;
    const info = peerOf(ext, userId);
    // In a contest of several the host's choice to mute somebody is kept by user id, so it holds
    // for a guest who leaves and joins again.
    const isUnheard =
      linkmic.linkmicType === LinkMicType.BB_MULTI_PK &&
      isSameString(linkmic.mutedPeersMap[info.userId], true);
    linkmic.setSeat(seatNumber, {
      info,
      index: seatNumber,
      status: InviteState.NULL,
      muted: isUnheard,
    });
    // The seat alone would just show him as muted; the engine has to be told as well.
    if (isUnheard) startedEngine().LinkMicMuteRemote(info.userId, true, true);
  },
  [RoomEvent.REMOTE_LEAVE_CHANNEL]({ userId }) {
    const { linkmic } = rootStore();
    const index = linkmic.indexOfUser(userId);
    // For somebody without a seat the index is below 0, which gives undefined here and ends the
    // reaction below.
    const seat = linkmic.linkmicPeersInfo[index];
    if (!userId || !linkmic.linkmicScene || !seat?.info) return;
    toast.success(`已离开：${textOf(seat.info.userNick)}`);
    // Done while the seat still holds the source, before onUserLeft changes it.
    if (seat.source) startedEngine().LinkMicRemoveVideoFrameSource(userId, seat.source.bridge);
    const { linkmicType, isContestOn } = linkmic;
    // During a contest of several his name stays on the seat until the contest is over.
    const needPreserveInfo = linkmicType === LinkMicType.BB_MULTI_PK && isContestOn;
    linkmic.onUserLeft(index, { needPreserveInfo });
    // Reported last, so that the step finds the seats as they are without him.
    callHappened({ what: "guestLeft" });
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
    if (!isMicrophoneOpen()) startedEngine().LinkMicMuteSelf(true); // or the others would read that he is heard
  },
  [RoomEvent.INVITE_REMOTE_FAILED](happening) {
    miss(happening, HangupCode.E_HANGUP_CODE_MAKE_CALL_ERROR, `${nameOf(happening)}呼叫失败`);
  },
  [RoomEvent.GET_CHANNEL_ID]({ channel_id }) {
    if (!channel_id) return;
    const { linkmic } = rootStore();
    linkmic.onChannelIdUpdate(channel_id);
    linkmic.reportLocalVoice();
    // True also when no incoming call was waiting, so a call of the host's own gets its scene here
    // too. A contest of several without a room id gives false and shows nothing.
    if (enterAnsweredCall()) createLinkmicScene();
  },
  [RoomEvent.PK_STATUS_CHANGE]({ pkStatus, pkRemainingTime = 0 }) {
    const { linkmic } = rootStore();
    if (linkmic.linkmicType === undefined) return; // the last word of a contest that was hung up
    // An event without a status changes none, but both checks below still run, on the status
    // recorded before.
    if (pkStatus !== undefined)
      linkmic.updatePkStatus({ pkStatus: pkStatus as PkStatus, pkRemainingTime });
    linkmic.checkPollingPkStatus();
    linkmic.checkStopPkLinkmic();
  },
};

/**
 * Tries the event's own nick, then the name on the seat, then the id: without a nick, a seated "b"
 * is called by his seat's name. It has to be asked before the seat is emptied, as the callers of
 * miss do by passing a finished text.
 */
function nameOf({ ext, userId }: Happening): string {
  return (
    textOf(ext["nick"]) || rootStore().linkmic.getLinkmicPeerNickById(userId) || textOf(userId)
  );
}

/**
 * Undefined means that the host is told nothing, as when "notStreaming" arrives and no call is on.
 */
function wordsOfEnd(happening: Happening, wasInCall: boolean): Words | undefined {
  switch (happening.ext["reasonCode"]) {
    case "notStreaming": // he has left the air, and knows why nobody rings any more
      return wasInCall ? { kind: "success", text: "连麦已结束" } : undefined;
    case "callTimeout":
      return { kind: "info", text: "长时间未响应，已拒绝邀请" };
    case "linked":
      return { kind: "info", text: "邀请失败，对方正在连麦中" };
    default:
      return { kind: "info", text: `${nameOf(happening)}已挂断` };
  }
}

/** Whom he has called does not come. */
function miss({ userId: user = "" }: Happening, code: HangupCode, tell: string): void {
  // The seat is emptied first, so the step that follows sees who is still there.
  rootStore().linkmic.onUserLeftById(user);
  callHappened({ what: "missed", user, code, tell });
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
  // Calling again needs both the person and the entry, so without either one there is no question
  // and the seat stays as it is.
  if (!info || !entryInfo) return;
  // The seat makes the stamp unique: questions for seats 0 and 2 in the same millisecond end in
  // .01 and .03, and hiding one leaves the other open.
  const timestamp = Date.now() + (index + 1) / 100; // the host may be asked something else too
  let isOpen = true;
  // The function given here takes the question away when the seat's failed state ends, unless it
  // was answered before.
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
    // Set before anything is done with the answer, because calling again or emptying the seat may
    // end that state and would hide a question already gone.
    isOpen = false;
    if (answer === DialogResult.confirm)
      startMultiPkLinkmic({ info: { ...info }, targetIndex: index, entryInfo });
    else if (answer === DialogResult.cancel) {
      // The seat is emptied and the call goes on, as hangupSingleLinkmic does nothing in one for
      // several. Closing the question without an answer does neither.
      linkmic.onUserLeftById(userId);
      hangupSingleLinkmic(code);
    }
  });
}
