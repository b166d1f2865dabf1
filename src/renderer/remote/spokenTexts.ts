import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { LiveComment } from "#gateway/protocol/calls/liveRoom.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { MessageKind } from "#renderer/base/tables/liveRoom.ts";
import type { SpokenText } from "#windows/livePanels.ts";

/** Gifts and ranks are told among the comments; nobody has said them. */
const NOT_SAID = ["成为本场助力榜", "送出"];

/** What is to be read aloud of new comments, and who has come in; nothing while the voice is off. */
export async function spokenTexts(comments: unknown): Promise<SpokenText[]> {
  if (!Array.isArray(comments) || !isVoiceOn()) return [];
  return [...(await newcomers()), ...saidTexts(comments as Partial<LiveComment>[])];
}

const isVoiceOn = () =>
  localStore.isOn(StoreKey.ENABLE_AUDIO_PLAYOUT) && localStore.isOn(StoreKey.AUDIO_PLAYOUT_ENABLE);

/** The newest comments, asked for when only the viewers have changed. */
export async function publicTexts(): Promise<SpokenText[]> {
  const live = currentLive();
  if (!live || !isVoiceOn()) return [];
  try {
    const request = { type: "PUBLIC", topic: live.topic ?? "", excludeTypes: "" };
    const { comments = [] } = await liveRoomApi.fetchLatestComments(request);
    return saidTexts(comments);
  } catch (error) {
    rendererLogger.info("[CommentPage]no comments", error);
    return [];
  }
}

const currentLive = () => localStore.get(StoreKey.CURRENT_LIVE_DETAIL);

function saidTexts(comments: readonly Partial<LiveComment>[]): SpokenText[] {
  return comments.flatMap((comment) => {
    const { commentId, content = "", publisherId, jwNick, publisherNick, timestamp = 0 } = comment;
    const isSaid = !NOT_SAID.some((start) => content.startsWith(start));
    if (!commentId || !isSaid || textOf(publisherId) === appInfo.loginId) return [];
    const nickName = jwNick || publisherNick || "";
    return { messageId: commentId, nickName, content, type: MessageKind.COMMENT, timestamp };
  });
}

async function newcomers(): Promise<SpokenText[]> {
  const live = currentLive();
  if (!live) return [];
  const order = { orderMode: "stepInTimeMills", filterMode: "none" };
  const request = { liveId: live.id, topic: live.topic ?? "", ...order };
  const { baseOnlineUserDataList: users = [] } = await liveRoomApi
    .fetchUserList(request)
    .catch((error: unknown) => {
      rendererLogger.info("[CommentPage]no users", error);
      return { baseOnlineUserDataList: [] };
    });
  return enteringTexts(users);
}

interface Viewer {
  userNickname?: string;
  simpleUserEventData?: { id?: string; type?: string; text?: string; time?: unknown };
}

export function enteringTexts(users: unknown): SpokenText[] {
  if (!Array.isArray(users) || !isVoiceOn()) return [];
  return (users as Viewer[]).flatMap(({ userNickname = "", simpleUserEventData: event }) =>
    event?.id && event.type === "enter"
      ? {
          messageId: event.id,
          nickName: userNickname,
          content: event.text ?? "",
          type: MessageKind.ENTER,
          timestamp: Number(event.time) || 0,
        }
      : [],
  );
}
