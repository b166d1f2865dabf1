import type { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { ANCHOR_TOPIC_PREFIX, type PushMessage } from "#gateway/protocol/pushMessage.ts";
import { safeJsonParse, textForLog } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { PushClient } from "#renderer/remote/liveMessages/pushClient.ts";

/** The page's subscriptions: the current live's topic, and the one of all hosts. */

/** What is done about a message, by its type. */
export type PushReactions = Readonly<
  Partial<Record<PushMessageType, (message: PushMessage) => unknown>>
>;

let liveTopicClient: PushClient | undefined;
let globalTopicClient: PushClient | undefined;

/**
 * One client follows the current live from topic to topic; the first call's reactions hold. Each time that it
 * begins to listen `catchUp` asks for what may have been said before.
 */
export async function subscribeLiveTopic(
  topic: string | undefined,
  reactions: PushReactions,
  catchUp: () => void,
): Promise<PushClient> {
  if (!topic) {
    rendererLogger.error("topicId获取失败");
    throw new Error("topicId获取失败");
  }
  if (liveTopicClient) {
    if (liveTopicClient.topic !== topic) liveTopicClient.resubscribe(topic);
    return liveTopicClient;
  }
  liveTopicClient = new PushClient(topic);
  liveTopicClient.events.on("p2pMessage", (message) => react(reactions, message));
  liveTopicClient.events.on("bizInfo", (message) => react(reactions, message));
  liveTopicClient.events.on("subscribed", catchUp);
  return liveTopicClient;
}

/** Only the first call has an effect. */
export function subscribeGlobalAnchorTopic(reactions: PushReactions): void {
  if (globalTopicClient) return;
  globalTopicClient = new PushClient(ANCHOR_TOPIC_PREFIX + settings.anchorTopic);
  globalTopicClient.events.on("p2pMessage", (message) => react(reactions, message));
}

/** When the page goes. */
export function unsubscribeAll(): void {
  liveTopicClient?.unSubscribe();
  globalTopicClient?.unSubscribe();
}

/** What has been done about messages: one can come by both topics, and each has reactions of its own. */
const known = new Set<string>();

/** One that cannot be read ends its own handling and no other's. */
function react(reactions: PushReactions, message: PushMessage): void {
  const { subType, messageId } = message.msgHeader;
  rendererLogger.info("[BeamMsg]message", subType, textForLog(message));
  const reaction = reactions[subType];
  if (!reaction) return;
  if (messageId) {
    const key = `${messageId} ${subType}`;
    if (known.has(key)) return;
    known.add(key);
  }
  try {
    reaction(message);
  } catch (error) {
    rendererLogger.error("[BeamMsg]message fail", subType, error);
  }
}

/** A record, or the text of one. */
export function dataOf({ msgData }: PushMessage): Record<string, unknown> {
  const data = typeof msgData === "string" ? safeJsonParse(msgData) : msgData;
  return (data ?? {}) as Record<string, unknown>;
}
