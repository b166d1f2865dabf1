import { applyCommand, applyCommands, type Command } from "#platform/media/programme/commands.ts";
import { emptyProgramme, type Programme } from "#platform/media/programme/programme.ts";

/** A step of the programme in the one order that main gives to what several change at once. */
export interface Change {
  /** Main counts them. */
  readonly number: number;
  /** The copy in which it was made first; empty for main itself. */
  readonly writer: string;
  readonly commands: readonly Command[];
}

/**
 * The programme as a page or the engine has it: what main has confirmed, with the changes made here on top
 * that main has not put in order yet. So they hold at once, and still all copies come to the same.
 */
export interface Copy {
  readonly writer: string;
  /** The last change in what is confirmed. */
  readonly number: number;
  readonly confirmed: Programme;
  /** Oldest first, each with the programme after it. */
  readonly open: readonly Step[];
}

interface Step {
  readonly commands: readonly Command[];
  readonly after: Programme;
}

/** What main hands to who joins. */
export interface Numbered {
  readonly programme: Programme;
  readonly number: number;
}

/** Whatever its writer had sent before is part of it. */
export const copyOf = ({ programme, number }: Numbered, writer: string): Copy => ({
  writer,
  number,
  confirmed: programme,
  open: [],
});

export const emptyCopy = (writer: string) =>
  copyOf({ programme: emptyProgramme, number: 0 }, writer);

/** The programme as it is to be seen here. */
export const shownBy = ({ confirmed, open }: Copy): Programme => open.at(-1)?.after ?? confirmed;

/** A change that is made here, and told to main. Nothing when one of the commands cannot be carried out. */
export function changedHere(copy: Copy, commands: readonly Command[]): Copy | undefined {
  let after = shownBy(copy);
  for (const command of commands) {
    const next = applyCommand(after, command);
    if (!next) return undefined;
    after = next;
  }
  return { ...copy, open: [...copy.open, { commands, after }] };
}

/**
 * Main tells of a change. One that was in the programme already when this copy joined is known. Nothing when one
 * before it has never come: only the whole programme, as main hands it to who joins, brings this copy on.
 */
export function confirmedIn(copy: Copy, { number, writer, commands }: Change): Copy | undefined {
  if (number <= copy.number) return copy;
  if (number > copy.number + 1) return undefined;
  const [oldest, ...others] = copy.open;
  // nothing has come between: all that is shown stays the very same
  if (oldest && writer === copy.writer)
    return { ...copy, number, confirmed: oldest.after, open: others };
  const confirmed = applyCommands(copy.confirmed, commands);
  let after = confirmed;
  const open = copy.open.map((step): Step => {
    after = applyCommands(after, step.commands);
    return { ...step, after };
  });
  return { ...copy, number, confirmed, open };
}
