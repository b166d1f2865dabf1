/*
 * Keeps the open requests in a map by id: `invoke-to` enters them, and a reply or the timer takes
 * them out through `#take`. One-way messages use the same search for the target but leave nothing
 * behind. `initMain` has to run before a window can use any of this, while `on` and `handle` put
 * further names behind the same prefix.
 */
import { nanoid } from "nanoid";

import { RELAY_PREFIX, REQUEST_TIMEOUT, type WindowRequest } from "#common/mainChannels.ts";
import type { Desktop, Messages, Sender } from "#platform/desktop/main/contract.ts";
import type { FindWindow } from "#shell/messages/envelopes.ts";

/**
 * Carries requests between windows: each has an id, ends with a reply or at its time limit, and the
 * asked window answers with `REPLY_TO`. Main's own named operations live behind the same prefix.
 */
export interface IpcMainServiceOptions {
  desktop: Pick<Desktop, "messages" | "windowById">;
  findWindow: FindWindow;
  ipcChannelPrefix?: string;
  /** Milliseconds. */
  timeout?: number;
}

/**
 * Both ends of the promise that the asking window waits for, with the timer that must stop once
 * one of them is used.
 */
interface PendingRequest {
  resolve(result: unknown): void;
  reject(error: unknown): void;
  timer: NodeJS.Timeout;
}

type Listener = (sender: Sender, ...args: unknown[]) => void;
type Handler = (sender: Sender, ...args: unknown[]) => unknown;

const NO_TARGET = "未找到对应的 WebContents";

export class IpcMainService {
  readonly #desktop: IpcMainServiceOptions["desktop"];
  readonly #messages: Messages;
  readonly #findWindow: FindWindow;
  readonly #prefix: string;
  readonly #timeout: number;
  /**
   * Entries leave through `#take` alone, so whichever comes first, reply or time limit, settles
   * the request and the other finds nothing.
   */
  readonly #pendingRequests = new Map<string, PendingRequest>();

  constructor({
    desktop,
    findWindow,
    ipcChannelPrefix = RELAY_PREFIX,
    timeout = REQUEST_TIMEOUT,
  }: IpcMainServiceOptions) {
    this.#desktop = desktop;
    this.#messages = desktop.messages;
    this.#findWindow = findWindow;
    this.#prefix = ipcChannelPrefix;
    this.#timeout = timeout;
  }

  /** Opens the four channels through which windows reach each other. */
  initMain(): void {
    this.handle("invoke-to", (sender, channel, options) =>
      this.#invoke(sender, String(channel), asOptions(options)),
    );
    this.on("reply-to", (_sender, requestId, result, error) => {
      const pending = this.#take(String(requestId));
      // Any falsy error, an empty string too, counts as success. A reply to an id that is unknown
      // or already settled has no effect.
      if (error) pending?.reject(error);
      else pending?.resolve(result);
    });
    this.on("send-to", (sender, channel, options) => {
      // Nobody waits for a one-way message, so a missing target can be reported here and nowhere
      // else.
      try {
        this.#send(sender, String(channel), asOptions(options));
      } catch (error) {
        console.error("[IpcMainService] handleSend error: ", error);
      }
    });
    this.handle("ensure-send-to", (sender, channel, options) => {
      try {
        this.#send(sender, String(channel), asOptions(options));
        // True means that a window was found and sent to, not that its page has acted on the
        // message.
        return true;
      } catch (error) {
        console.error("[IpcMainService] handleEnsureSend error: ", error);
        return false;
      }
    });
  }

  /** One-way messages to main under that name. */
  on(name: string, listener: Listener): () => void {
    return this.#messages.on(this.#channelOf(name), listener);
  }

  /** Calls to main under that name. */
  handle(name: string, handler: Handler): () => void {
    return this.#messages.handle(this.#channelOf(name), handler);
  }

  #channelOf(name: string): string {
    return `${this.#prefix}-${name}`;
  }

  #invoke(sender: Sender, channel: string, options: WindowRequest): Promise<unknown> {
    const { data, skipCheckWebContents = false } = options;
    // An empty id is replaced by a fresh one, whereas a time limit of 0 is kept as given.
    const requestId = options.requestId || nanoid();
    const timeout = options.timeout ?? this.#timeout;
    const target = this.#targetOf(options);
    // Thrown before an entry or a timer exists, so nothing is left to clear up. With
    // `skipCheckWebContents` the request stays open although nothing was sent; a reply then needs
    // the id, so the caller has to choose it and make it known.
    if (target === undefined && !skipCheckWebContents) throw new Error(NO_TARGET);
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        const message = `Request ${channel} timed out after ${timeout}ms`;
        this.#take(requestId)?.reject(new Error(message));
      }, timeout);
      // Entered before the message goes out, so that the reply finds its request.
      this.#pendingRequests.set(requestId, { resolve, reject, timer });
      if (target !== undefined)
        this.#desktop
          .windowById(target)
          ?.send(channel, data, { requestId, webContentsId: sender.id });
    });
  }

  #send(sender: Sender, channel: string, options: WindowRequest): void {
    const target = this.#targetOf(options);
    const window = target === undefined ? undefined : this.#desktop.windowById(target);
    if (!window) throw new Error(NO_TARGET);
    window.send(channel, options.data, { webContentsId: sender.id });
  }

  #targetOf({ webContentsId, windowParams }: WindowRequest): number | undefined {
    // An id goes before a search by type, and 0 counts as no id.
    if (webContentsId) return webContentsId;
    return windowParams && this.#findWindow(...windowParams)?.id;
  }

  /**
   * Finds, removes and stops the timer in one step, so that a request cannot be settled twice.
   * Clearing an undefined timer does nothing.
   */
  #take(requestId: string): PendingRequest | undefined {
    const pending = this.#pendingRequests.get(requestId);
    this.#pendingRequests.delete(requestId);
    clearTimeout(pending?.timer);
    return pending;
  }
}

/**
 * Pages may send anything, so what is not an object becomes empty options. `windowParams` is later
 * spread into arguments, which would throw for a value that cannot be iterated; anything but an
 * array is therefore dropped.
 */
function asOptions(value: unknown): WindowRequest {
  const options = typeof value === "object" && value !== null ? (value as WindowRequest) : {};
  const { windowParams, ...rest } = options;
  return Array.isArray(windowParams) ? { ...rest, windowParams } : rest;
}
