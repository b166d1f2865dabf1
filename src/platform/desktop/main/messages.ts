/*
 * Routes messages from pages by channel name: one-way messages go to every listener of the
 * channel, calls to its single handler, and broadcasts out to the pages. Listeners and handlers
 * are kept apart, so one channel may have both. Registering returns the function that ends it.
 */
import type { OpenStoreFile } from "#common/storeFile.ts";
import type { Messages, Sender } from "#platform/desktop/main/contract.ts";

type Listener = (sender: Sender, ...args: unknown[]) => void;
type Handler = (sender: Sender, ...args: unknown[]) => unknown;

/** Who listens to which channel, and who answers on it. */
export class MessageTable implements Messages {
  readonly openStore: OpenStoreFile;
  readonly #pages: () => Iterable<{ send(channel: string, ...args: unknown[]): void }>;
  readonly #onProblem: (what: string, error: unknown) => void;
  readonly #listeners = new Map<string, Set<Listener>>();
  readonly #handlers = new Map<string, Handler>();

  constructor(options: {
    openStore: OpenStoreFile;
    pages: () => Iterable<{ send(channel: string, ...args: unknown[]): void }>;
    onProblem: (what: string, error: unknown) => void;
  }) {
    this.openStore = options.openStore;
    this.#pages = options.pages;
    this.#onProblem = options.onProblem;
  }

  /**
   * Listeners form a set: the same function added twice to a channel is called once, and the first
   * end removes it.
   */
  on(channel: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners);
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  handle(channel: string, handler: Handler): () => void {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" is answered already`);
    this.#handlers.set(channel, handler);
    return () => {
      // An end called late, or twice, must not remove a handler that has taken the channel since.
      if (this.#handlers.get(channel) === handler) this.#handlers.delete(channel);
    };
  }

  broadcast(channel: string, ...args: unknown[]): void {
    // The pages are asked for at each broadcast, so the list is as new as the caller makes it.
    for (const page of this.#pages()) page.send(channel, ...args);
  }

  heard(sender: Sender, channel: string, args: unknown[]): void {
    for (const listener of this.#listeners.get(channel) ?? []) {
      try {
        listener(sender, ...args);
      } catch (error) {
        this.#onProblem(`a message on "${channel}"`, error); // the others still hear it
      }
    }
  }

  /**
   * What is thrown here, or by the handler, goes to the caller; onProblem hears only of listeners.
   */
  answer(sender: Sender, channel: string, args: unknown[]): unknown {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`nobody answers "${channel}"`);
    return handler(sender, ...args);
  }
}
