import {
  LinkMicRole,
  LinkMicRoomMode,
  LinkMicType,
  PkScoreType,
  PkStatus,
} from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { PkGame } from "#gateway/protocol/calls/linkMic.ts";
import { mayMeet } from "#platform/media/programme/call.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { answerCall, denyCall } from "#streaming/linkmic/answerCall.ts";
import { getAnchorNick, getOwnCallInfo } from "#streaming/linkmic/callRecord.ts";
import { createLinkmicScene } from "#streaming/linkmic/guestScene.ts";
import { endContest, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { getLinkMicUnavailableReason } from "#streaming/linkmic/unavailableReason.ts";
import { logLinkmic, TRACE_PAGE } from "#streaming/linkmic/usageEvents.ts";
import { running } from "#streaming/sdk/programme.ts";
import { InviteState, LinkMicMultiMode, PkMode } from "#streaming/state/callStates.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import type { ChosenPeer, MultiLinkEntry } from "#windows/linkmicList.ts";

interface SingleCall {
  type: LinkMicType;
  /** How he was found. */
  source?: string | undefined;
  info: ChosenPeer;
  pkTheme?: string | undefined;
  pkType?: PkScoreType | undefined;
}
export interface MultiCall {
  info: ChosenPeer;
  targetIndex: number;
  entryInfo: MultiLinkEntry;
}

/** What the engine says of an invitation that it has sent already. */
const ALREADY_INVITED = 1;
const NOT_WHILE_DIRECTING = "导播模式下不能进行连麦，请切换至普通模式";
const ON_RESERVE_DEVICE =
  "当前在使用备路设备进行连麦，连麦成功后观众仍然无法看到连麦画面，建议更换到主路设备进行连麦。";

function refusalNow(): string | undefined {
  const { streaming } = rootStore();
  const refusal = getLinkMicUnavailableReason(streaming, true);
  return streaming.isInDirectorMode ? NOT_WHILE_DIRECTING : refusal;
}

/** Viewers' messages are not read aloud during a call, and a reserve device is seen by nobody. */
function prepareForCall(): void {
  updateAudioPlayoutLinkmicStatus(true);
  if (!rootStore().streaming.hotStreamIsMain) toast.error(ON_RESERVE_DEVICE);
}

/** Calls one host or viewer, or asks a host for a contest. */
export async function startSingleLinkmic(call: SingleCall): Promise<void> {
  const { type, source, info } = call;
  const { streaming, linkmic, user } = rootStore();
  const streamSdk = startedSdk();
  const { number: word } = running().word;
  const { incomingCallInfo: incoming } = linkmic;
  // he rings here already: his call was on its way when the host chose him
  if (incoming && isSameString(incoming.userId, info.userId) && incoming.linkType === type) {
    linkmic.incomingCallInfo = { ...incoming, isTaken: true };
    answerCall();
    return;
  }
  const isInRoom = streamSdk.LinkMicIsInRoom();
  const refusal = isInRoom ? "已经在直播中" : refusalNow();
  if (refusal) {
    console.log("[linkmic]startSingleLinkmic:", isInRoom);
    toast.error(refusal);
    return;
  }
  const liveId = textOf(streaming.currentLiveDetail?.id);
  const isContest = type === LinkMicType.BB_PK;
  const game = isContest ? await createPkGame(call, liveId) : undefined;
  // the host may have taken a call meanwhile, pressed twice, or left the air
  if (isContest && (!game || !mayMeet(running().word, word) || streamSdk.LinkMicIsInRoom())) {
    endContest(game);
    return;
  }
  const peer_id = info.userId;
  const details = { linktype: "bb_pk_gift", status: "start", from: "caller", peer_id, source };
  logLinkmic("mlLinkRequest", details, { page: TRACE_PAGE });

  void denyCall("linked");
  linkmic.clearLinkmicLayoutInfo();
  streamSdk.SetLinkMicType(LinkMicType.NULL);
  const mode =
    type === LinkMicType.BC ? LinkMicRoomMode.ANCHOR_FANS : LinkMicRoomMode.SIDE_BY_SIDED;
  const mixMode = streaming.linkmicLocalClientMixStream;
  const room = streamSdk.LinkMicInitRoom(type, mode, "1", mixMode, word);
  if (!room?.ret) {
    toast.error(`邀请失败，请重试：${textOf(room?.ret_code)}`);
    return;
  }
  if (info.roomNum) linkmic.singleLinkmicRoomInfo = info;
  else linkmic.singleLinkmicFansInfo = info;
  linkmic.updateLinkmicType(type);
  linkmic.linkmicPeerUserId = info.userId;
  linkmic.linkmicPkGameInfo = game;
  createLinkmicScene();
  prepareForCall();

  const nick = getAnchorNick();
  const record = {
    ...getOwnCallInfo(),
    avatarURL: avatarAddress(user.userId),
    game_support: "1",
    linkmicType: LINKMIC_TYPE_INFO[type].linkmicType,
    nick,
    nickName: nick,
    pyxo_version: localStore.get(StoreKey.INTERACT_MATERIAL_PYXO_VERSION),
    room_id: liveId,
    userId: user.userId,
    v: "1.0",
    ...(game && contestRecord(game)),
  };
  linkmic.setSeat(0, { info, index: 0, muted: false });
  const role = type === LinkMicType.BC ? LinkMicRole.FANS : LinkMicRole.ANCHOR;
  streamSdk.LinkMicInviteUser(info.pushUserId ?? info.userId, role, JSON.stringify(record), word);
}

async function createPkGame(
  { source, pkType = PkScoreType.AWARD, pkTheme = "" }: SingleCall,
  liveId: string,
): Promise<PkGame | undefined> {
  try {
    const { model } = await linkmicApi.createPk({
      ...(source !== undefined && { pkSource: source }),
      pkType,
      gameName: pkTheme,
      liveId,
    });
    const game = model?.bbLinkPkGameDTO;
    if (!game) console.log("[linkmic]createPKLinkmic pkInfo empty");
    return game;
  } catch (error) {
    toast.error(JSON.stringify(error));
    console.log("[linkmic]createPKLinkmic error:", error);
    return undefined;
  }
}

/** In the caller's record, under the names that other clients read. */
function contestRecord({ pkId, gameConfig, name, gameType }: PkGame) {
  return {
    pkId: Number(pkId),
    pkPreparigTime: Number(gameConfig?.prepareTime),
    pkTheme: name,
    pkTimeout: Number(gameConfig?.timeOut),
    pkType: Number(gameType),
  };
}

/** Invites a host into a seat of a room for several, which is opened for the first of them. */
export async function startMultiLinkmic(call: MultiCall): Promise<void> {
  const { number: word } = running().word;
  if (!mayInvite(call, LinkMicType.BB_MULTI)) return;
  if (!openRoomForSeveral(call, LinkMicType.BB_MULTI, word)) return;
  createLinkmicScene("multi_linkmic_scene");
  invite(call, word, {
    linkmicType: "BB",
    linkSubtype: LinkMicMultiMode.BB_MULTI,
    link_id: "",
  });
}

/** The same into a contest of several. */
export async function startMultiPkLinkmic(call: MultiCall): Promise<void> {
  if (!mayInvite(call, LinkMicType.BB_MULTI_PK)) return;
  const { streaming, linkmic } = rootStore();
  const { number: word } = running().word;
  try {
    if (!linkmic.linkageRoomId) {
      const { id } = await linkmicApi.createLinkageRoom({
        liveId: textOf(streaming.currentLiveDetail?.id),
        roomType: PkMode.MULTI_PK,
        createInfo: JSON.stringify({ clientConfig: call.entryInfo.config }),
      });
      if (!mayMeet(running().word, word)) return; // he has left the air meanwhile
      if (!id) throw new Error("[linkmic] 创建多人PK连麦房间失败");
      linkmic.setLinkmicRoomId(textOf(id));
    }
    if (!openRoomForSeveral(call, LinkMicType.BB_MULTI_PK, word)) return;
    createLinkmicScene("multi_pk_linkmic_scene");
    if (linkmic.linkmicPkStatus === undefined)
      setPkStatus(MULTI_PK, PkStatus.PkStatus_BeforePreparing);
    linkmic.keepSeat(call.targetIndex);
    const isInvited = invite(call, word, {
      linkmicType: "PK",
      linkSubtype: LinkMicMultiMode.BB_MULTI_PK,
      link_id: "",
      linkageRoomId: linkmic.linkageRoomId,
    });
    if (isInvited) linkmic.setSeat(call.targetIndex, { status: InviteState.INVITING });
  } catch (error) {
    toast.error(textOf((error as Error | undefined)?.message ?? error));
    rendererLogger.error("startMultiPkLinkmic error", error);
  }
}

/** Else the host reads what stands against the call. */
function mayInvite({ info }: MultiCall, type: LinkMicType): boolean {
  const details = { from: "caller", peer_id: info.userId };
  const where = { type, page: TRACE_PAGE };
  logLinkmic("mlLinkRequest", { ...details, status: "start" }, where);
  const refusal = refusalNow();
  if (!refusal) return true;
  toast.error(refusal);
  logLinkmic("mlLinkRequest", { ...details, status: "failed", fail_reason: refusal }, where);
  return false;
}

function openRoomForSeveral(
  { info, entryInfo }: MultiCall,
  type: typeof LinkMicType.BB_MULTI | typeof LinkMicType.BB_MULTI_PK,
  word: number,
): boolean {
  const { streaming, linkmic } = rootStore();
  if (!startedSdk().LinkMicIsInRoom()) {
    void denyCall("linked");
    linkmic.clearLinkmicLayoutInfo();
    startedSdk().SetLinkMicType(type === LinkMicType.BB_MULTI ? LinkMicType.NULL : type);
    const mixMode = streaming.linkmicLocalClientMixStream;
    const { MULTI_HOST } = LinkMicRoomMode;
    const room = startedSdk().LinkMicInitRoom(type, MULTI_HOST, entryInfo.config, mixMode, word);
    if (!room?.ret) {
      toast.error(`邀请失败，请重试：${textOf(room?.ret_code)}`);
      return false;
    }
    prepareForCall();
  }
  linkmic.multiLinkmicEntryInfo = entryInfo;
  linkmic.isMultiLinkmicHost = true;
  if (linkmic.linkmicType !== type) linkmic.updateLinkmicType(type);
  linkmic.linkmicPeerUserId = info.userId;
  return true;
}

/** Gives whether he is being called now. */
function invite({ info, targetIndex }: MultiCall, word: number, kind: object): boolean {
  const record = { ...getOwnCallInfo(), ...kind, roleMask: 2, toSeatNumber: targetIndex };
  const outcome = startedSdk().LinkMicInviteUser(
    info.pushUserId ?? info.userId,
    LinkMicRole.ANCHOR,
    JSON.stringify(record),
    word,
  );
  if (outcome?.ret_code === ALREADY_INVITED) {
    toast.error(`重复邀请${textOf(info.userNick)}`);
    return false;
  }
  if (!outcome?.ret) {
    toast.error(`邀请失败，请重试：${textOf(outcome?.ret_code)}`);
    return false;
  }
  rootStore().linkmic.setSeat(targetIndex, { info, index: targetIndex, muted: false });
  return true;
}
