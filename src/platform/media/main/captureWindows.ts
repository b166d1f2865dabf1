import { randomBytes } from "node:crypto";

import { openWindowLine, type WindowLine } from "#platform/desktop/main/windowLine.ts";
import {
  note,
  openHandles,
  openWindows,
  type OpenWindow,
  WindowNote,
} from "#platform/media/main/openWindows.ts";
import { HIDDEN, windowSize } from "#platform/media/main/windowSize.ts";
import type { Device } from "#platform/media/programme/running.ts";

/** How a source names its window: "title:@mark:program.exe". Old ones have no mark. */
const ID = /^(.*):(@[\w-]+):(.*)$/s;

/**
 * The windows that can be shared: those of other programs that are to be seen, for a minimised one has no
 * picture. The one that is `chosen` already keeps its id. `own` is the process that all our windows have.
 */
export async function listWindows(own: number | undefined, chosen = ""): Promise<Device[]> {
  const line = await openWindowLine();
  try {
    const windows = await openWindows(line, own);
    const shared = windows.find(({ marks }) => marks.includes(partsOf(chosen).mark));
    const sizes = await Promise.all(windows.map(({ handle }) => windowSize(line, handle)));
    const offered = windows.filter(
      (window, index) =>
        window === shared ||
        (sizes[index] !== undefined && sizes[index] !== HIDDEN && !window.isEverywhere),
    );
    const names = namesOf(offered);
    return await Promise.all(
      offered.map(async (window, index) => ({
        id: window === shared ? chosen : await idOf(window, line),
        name: `[${window.program}]:${names[index]}:`,
      })),
    );
  } finally {
    line.client.terminate();
  }
}

/** Windows of one program with one title are told apart. */
function namesOf(windows: readonly OpenWindow[]): string[] {
  const alike = new Map<string, number>();
  return windows.map(({ title, program }) => {
    const number = (alike.get(`${title}:${program}`) ?? 0) + 1;
    alike.set(`${title}:${program}`, number);
    return number === 1 ? title : `${title} ${number}`;
  });
}

async function idOf(window: OpenWindow, line: WindowLine): Promise<string> {
  const { title, program, marks } = window;
  const known = marks.find((each) => each.startsWith("@"));
  const mark = known ?? `@${randomBytes(6).toString("base64url")}`;
  if (!known) await note(line, window, WindowNote.MARKS, mark);
  return `${title}:${mark}:${program}`;
}

/**
 * The window that the host has chosen, as long as it is open, whatever its title says now. Once it has gone,
 * what may have been opened anew in its place: of several none is it.
 */
export function windowsFor(id: string, windows: readonly OpenWindow[]): readonly OpenWindow[] {
  const { mark, text } = partsOf(id);
  const known = windows.find(({ marks }) => marks.includes(mark));
  if (known) return [known];
  return windows.filter(
    ({ title, program, neighbours }) =>
      `${title}:${program}` === text && !neighbours.includes(mark),
  );
}

function partsOf(id: string): { mark: string; text: string } {
  const [, title, mark, program] = ID.exec(id) ?? [];
  return mark ? { mark, text: `${title}:${program}` } : { mark: id, text: id };
}

export interface ChosenWindow {
  readonly handle: number;
  /** To be called again and again while it is shown: windows beside it are never taken for it. */
  look(): Promise<void>;
}

/** Nothing while it is not open, or not known among several. */
export async function chosenWindow(
  id: string,
  own: number | undefined,
  line: WindowLine,
): Promise<ChosenWindow | undefined> {
  const { mark } = partsOf(id);
  const [window, ...more] = windowsFor(id, await openWindows(line, own));
  if (!window) return undefined;
  const keepApart = (others: readonly OpenWindow[]) =>
    Promise.all(others.map((other) => note(line, other, WindowNote.NEIGHBOURS, mark)));
  if (more.length > 0) {
    await keepApart([window, ...more]); // else one is shown once the others have gone
    return undefined;
  }
  const { handle, program, marks } = window;
  if (!marks.includes(mark)) await note(line, window, WindowNote.MARKS, mark);
  let known = "";
  return {
    handle,
    async look() {
      const handles = String(await openHandles(line));
      if (handles === known) return;
      known = handles;
      const beside = (await openWindows(line, own)).filter(
        (other) => other.handle !== handle && other.program === program,
      );
      await keepApart(beside.filter(({ neighbours }) => !neighbours.includes(mark)));
    },
  };
}
