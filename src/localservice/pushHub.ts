import type { Server } from "node:http";

import { WebSocketServer, type WebSocket } from "ws";

import type {
  PushEvent,
  PushMessage,
  PushReply,
  PushRequest,
} from "#gateway/protocol/pushMessage.ts";
import type { Seals } from "#localservice/seals.ts";

const TOKEN_SECONDS = 3600;

/** Sends messages to the clients that follow a topic. */
export class PushHub {
  readonly #seals: Seals;
  readonly #followers = new Map<WebSocket, Set<string>>();
  readonly #mayFollow: (accountId: string, topic: string) => boolean;
  readonly #onSent: (topic: string, message: PushMessage) => void;

  constructor(
    seals: Seals,
    mayFollow: (accountId: string, topic: string) => boolean,
    /** Also when nobody follows the topic. */
    onSent: (topic: string, message: PushMessage) => void,
  ) {
    this.#seals = seals;
    this.#mayFollow = mayFollow;
    this.#onSent = onSent;
  }

  tokenFor(accountId: string): string {
    return this.#seals.ticket("push", { accountId }, TOKEN_SECONDS);
  }

  /** How many clients follow each topic. */
  get topics(): Record<string, number> {
    const topics: Record<string, number> = {};
    for (const followed of this.#followers.values())
      for (const topic of followed) topics[topic] = (topics[topic] ?? 0) + 1;
    return topics;
  }

  /** The number of clients that the message was sent to. */
  send(topic: string, message: PushMessage, event: PushEvent = "p2pMessage"): number {
    this.#onSent(topic, message);
    let count = 0;
    for (const [socket, topics] of this.#followers)
      if (topics.has(topic)) {
        reply(socket, { type: "message", topic, event, message });
        count++;
      }
    return count;
  }

  /** Takes the WebSockets that are opened under the host's name; others are left to others. */
  listen(server: Server, host: string): void {
    const sockets = new WebSocketServer({ noServer: true, maxPayload: 65_536 });
    server.on("upgrade", (request, socket, head) => {
      if (request.headers.host === host)
        sockets.handleUpgrade(request, socket, head, (opened) => this.#take(opened));
    });
  }

  close(): void {
    for (const socket of this.#followers.keys()) socket.close(1001);
  }

  #take(socket: WebSocket): void {
    const topics = new Set<string>();
    this.#followers.set(socket, topics);
    socket.on("close", () => this.#followers.delete(socket));
    socket.on("error", () => socket.terminate());
    socket.on("message", (data) => {
      const request = requestIn((data as Buffer).toString());
      if (!request) return socket.close(1003);
      const { topic } = request;
      if (request.type === "unsubscribe") return void topics.delete(topic);
      if (request.type === "alive") return reply(socket, { type: "alive", topic });
      const login = this.#seals.open("push", request.token);
      if (!login) return reply(socket, { type: "refused", topic, reason: "令牌无效" });
      if (!this.#mayFollow(login.accountId, topic))
        return reply(socket, { type: "refused", topic, reason: "没有权限" });
      topics.add(topic);
      return reply(socket, { type: "subscribed", topic });
    });
  }
}

function reply(socket: WebSocket, message: PushReply): void {
  socket.send(JSON.stringify(message));
}

function requestIn(text: string): PushRequest | undefined {
  try {
    const request = JSON.parse(text) as Partial<PushRequest> | null;
    const known = ["subscribe", "unsubscribe", "alive"].includes(request?.type ?? "");
    return known && request && typeof request.topic === "string"
      ? (request as PushRequest)
      : undefined;
  } catch {
    return undefined;
  }
}
