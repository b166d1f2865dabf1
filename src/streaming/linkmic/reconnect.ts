/*
 * Offers the host a way back into a call that was still open when the program ended. An unfinished
 * contest is looked for first, and the last channel only if that search did not settle the matter.
 * Both ways end in a "returns" event carrying a room record, not in a join. The join is goBack,
 * which takes a room with the same fields, asks the engine to reconnect and fills the store only
 * if that worked. Answers from the service are used only while the holds check, taken before the
 * request, still passes.
 */
import { DialogResult } from "#common/dialogResult.ts";
import {
  LinkMicRole,
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
  PkStatus,
} from "#common/linkmic.ts";
import type { MultiLinkEntry } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { MultiAnchors } from "#gateway/protocol/calls/linkMic.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { ownRecord } from "#streaming/linkmic/callRecord.ts";
import { callHappened } from "#streaming/linkmic/calls.ts";
import type { KeptRoom } from "#streaming/linkmic/callStep.ts";
import { followMultiPk, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { LinkMicMultiMode } from "#streaming/state/callStates.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** After a new start of the program, once the host is on the air again: is there a call to go on with? */
export async function offerToGoOn(): Promise<void> {
  const { streaming } = rootStore();
  if (startedEngine().LinkMicIsInRoom()) return; // it has outlived the engine
  const channelId = localStore.get(StoreKey.LINK_MIC_LAST_CHANNELID);
  const wasAsked = await checkReconnectMultiPkLinkmic();
  // A host who was asked about a contest is not asked a second time about a room, even if he said
  // no.
  if (wasAsked || !streaming.hotStreamIsMain || !channelId) return;
  const holds = untilHeSaysElse();
  try {
    const anchors = await linkmicApi.queryMultiAnchors({ channelId });
    if (holds()) await reconnectMultiLinkmic(anchors);
  } catch (error) {
    rendererLogger.info("[Linkmic]last channel", error);
  }
}

/** A contest of several that is not over. Gives whether the host was asked. */
export async function checkReconnectMultiPkLinkmic(): Promise<boolean> {
  const { streaming, user } = rootStore();
  // Here false means that no contest was found or looked for, which lets offerToGoOn try the last
  // channel.
  if (startedEngine().LinkMicIsInRoom() || (streaming.hotStreamInfo && !streaming.hotStreamIsMain))
    return false;
  const holds = untilHeSaysElse();
  try {
    const { linkageInfo = {} } = await linkmicApi.queryLinkageGame({
      gameType: MULTI_PK,
      userType: LinkMicRole.ANCHOR,
      isRejoin: true,
    });
    const { linkageRoomId = "", reconnectable = false, channelId = "" } = linkageInfo;
    const { userList = [], clientConfig: config = "" } = linkageInfo;
    if (!holds()) return true; // he is asked when he comes on the air again
    if (!linkageRoomId || !isSameString(reconnectable, true) || !channelId) return false;
    // A refusal still gives true, because he was asked.
    if (!(await wantsToGoOn("检测到有未结束的多人PK连麦，要继续连麦么？"))) return true;
    // Without an entry of his own in the list his role is unknown, so nothing is rejoined.
    const own = userList.find(({ userId }) => isSameString(userId, user.userId));
    if (!own) return true;
    const isHost = isSameString(own.host, true);
    const record = {
      ...returningRecord(),
      linkmicType: LINKMIC_TYPE_INFO[LinkMicType.BB_MULTI_PK].linkmicType,
      linkSubtype: LinkMicType.BB_MULTI_PK,
      roleMask: isHost ? 2 : 1,
    };
    // The contest room goes along beside the channel; a plain room for several has none.
    const room = { channel: channelId, contestRoom: linkageRoomId, record, isHost, config };
    callHappened({ what: "returns", room: { ...room, type: LinkMicType.BB_MULTI_PK } });
    return true;
  } catch (error) {
    rendererLogger.error("checkReconnectMultiPkLinkmic error", error);
    return false;
  }
}

/** A room for several that this host had opened. */
async function reconnectMultiLinkmic({ channelId, anchors = [], self }: MultiAnchors) {
  rendererLogger.info("[Linkmic] last channel info", channelId, anchors.length);
  // Only the one who was host gets the offer; a channel with no anchors left is not worth going
  // back to.
  if (!channelId || anchors.length === 0 || !isSameString(self?.host, true)) return;
  if (!(await wantsToGoOn("检测到有未结束的多人连麦活动，要继续连麦么？"))) return;
  const record = {
    ...returningRecord(),
    linkmicType: LINKMIC_TYPE_INFO[LinkMicType.BB_MULTI].linkmicType,
    linkSubtype: LinkMicMultiMode.BB_MULTI,
    roleMask: 2,
  };
  const config = textOf(self?.data?.entryInfo?.config);
  const room = { channel: channelId, type: LinkMicType.BB_MULTI, record, isHost: true, config };
  callHappened({ what: "returns", room });
}

/**
 * The question is tied to onAir.isWanted, and any answer other than confirm means no.
 */
async function wantsToGoOn(content: string): Promise<boolean> {
  const question = {
    closable: false,
    content,
    showCancel: true,
    cancelText: "取消",
    okText: "重新连接",
  };
  const answer = await confirmInLive(question, () => onAir.isWanted);
  return answer === DialogResult.confirm;
}

/**
 * Fields common to both ways back. The two values below replace those of ownRecord, and the
 * callers add type and role on top.
 */
const returningRecord = () => ({
  ...ownRecord(),
  link_id: "",
  tracksMask: LinkMicTrackMode.VOICE_VIDEO,
});

/**
 * Rejoins a kept room. The word is handed on to the engine unchanged.
 */
export function goBack(room: KeptRoom, word: number): void {
  const { streaming, linkmic } = rootStore();
  const { channel, type, record, isHost, config, contestRoom } = room;
  const isContest = type === LinkMicType.BB_MULTI_PK;
  // For a contest the engine learns the type before it reconnects.
  if (isContest) startedEngine().SetLinkMicType(type);
  const outcome = startedEngine().LinkMicReconnectRoom(
    channel,
    JSON.stringify(record),
    type,
    LinkMicRoomMode.MULTI_HOST,
    isHost,
    config,
    streaming.linkmicLocalClientMixStream,
    word,
  );
  if (!isSameString(outcome?.ret, true)) {
    // The type is taken back and the store is left untouched, so a failed return does not look
    // like a call.
    startedEngine().SetLinkMicType(LinkMicType.NULL);
    return;
  }
  // A config that cannot be parsed becomes an empty object; the raw text is kept beside it.
  const parsedConfig = (safeJsonParse(config) ?? {}) as MultiLinkEntry["parsedConfig"];
  const entry = { name: "", icon: "", config, parsedConfig };
  // The store is filled before the contest steps below, since followMultiPk reads its room id from
  // there.
  linkmic.note({ entry, isHost, contestRoom });
  linkmic.updateLinkmicType(type);
  updateAudioPlayoutLinkmicStatus(true);
  if (!isContest) return;
  // A returning contest starts from the state in which openLinkmicList still lets the host invite;
  // the polling then follows its progress.
  setPkStatus(MULTI_PK, PkStatus.PkStatus_BeforePreparing);
  followMultiPk();
}
