import type { Shell } from "#platform/desktop/page/shell.ts";
import { newerParts } from "#platform/media/programme/call.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import {
  type Change,
  changedHere,
  confirmedIn,
  type Copy,
  copyOf,
  emptyCopy,
  shownBy,
} from "#platform/media/programme/copy.ts";
import { applyReport, nothingRunning, type Report } from "#platform/media/programme/running.ts";
import {
  MediaChannel,
  type MediaEvent,
  type MediaOperations,
  type Snapshot,
} from "#platform/media/protocol.ts";

export type Line = Pick<Shell, "post" | "call" | "callSync" | "on">;
type Listener = (after: Snapshot, before: Snapshot) => void;

/**
 * A page's copy of the programme and of what is happening. Reading costs nothing; a change holds here
 * at once and is posted to main, which puts it in order with what others change.
 */
export class Mirror {
  /** Tells this page's displays and changes from those of others, also of an earlier page. */
  readonly document: string = crypto.randomUUID();
  /** The window that this page is in. */
  window = 0;
  #copy: Copy = emptyCopy(this.document);
  #state: Snapshot = { programme: shownBy(this.#copy), running: nothingRunning };
  #endListening: (() => void) | undefined;
  readonly #changed = new Set<Listener>();
  readonly #heard = new Set<(event: MediaEvent) => void>();
  readonly #replaced = new Set<() => void>();
  readonly #line: Line;

  constructor(line: Line) {
    this.#line = line;
  }

  get state(): Snapshot {
    return this.#state;
  }

  get isJoined(): boolean {
    return this.#endListening !== undefined;
  }

  /** Fetches everything once; from then on changes come by themselves. `account`: whose scenes. */
  join(account?: string): void {
    if (!this.isJoined) this.#endListening = this.#listen();
    const { window, running, ...numbered } = this.ask("join", account);
    this.window = window;
    this.#copy = copyOf(numbered, this.document);
    const call = newerParts(this.#state.running.call, running.call);
    this.#set({ programme: numbered.programme, running: { ...running, call } });
  }

  /** The copy stays as it is from now on. */
  leave(): void {
    this.#endListening?.();
    this.#endListening = undefined;
  }

  /** All of them or none: false when one cannot be carried out, and before the page has joined. */
  apply(...commands: readonly Command[]): boolean {
    if (!this.isJoined) return false;
    const changed = changedHere(this.#copy, commands);
    if (!changed) return false;
    this.#line.post(MediaChannel.COMMANDS, commands, this.document);
    this.#show(changed);
    return true;
  }

  /** The page waits for main's answer; fails with main's words. */
  ask<Name extends keyof MediaOperations>(
    name: Name,
    ...args: Parameters<MediaOperations[Name]>
  ): ReturnType<MediaOperations[Name]> {
    return this.#line.callSync(MediaChannel.OPERATION, name, ...args) as ReturnType<
      MediaOperations[Name]
    >;
  }

  /** One way: nobody waits for the outcome, which comes as reports and events. */
  tell<Name extends keyof MediaOperations>(
    name: Name,
    ...args: Parameters<MediaOperations[Name]>
  ): void {
    this.#line.post(MediaChannel.OPERATION, name, ...args);
  }

  /** The same with an answer that nobody has to wait for. */
  async request<Name extends keyof MediaOperations>(
    name: Name,
    ...args: Parameters<MediaOperations[Name]>
  ): Promise<ReturnType<MediaOperations[Name]>> {
    const answer = await this.#line.call(MediaChannel.OPERATION, name, ...args);
    return answer as ReturnType<MediaOperations[Name]>;
  }

  /** What a blocking answer tells, or this page itself, holds here at once. */
  report(report: Report): void {
    this.#set({ ...this.#state, running: applyReport(this.#state.running, report) });
  }

  /** Each of these returns what ends the listening. */
  onChange(listener: Listener): () => void {
    return added(this.#changed, listener);
  }

  onEvent(listener: (event: MediaEvent) => void): () => void {
    return added(this.#heard, listener);
  }

  /** The engine was ended on purpose and a new one runs. */
  onReplaced(listener: () => void): () => void {
    return added(this.#replaced, listener);
  }

  #listen(): () => void {
    const ends = [
      this.#line.on(MediaChannel.CHANGE, (change) => {
        const copy = confirmedIn(this.#copy, change as Change);
        if (copy) this.#show(copy);
        else this.join();
      }),
      this.#line.on(MediaChannel.REPORT, (report) => this.report(report as Report)),
      this.#line.on(MediaChannel.EVENT, (event) => {
        for (const listener of this.#heard) listener(event as MediaEvent);
      }),
      this.#line.on(MediaChannel.ENGINE_REPLACED, () => {
        for (const listener of this.#replaced) listener();
      }),
    ];
    return () => ends.forEach((end) => end());
  }

  #show(copy: Copy): void {
    this.#copy = copy;
    const programme = shownBy(copy);
    if (programme !== this.#state.programme) this.#set({ ...this.#state, programme });
  }

  #set(after: Snapshot): void {
    const before = this.#state;
    this.#state = after;
    for (const listener of this.#changed) listener(after, before);
  }
}

function added<Item>(set: Set<Item>, item: Item): () => void {
  set.add(item);
  return () => void set.delete(item);
}
