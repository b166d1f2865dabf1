import type { PushMessageType } from "#common/live.ts";

/**
 * Push messages travel over one WebSocket a client, as JSON texts: the records below, in both directions.
 * A client subscribes to topics one by one, each with the token of `fetchPushToken`; the service answers
 * each time with "subscribed" or "refused" and from then on sends what is published to the topic. The
 * service never closes a healthy connection; a closed one is opened and subscribed anew by the client. A
 * client asks for a sign of life from time to time: a line can die without a word.
 */
export type PushRequest =
  | { type: "subscribe"; topic: string; token: string }
  | { type: "unsubscribe"; topic: string }
  | { type: "alive"; topic: string };

export type PushReply =
  | { type: "subscribed"; topic: string }
  | { type: "refused"; topic: string; reason: string }
  | { type: "alive"; topic: string }
  | { type: "message"; topic: string; event: PushEvent; message: PushMessage };

/** The two kinds by which listeners tell messages apart. */
export type PushEvent = "p2pMessage" | "bizInfo";

export interface PushMessage {
  msgHeader: { subType: PushMessageType; extParams?: Record<string, unknown>; messageId?: string };
  /** A record, or the JSON text of one. */
  msgData: unknown;
}

/** Everything that concerns all hosts; followed by the setting `anchorTopic`. */
export const ANCHOR_TOPIC_PREFIX = "ANCHOR-TOTAL-";
