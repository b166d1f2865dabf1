import { settings } from "#common/config/settings.ts";
import { keyApi } from "#gateway/client/api/keyApi.ts";
import type {
  PushEvent,
  PushMessage,
  PushReply,
  PushRequest,
} from "#gateway/protocol/pushMessage.ts";
import { createEventBus } from "#renderer/base/eventBus.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/**
 * One subscription to the service's push messages: a topic at a time. A lost connection is opened and
 * subscribed anew until the client is ended.
 */
export class PushClient {
  readonly events = createEventBus<Record<PushEvent, (message: PushMessage) => void>>();
  #topic: string;
  #socket: WebSocket | undefined;
  #ended = false;
  #failures = 0;

  constructor(topic: string) {
    this.#topic = topic;
    this.#connect();
  }

  get topic(): string {
    return this.#topic;
  }

  resubscribe(topic: string): void {
    this.#send({ type: "unsubscribe", topic: this.#topic });
    this.#topic = topic;
    void this.#subscribe();
  }

  unSubscribe(): void {
    this.#ended = true;
    this.#socket?.close();
  }

  #connect(): void {
    if (this.#ended) return;
    const socket = new WebSocket(settings.pushAddress);
    this.#socket = socket;
    socket.addEventListener("open", () => void this.#subscribe());
    socket.addEventListener("message", ({ data }) => this.#receive(JSON.parse(String(data))));
    socket.addEventListener("close", () => {
      // 1, 2, 4 ... at most 30 seconds
      const wait = Math.min(30, 2 ** this.#failures++) * 1000;
      setTimeout(() => this.#connect(), wait);
    });
  }

  async #subscribe(): Promise<void> {
    const topic = this.#topic;
    try {
      const { result } = await keyApi.fetchPushToken({
        appKey: `H5_${settings.clientAppKey}`,
      });
      if (topic === this.#topic) this.#send({ type: "subscribe", topic, token: result });
    } catch (error) {
      rendererLogger.info("[BeamMsg]token fail", error);
      this.#socket?.close(); // tried again with the next connection
    }
  }

  #receive(reply: PushReply): void {
    if (reply.topic !== this.#topic) return; // on its way when the topic changed
    if (reply.type === "subscribed") this.#failures = 0;
    else if (reply.type === "refused") rendererLogger.info("[BeamMsg]refused", reply.reason);
    else this.events.emit(reply.event, reply.message);
  }

  #send(request: PushRequest): void {
    if (this.#socket?.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(request));
  }
}
