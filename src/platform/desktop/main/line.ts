import { decode, encode } from "#platform/desktop/codec.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import {
  BINDING,
  type BlockingAnswer,
  type BlockingCall,
  type FromPage,
  RECEIVER,
  type ToPage,
} from "#platform/desktop/protocol.ts";

/**
 * The messages of one page: ordered both ways, blocking calls and store changes included. Only the
 * page's own top document at our address is heard. What is sent before a document has said hello
 * waits for it; a reloaded document starts with an empty line.
 *
 * Once the answer for the next document is there, the browser drops what the present one still says. A
 * blocking call would then wait for messages that never come, and the next document for its end.
 */
export interface LineOwner {
  /** A one-way message, or a call whose answer goes back. */
  heard(channel: string, args: unknown[]): void;
  answer(channel: string, args: unknown[]): unknown;
  /** A document has begun to run: what it is sent now reaches it before it draws. */
  entered?(): void;
  /** The document is gone: reloaded, crashed or closed. */
  left(document: string): void;
}

/** What was under way when the next document's answer came is in by then. */
const LOST_AFTER = 500;

interface HeldCall {
  call: BlockingCall;
  reply(answer: BlockingAnswer): void;
}

export class Line {
  readonly #session: Session;
  readonly #origin: string;
  readonly #stores: StoreFiles;
  readonly #owner: LineOwner;
  readonly #ends: (() => void)[] = [];
  #context: { id: number; uniqueId: string } | undefined;
  #document: string | undefined;
  #received = 0;
  /** One a document, for it waits. It may come before the news of the document itself. */
  readonly #held = new Map<string, HeldCall>();
  #queue: ToPage[] = [];
  /** Blocking calls that are not answered. */
  readonly #open = new Set<BlockingCall>();
  /** The next document's answer is there, and the present one was not heard since. */
  #isReplaced = false;

  constructor(session: Session, origin: string, stores: StoreFiles, owner: LineOwner) {
    this.#session = session;
    this.#origin = origin;
    this.#stores = stores;
    this.#owner = owner;
  }

  /** Before the first document of ours is loaded. */
  async open(): Promise<void> {
    const session = this.#session;
    this.#ends.push(
      session.on("Runtime.executionContextCreated", ({ context }) => {
        const { isDefault, frameId } = context.auxData as { isDefault: boolean; frameId: string };
        if (!isDefault || frameId !== session.targetId) return;
        this.leave();
        if (context.origin === this.#origin) this.#context = context;
      }),
      session.on("Runtime.bindingCalled", ({ name, executionContextId, payload }) => {
        if (name !== BINDING || executionContextId !== this.#context?.id) return;
        this.#receive(decode(payload) as FromPage);
      }),
      session.on("Network.responseReceived", ({ type, frameId }) => {
        if (type !== "Document" || frameId !== session.targetId) return;
        this.#isReplaced = true;
        this.#refuseLost();
      }),
      this.#stores.onChange((change) => {
        if (this.#document !== undefined) this.#push({ change }); // its hello fetches the others
      }),
    );
    await Promise.all([
      session.send("Runtime.enable"),
      session.send("Runtime.addBinding", { name: BINDING }),
    ]);
  }

  get document(): string | undefined {
    return this.#document;
  }

  /** The page stands still until main has answered it. */
  get isWaiting(): boolean {
    return this.#open.size > 0;
  }

  send(channel: string, args: unknown[]): void {
    this.#push({ channel, args });
  }

  /** Answers once every message that was sent before the call is in. */
  hold(call: BlockingCall, reply: (answer: BlockingAnswer) => void): void {
    this.#open.add(call);
    const answer = (given: BlockingAnswer) => {
      this.#open.delete(call);
      reply(given);
    };
    this.#held.set(call.document, { call, reply: answer });
    this.#release();
    this.#refuseLost();
  }

  leave(): void {
    const document = this.#document;
    this.#document = undefined;
    this.#context = undefined;
    this.#received = 0;
    this.#isReplaced = false;
    if (document === undefined) return;
    this.#queue = []; // an answer in it would be taken for one to the next document
    this.#held.delete(document);
    for (const call of this.#open) if (call.document === document) this.#open.delete(call);
    this.#owner.left(document);
  }

  close(): void {
    this.leave();
    for (const end of this.#ends) end();
  }

  #receive(message: FromPage): void {
    this.#received++;
    this.#isReplaced = false;
    if ("hello" in message) {
      this.#document = message.hello;
      const missed = this.#stores.since(message.seq).map((change) => ({ change }));
      this.#queue = [...missed, ...this.#queue.filter((waiting) => !("change" in waiting))];
      this.#owner.entered?.();
      this.#flush();
    } else if ("store" in message) {
      this.#stores.change(message.store, message.operations, this.#document);
    } else if (message.call === undefined) {
      this.#owner.heard(message.channel, message.args);
    } else {
      const answerTo = message.call;
      const document = this.#document;
      void this.#run(message.channel, message.args).then((outcome) => {
        if (document === this.#document) this.#push({ answerTo, ...outcome });
      });
    }
    this.#release();
  }

  #release(): void {
    if (this.#document === undefined) return;
    const held = this.#held.get(this.#document);
    if (!held || held.call.sent > this.#received) return;
    this.#held.delete(this.#document);
    const { call, reply } = held;
    void this.#run(call.channel, call.args).then((outcome) => {
      reply({ ...outcome, changes: this.#stores.since(call.seq) });
    });
  }

  #refuseLost(): void {
    const held = this.#document !== undefined && this.#held.get(this.#document);
    if (!this.#isReplaced || !held) return;
    setTimeout(() => {
      const { call, reply } = held;
      if (!this.#isReplaced || this.#held.get(call.document) !== held) return;
      this.#held.delete(call.document);
      reply({ error: `${call.channel}: the page is being left`, changes: [] });
    }, LOST_AFTER);
  }

  async #run(channel: string, args: unknown[]): Promise<{ value?: unknown; error?: string }> {
    try {
      return { value: await this.#owner.answer(channel, args) };
    } catch (error) {
      return { error: error instanceof Error ? error.message : String(error) };
    }
  }

  #push(message: ToPage): void {
    if (this.#queue.push(message) === 1) setImmediate(() => this.#flush());
  }

  #flush(): void {
    if (this.#document === undefined || !this.#context || this.#queue.length === 0) return;
    const text = encode(this.#queue);
    this.#queue = [];
    this.#session.tell("Runtime.evaluate", {
      expression: `${RECEIVER}(${JSON.stringify(text)})`,
      uniqueContextId: this.#context.uniqueId, // never reaches a later document
    });
  }
}
