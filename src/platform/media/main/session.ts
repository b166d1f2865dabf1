import { MediaPlayState } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { textOf } from "#common/text.ts";
import type { Messages, Sender } from "#platform/desktop/main/contract.ts";
import { applyCommand, type Command } from "#platform/media/programme/commands.ts";
import type { Change, Numbered } from "#platform/media/programme/copy.ts";
import type { Programme, Uuid } from "#platform/media/programme/programme.ts";
import { applyReport, type Report, type Running } from "#platform/media/programme/running.ts";
import {
  type EngineRequest,
  type Joined,
  MediaChannel,
  type MediaEvent,
  type MediaMessages,
  type MediaPlace,
  type Snapshot,
} from "#platform/media/protocol.ts";

/**
 * The programme as main holds it: it outlives the engine, the pages and all of Chromium. Whoever
 * joins gets all of it and then hears of every change, in the order in which main has made them.
 */
export class Session {
  programme: Programme;
  running: Running;
  /** How many changes there have been. */
  #number = 0;
  readonly #followers = new Set<() => void>();
  readonly #pages = new Map<number, Sender>();
  #engine: Sender | undefined;
  readonly #places: Map<Uuid, MediaPlace>;
  #requests = 0;
  readonly #waiting = new Map<number, (answer: unknown, error?: string) => void>();

  readonly #log: (text: string) => void;

  constructor(
    kept: Snapshot & { readonly places?: Readonly<Record<Uuid, MediaPlace>> },
    messages: Messages,
    log: (text: string) => void,
  ) {
    this.programme = kept.programme;
    this.running = kept.running;
    this.#places = new Map(Object.entries(kept.places ?? {}));
    this.#log = log;
    messages.on(MediaChannel.COMMANDS, (_, commands, writer) => {
      this.apply(commands as readonly Command[], textOf(writer));
    });
    messages.handle(MediaChannel.WHOLE, (): Numbered => ({
      programme: this.programme,
      number: this.#number,
    }));
    this.#listenToEngine(messages, MediaChannel.REPORT, (report) => this.report(report));
    this.#listenToEngine(messages, MediaChannel.EVENT, (event) => this.tell(event));
    this.#listenToEngine(messages, MediaChannel.ANSWER, (number, answer, error) => {
      this.#waiting.get(number)?.(answer, error);
    });
  }

  /** A page that joins again, after a reload, takes its own place. */
  join(page: Sender): Joined {
    this.#pages.set(page.id, page);
    return { ...this.snapshot, window: page.id };
  }

  get snapshot(): Snapshot & Numbered {
    return { programme: this.programme, number: this.#number, running: this.running };
  }

  /** How far films and music have come. */
  get places(): Readonly<Record<Uuid, MediaPlace>> {
    return Object.fromEntries(this.#places);
  }

  /** Applies them in order and tells everybody. */
  apply(commands: readonly Command[], writer = ""): void {
    const before = this.programme;
    for (const command of commands) {
      const after = applyCommand(this.programme, command);
      // the sender's copy was another one
      if (!after) this.#log(`refused: ${JSON.stringify(command).slice(0, 200)}`);
      this.programme = after ?? this.programme;
    }
    const change: Change = { number: ++this.#number, writer, commands };
    for (const page of this.#listeners()) page.send(MediaChannel.CHANGE, change);
    if (this.programme !== before) this.#tellFollowers();
  }

  /** Calls it after every change of what is kept. */
  onChange(follower: () => void): void {
    this.#followers.add(follower);
  }

  #tellFollowers(): void {
    for (const follower of this.#followers) follower();
  }

  report(report: Report): void {
    for (const [source, facts] of Object.entries(report.sources ?? {}))
      if (facts.media === MediaPlayState.OPENING) this.#places.delete(source); // another film
    this.running = applyReport(this.running, report);
    this.#toPages(MediaChannel.REPORT, report);
    const films = Object.values(report.sources ?? {});
    if (films.some(({ isCleared }) => isCleared !== undefined)) this.#tellFollowers();
  }

  tell(event: MediaEvent): void {
    if (event.type === NativeCallbackType.INPUT_MEDIA_POS)
      this.#places.set(event.owner, event.info as MediaPlace);
    this.#toPages(MediaChannel.EVENT, event);
  }

  setEngine(engine: Sender | undefined): void {
    this.#engine = engine;
    for (const answer of this.#waiting.values()) answer(undefined, "the engine has ended");
  }

  isEngine(sender: Sender): boolean {
    return sender.id === this.#engine?.id;
  }

  /** One way; an engine that starts later finds what it needs in its `EngineStart`. */
  toEngine(channel: string, ...args: unknown[]): void {
    this.#engine?.send(channel, ...args);
  }

  /** Fails with the engine's own words, or when there is no answer in time. */
  request(request: EngineRequest, patience = 5000): Promise<unknown> {
    const engine = this.#engine;
    if (!engine) return Promise.reject(new Error("no engine runs"));
    const number = ++this.#requests;
    return new Promise((resolve, reject) => {
      const late = setTimeout(
        () => this.#waiting.get(number)?.(undefined, `no answer to "${request.ask}"`),
        patience,
      );
      this.#waiting.set(number, (answer, error) => {
        clearTimeout(late);
        this.#waiting.delete(number);
        if (error === undefined) resolve(answer);
        else reject(new Error(error));
      });
      engine.send(MediaChannel.REQUEST, number, request);
    });
  }

  notice(channel: typeof MediaChannel.ENGINE_REPLACED): void {
    this.#toPages(channel);
  }

  #toPages<Channel extends keyof MediaMessages>(
    channel: Channel,
    ...args: MediaMessages[Channel]
  ): void {
    for (const page of this.#listeners(this.#engine)) page.send(channel, ...args);
  }

  *#listeners(except?: Sender): Iterable<Sender> {
    for (const [id, page] of this.#pages) {
      if (page.window?.isDestroyed) this.#pages.delete(id);
      else if (id !== except?.id) yield page;
    }
    if (this.#engine && this.#engine.id !== except?.id) yield this.#engine;
  }

  /** No other page can speak for the engine. */
  #listenToEngine<Channel extends keyof MediaMessages>(
    messages: Messages,
    channel: Channel,
    listener: (...args: MediaMessages[Channel]) => void,
  ): void {
    messages.on(channel, (from, ...args) => {
      if (this.isEngine(from)) listener(...(args as MediaMessages[Channel]));
    });
  }
}
