/*
 * Carries the host's own calls from the choice to the invitation. The start functions report
 * "chosen"; prepareCall has the service make what the call needs and reports "prepared";
 * callSomebody then opens the engine's room if necessary and invites. The stages are joined
 * through callHappened and do not call each other. Whether a choice has a place decides the path
 * at each stage: with one it is a seat in a room for several, without one a call to a single
 * person.
 */
import type { PkGame } from "#common/contests.ts";
import {
  type ChosenPeer,
  LinkMicRole,
  LinkMicRoomMode,
  LinkMicType,
  type MultiLinkEntry,
  PkScoreType,
  PkStatus,
  InviteState,
} from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { getAnchorNick, getOwnCallInfo } from "#streaming/linkmic/callRecord.ts";
import { callHappened } from "#streaming/linkmic/calls.ts";
import type { Choice, Made, Wish } from "#streaming/linkmic/callStep.ts";
import { createLinkmicScene } from "#streaming/linkmic/guestScene.ts";
import { MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { logLinkmic, TRACE_PAGE } from "#streaming/linkmic/usageEvents.ts";
import { LinkMicMultiMode, PkMode } from "#streaming/state/callStates.ts";
import { reportContest } from "#streaming/state/contestReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/**
 * The targetIndex is both the seat in the store and the toSeatNumber that the invited host
 * receives.
 */
export interface MultiCall {
  info: ChosenPeer;
  targetIndex: number;
  entryInfo: MultiLinkEntry;
}

/** What the engine says of an invitation that it has sent already. */
const ALREADY_INVITED = 1;
const ON_RESERVE_DEVICE =
  "当前在使用备路设备进行连麦，连麦成功后观众仍然无法看到连麦画面，建议更换到主路设备进行连麦。";

/** Calls one host or viewer, or asks a host for a contest. */
export const startSingleLinkmic = (choice: Omit<Choice, "place">): void =>
  callHappened({ what: "chosen", choice });

/** Invites a host into a seat of a room for several, which is opened for the first of them. */
export const startMultiLinkmic = (call: MultiCall): void => choose(LinkMicType.BB_MULTI, call);

/** The same into a contest of several. */
export const startMultiPkLinkmic = (call: MultiCall): void => choose(LinkMicType.BB_MULTI_PK, call);

/**
 * What is left beside info becomes the place, and later stages tell a call for several by its
 * presence. The start is logged here, before anything can refuse it.
 */
function choose(type: LinkMicType, { info, ...place }: MultiCall): void {
  logLinkmic("mlLinkRequest", { ...aboutCall(info), status: "start" }, { type, page: TRACE_PAGE });
  callHappened({ what: "chosen", choice: { type, info, place } });
}

const aboutCall = ({ userId }: ChosenPeer) => ({ from: "caller", peer_id: userId });

export function reportRefusal({ type, info, place }: Choice, fail_reason: string): void {
  // A call without a place logs its start in callSomebody, so one refused earlier has no start
  // that a failure could belong to.
  if (!place) return;
  const details = { ...aboutCall(info), status: "failed", fail_reason };
  logLinkmic("mlLinkRequest", details, { type, page: TRACE_PAGE });
}

/** The service makes a contest of two, or a room for contests of several. */
export async function prepareCall(choice: Choice, wish: Wish): Promise<void> {
  const made = await (choice.place
    ? openContestRoom(choice.place.entryInfo)
    : createPkGame(choice));
  // Reported after a failure too: both makers catch their errors and give undefined, and the next
  // step has to learn of that.
  callHappened({ what: "prepared", choice, wish, made });
}

const currentLive = () => textOf(rootStore().streaming.currentLiveDetail?.id);

/**
 * An answer without a contest is logged, an error is also shown to the host, and both give
 * undefined.
 */
async function createPkGame(choice: Choice): Promise<Made | undefined> {
  const { source, pkType = PkScoreType.AWARD, pkTheme = "" } = choice;
  try {
    const { model } = await linkmicApi.createPk({
      ...(source !== undefined && { pkSource: source }),
      pkType,
      gameName: pkTheme,
      liveId: currentLive(),
    });
    const contest = model?.bbLinkPkGameDTO;
    if (contest) return { contest };
    console.log("[linkmic]createPKLinkmic pkInfo empty");
  } catch (error) {
    toast.error(JSON.stringify(error));
    console.log("[linkmic]createPKLinkmic error:", error);
  }
  return undefined;
}

/** Whoever is chosen while it is made comes into the same one. */
let opening: Promise<Made | undefined> | undefined;

/**
 * If seats 1 and 2 are chosen while the first request is under way, both wait for the same promise
 * and get the same room id; the second entryInfo is not used. Once it settles the promise is
 * dropped, so a later choice asks the service anew.
 */
function openContestRoom(entryInfo: MultiLinkEntry): Promise<Made | undefined> {
  opening ??= makeContestRoom(entryInfo).finally(() => {
    opening = undefined;
  });
  return opening;
}

async function makeContestRoom({ config }: MultiLinkEntry): Promise<Made | undefined> {
  try {
    const { id } = await linkmicApi.createLinkageRoom({
      liveId: currentLive(),
      roomType: PkMode.MULTI_PK,
      createInfo: JSON.stringify({ clientConfig: config }),
    });
    // Thrown into the catch below, so a missing id is shown and logged like a failed request.
    if (!id) throw new Error("[linkmic] 创建多人PK连麦房间失败");
    return { contestRoom: textOf(id) };
  } catch (error) {
    toast.error(textOf((error as Error | undefined)?.message ?? error));
    rendererLogger.error("startMultiPkLinkmic error", error);
    return undefined;
  }
}

/** Into the room, which is opened for the first one. */
export function callSomebody(choice: Choice, word: number, made: Made | undefined): void {
  const { linkmic } = rootStore();
  const { type, info, place, source } = choice;
  const contest = made && "contest" in made ? made.contest : undefined;
  if (!place) {
    const details = { ...aboutCall(info), linktype: "bb_pk_gift", status: "start", source };
    logLinkmic("mlLinkRequest", details, { page: TRACE_PAGE });
  }
  // A room for several may be open from an earlier guest. A call to one person skips this question
  // and opens its room every time.
  const isOpen = place && startedEngine().LinkMicIsInRoom();
  if (!isOpen && !openRoom(choice, word)) {
    // The service has made the contest already, so it must hear of its end when there is no room
    // to hold it in.
    if (contest) reportContest(linkmic, { what: "end", pkId: contest.pkId });
    return;
  }
  // Noted once the room is open, so a failed opening leaves neither a peer nor an entry behind.
  linkmic.note({ peer: info.userId, ...(place && { entry: place.entryInfo, isHost: true }) });
  // Must precede inviteToSeat, which puts the room id into the invitation.
  if (made && "contestRoom" in made) linkmic.setLinkmicRoomId(made.contestRoom);
  if (linkmic.linkmicType !== type) linkmic.updateLinkmicType(type);
  if (place) inviteToSeat(type, { info, ...place }, word);
  else inviteOne(choice, word, contest);
}

function openRoom({ type, place }: Choice, word: number): boolean {
  const { streaming, linkmic } = rootStore();
  const { ANCHOR_FANS, SIDE_BY_SIDED, MULTI_HOST } = LinkMicRoomMode;
  // A place gives MULTI_HOST whatever the type; without one, BC gives ANCHOR_FANS and the rest
  // SIDE_BY_SIDED.
  const mode = place ? MULTI_HOST : type === LinkMicType.BC ? ANCHOR_FANS : SIDE_BY_SIDED;
  linkmic.clearLinkmicLayoutInfo();
  // Told to the engine before the room is made. Only a contest of several goes in under its own
  // type.
  startedEngine().SetLinkMicType(type === LinkMicType.BB_MULTI_PK ? type : LinkMicType.NULL);
  const config = place?.entryInfo.config ?? "1";
  const mixMode = streaming.linkmicLocalClientMixStream;
  const room = startedEngine().LinkMicInitRoom(type, mode, config, mixMode, word);
  // No answer at all counts as a failure like a false ret, and callSomebody then stops before it
  // notes or invites.
  if (!room?.ret) {
    toast.error(`邀请失败，请重试：${textOf(room?.ret_code)}`);
    return false;
  }
  // viewers' messages are not read aloud during a call, and a reserve device is seen by nobody
  updateAudioPlayoutLinkmicStatus(true);
  if (!streaming.hotStreamIsMain) toast.error(ON_RESERVE_DEVICE);
  return true;
}

function inviteOne({ type, info }: Choice, word: number, contest: PkGame | undefined): void {
  const { linkmic, user } = rootStore();
  linkmic.note({ contest });
  createLinkmicScene();
  const nick = getAnchorNick();
  // The contest's fields come last, so they win over a field of the same name, and a plain call
  // goes without them.
  const record = {
    ...getOwnCallInfo(),
    avatarURL: avatarAddress(user.userId),
    game_support: "1",
    linkmicType: LINKMIC_TYPE_INFO[type].linkmicType,
    nick,
    nickName: nick,
    pyxo_version: localStore.get(StoreKey.INTERACT_MATERIAL_PYXO_VERSION),
    room_id: currentLive(),
    userId: user.userId,
    v: "1.0",
    ...(contest && contestRecord(contest)),
  };
  // He is seated before the invitation goes out, because the reactions to a timeout or a failure
  // look for him by his seat.
  linkmic.setSeat(0, { info, muted: false });
  const role = type === LinkMicType.BC ? LinkMicRole.FANS : LinkMicRole.ANCHOR;
  const whom = info.pushUserId ?? info.userId;
  startedEngine().LinkMicInviteUser(whom, role, JSON.stringify(record), word);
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

function inviteToSeat(type: LinkMicType, { info, targetIndex }: MultiCall, word: number): void {
  const { linkmic } = rootStore();
  const isContest = type === LinkMicType.BB_MULTI_PK;
  createLinkmicScene(isContest ? "multi_pk_linkmic_scene" : "multi_linkmic_scene");
  // Set for the first guest alone; an invitation during a contest must not put its status back to
  // the beginning.
  if (isContest && linkmic.linkmicPkStatus === undefined)
    setPkStatus(MULTI_PK, PkStatus.PkStatus_BeforePreparing);
  const kind = isContest
    ? {
        linkmicType: "PK",
        linkSubtype: LinkMicMultiMode.BB_MULTI_PK,
        linkageRoomId: linkmic.linkageRoomId,
      }
    : { linkmicType: "BB", linkSubtype: LinkMicMultiMode.BB_MULTI };
  const record = {
    ...getOwnCallInfo(),
    ...kind,
    link_id: "",
    roleMask: 2,
    toSeatNumber: targetIndex,
  };
  // The seat is kept before the engine is asked and filled with the guest after a good answer.
  linkmic.keepSeat(targetIndex);
  const outcome = startedEngine().LinkMicInviteUser(
    info.pushUserId ?? info.userId,
    LinkMicRole.ANCHOR,
    JSON.stringify(record),
    word,
  );
  // Checked ahead of ret, so a repeated invitation gets its own message whatever ret says.
  if (outcome?.ret_code === ALREADY_INVITED) toast.error(`重复邀请${textOf(info.userNick)}`);
  else if (!outcome?.ret) toast.error(`邀请失败，请重试：${textOf(outcome?.ret_code)}`);
  else {
    // A contest seat stays INVITING until REMOTE_ACCEPT arrives; in other rooms for several it
    // carries no such state.
    const status = isContest ? InviteState.INVITING : InviteState.NULL;
    linkmic.setSeat(targetIndex, { info, muted: false, status });
  }
}
