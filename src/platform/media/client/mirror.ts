import type { Shell } from "#platform/desktop/page/shell.ts";
import { applyCommand, applyCommands, type Command } from "#platform/media/programme/commands.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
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
 * at once and is posted to main, which holds the truth.
 */
export class Mirror {
  /** Tells this page's displays from those that an earlier page left. */
  readonly document: string = crypto.randomUUID();
  /** The window that this page is in. */
  window = 0;
  #state: Snapshot = { programme: emptyProgramme, running: nothingRunning };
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
    const { window, ...state } = this.ask("join", account);
    this.window = window;
    this.#set(state);
  }

  /** The copy stays as it is from now on. */
  leave(): void {
    this.#endListening?.();
    this.#endListening = undefined;
  }

  /** All of them or none: false when one cannot be carried out, and before the page has joined. */
  apply(...commands: readonly Command[]): boolean {
    if (!this.isJoined) return false;
    let { programme } = this.#state;
    for (const command of commands) {
      const after = applyCommand(programme, command);
      if (!after) return false;
      programme = after;
    }
    this.#line.post(MediaChannel.COMMANDS, commands);
    this.#set({ ...this.#state, programme });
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
      this.#line.on(MediaChannel.COMMANDS, (commands) => {
        const programme = applyCommands(this.#state.programme, commands as readonly Command[]);
        this.#set({ ...this.#state, programme });
      }),
      this.#line.on(MediaChannel.REPORT, (report) => {
        this.#set({ ...this.#state, running: applyReport(this.#state.running, report as Report) });
      }),
      this.#line.on(MediaChannel.EVENT, (event) => {
        for (const listener of this.#heard) listener(event as MediaEvent);
      }),
      this.#line.on(MediaChannel.ENGINE_REPLACED, () => {
        for (const listener of this.#replaced) listener();
      }),
    ];
    return () => ends.forEach((end) => end());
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
