import { PushMessageType } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { ANCHOR_TOPIC_PREFIX, type PushMessage } from "#gateway/protocol/pushMessage.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  dispatchAnchorMessage,
  dispatchLiveMessage,
} from "#renderer/remote/liveMessages/dispatch.ts";
import { PushClient } from "#renderer/remote/liveMessages/pushClient.ts";

/** The page's subscriptions: the current live's topic, and the one of all hosts. */

let liveTopicClient: PushClient | undefined;
let globalTopicClient: PushClient | undefined;

/** One client follows the current live from topic to topic. */
export async function subscribeLiveTopic(topic: string | undefined): Promise<PushClient> {
  if (!topic) {
    rendererLogger.error("topicId获取失败");
    throw new Error("topicId获取失败");
  }
  if (liveTopicClient) {
    if (liveTopicClient.topic !== topic) liveTopicClient.resubscribe(topic);
    return liveTopicClient;
  }
  liveTopicClient = new PushClient(topic);
  liveTopicClient.events.on("p2pMessage", dispatchLiveMessage);
  liveTopicClient.events.on("bizInfo", dispatchLiveMessage);
  return liveTopicClient;
}

export type AnchorCallbacks = Partial<Record<PushMessageType, (data?: unknown) => void>>;

/** Only the first call has an effect. */
export function subscribeGlobalAnchorTopic(callbacks: AnchorCallbacks): void {
  if (globalTopicClient) return;
  globalTopicClient = new PushClient(ANCHOR_TOPIC_PREFIX + settings.anchorTopic);
  globalTopicClient.events.on("p2pMessage", (message: PushMessage) => {
    const { subType } = message.msgHeader;
    callbacks[subType]?.(message.msgData);
    dispatchAnchorMessage(message);
  });
}

/** When the page goes. */
export function unsubscribeAll(): void {
  liveTopicClient?.unSubscribe();
  globalTopicClient?.unSubscribe();
}
