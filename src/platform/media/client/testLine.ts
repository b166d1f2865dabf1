/*
 * Plays main's part for a page under test, in memory. Commands posted on the line change the held
 * state at once, while the listeners hear of the numbered change in a later microtask. Reports,
 * events and engine replacements reach the listeners before the call returns. Calls are answered
 * from the held state or from answers that the test has set.
 */
import type { Line } from "#platform/media/client/mirror.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import type { Change, Numbered } from "#platform/media/programme/copy.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
import { applyReport, nothingRunning, type Report } from "#platform/media/programme/running.ts";
import { MediaChannel, type MediaEvent, type Snapshot } from "#platform/media/protocol.ts";

/** For tests: main's side of a page's line, holding the programme as main does. */
export class TestMain {
  state: Snapshot & Numbered = { programme: emptyProgramme, number: 0, running: nothingRunning };
  /** The operations that pages asked for, beside "join". */
  readonly asked: unknown[][] = [];
  /**
   * Keyed by the operation's name, which is the first argument of a call; an operation without an
   * entry is answered with undefined.
   */
  readonly answers: Record<string, unknown> = {};
  /** Changes are lost on their way to the pages. */
  isMute = false;
  readonly #listeners = new Set<readonly [channel: string, (...args: unknown[]) => void]>();

  /** A page's end of the line. */
  readonly line: Line = {
    post: (channel, ...args) => {
      if (channel === MediaChannel.OPERATION) this.asked.push(args);
      else if (channel === MediaChannel.COMMANDS)
        this.change(args[0] as readonly Command[], String(args[1]));
    },
    callSync: (_, ...args) => this.#answer(args),
    call: async (_, ...args) => this.#answer(args),
    on: (channel, listener) => {
      // Each subscription gets an entry of its own, so a listener added twice is called twice and
      // each returned function removes just its own entry.
      const entry = [channel, listener] as const;
      this.#listeners.add(entry);
      return () => this.#listeners.delete(entry);
    },
  };

  /** Pages hear of it later, as they do of their own. */
  change(commands: readonly Command[], writer = ""): void {
    const { programme, number, running } = this.state;
    const change: Change = { number: number + 1, writer, commands };
    this.state = {
      programme: applyCommands(programme, commands),
      number: change.number,
      running,
    };
    // A muted change still counts in the state: if number 4 is lost, the next one that pages hear
    // of is 5. Whether it is lost is settled here, not when the microtask runs.
    if (!this.isMute) queueMicrotask(() => this.#send(MediaChannel.CHANGE, change));
  }

  report(report: Report): void {
    this.state = { ...this.state, running: applyReport(this.state.running, report) };
    this.#send(MediaChannel.REPORT, report);
  }

  tell(event: MediaEvent): void {
    this.#send(MediaChannel.EVENT, event);
  }

  replaceEngine(): void {
    this.#send(MediaChannel.ENGINE_REPLACED);
  }

  #send(channel: string, ...args: unknown[]): void {
    for (const [name, listener] of this.#listeners) if (name === channel) listener(...args);
  }

  #answer(args: unknown[]): unknown {
    // Joining returns before the call is recorded, so it does not show up among the operations
    // asked for.
    if (args[0] === "join") return { ...this.state, window: 7 };
    this.asked.push(args);
    return this.answers[String(args[0])];
  }
}
