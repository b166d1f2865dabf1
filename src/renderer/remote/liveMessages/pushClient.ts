import { settings } from "#common/settings.ts";
import { keyApi } from "#gateway/client/api/keyApi.ts";
import type {
  PushEvent,
  PushMessage,
  PushReply,
  PushRequest,
} from "#gateway/protocol/pushMessage.ts";
import { createEventBus } from "#renderer/base/eventBus.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** A word from the service at least this often, and a lost line is noticed after two of them. */
const SIGN_OF_LIFE = 30_000;

/**
 * One subscription to the service's push messages: a topic at a time. A lost connection is opened and
 * subscribed anew until the client is ended, and so is one that the service refuses.
 */
export class PushClient {
  readonly events = createEventBus<
    Record<PushEvent, (message: PushMessage) => void> & {
      /** What was sent to the topic before it is lost. */
      subscribed: () => void;
    }
  >();
  #topic: string;
  #socket: WebSocket | undefined;
  #ended = false;
  #failures = 0;
  #heard = 0;
  readonly #pulse: ReturnType<typeof setInterval>;

  constructor(topic: string) {
    this.#topic = topic;
    this.#pulse = setInterval(() => this.#askForLife(), SIGN_OF_LIFE);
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
    clearInterval(this.#pulse);
    this.#socket?.close();
  }

  #connect(): void {
    if (this.#ended) return;
    const socket = new WebSocket(settings.pushAddress);
    this.#socket = socket;
    this.#heard = performance.now();
    socket.addEventListener("open", () => void this.#subscribe());
    socket.addEventListener("message", ({ data }) => {
      this.#heard = performance.now();
      this.#receive(JSON.parse(String(data)));
    });
    socket.addEventListener("close", () => this.#lose(socket));
  }

  /** A dead line may take minutes to close: the next one does not wait for it. */
  #lose(socket: WebSocket): void {
    if (socket !== this.#socket) return;
    this.#socket = undefined;
    socket.close();
    setTimeout(() => this.#connect(), this.#nextWait());
  }

  /** 1, 2, 4 ... at most 30 seconds. */
  #nextWait(): number {
    return Math.min(30, 2 ** this.#failures++) * 1000;
  }

  #askForLife(): void {
    const socket = this.#socket;
    if (socket && performance.now() - this.#heard > 1.5 * SIGN_OF_LIFE) {
      rendererLogger.info("[BeamMsg]silent line");
      this.#lose(socket);
    } else this.#send({ type: "alive", topic: this.#topic });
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
    if (reply.type === "subscribed") {
      this.#failures = 0;
      this.events.emit("subscribed");
    } else if (reply.type === "refused") {
      rendererLogger.info("[BeamMsg]refused", reply.reason);
      setTimeout(() => {
        if (reply.topic === this.#topic) void this.#subscribe(); // with a new token
      }, this.#nextWait());
    } else if (reply.type === "message") this.events.emit(reply.event, reply.message);
  }

  #send(request: PushRequest): void {
    if (this.#socket?.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(request));
  }
}
