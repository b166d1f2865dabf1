import { readFile } from "node:fs/promises";
import { promisify } from "node:util";

import type { WindowLine } from "#platform/desktop/main/windowLine.ts";

/** A window of another program. */
export interface OpenWindow {
  readonly handle: number;
  readonly title: string;
  /** "player.exe" */
  readonly program: string;
  /** On every desktop, as panels and the like. */
  readonly isEverywhere: boolean;
  /** What we know it by. */
  readonly marks: readonly string[];
  /** Of other windows that were open beside it: it is none of them, whatever its title says. */
  readonly neighbours: readonly string[];
}

/**
 * What we have to remember of a window stays with it: so it is known as long as it is open, also after an
 * end of this program, and never taken for the next one that gets its number.
 */
export const WindowNote = {
  MARKS: "_WORKBENCH_MARKS",
  NEIGHBOURS: "_WORKBENCH_NEIGHBOURS",
} as const;
export type WindowNote = (typeof WindowNote)[keyof typeof WindowNote];

const ANY = 0;
const APPEND = 2;
/** In words of four bytes: no text or list of windows is longer. */
const MOST = 16_384;
const EVERYWHERE = 0xff_ff_ff_ff;

/** In the order in which they were opened, without those of the process `own`. */
export async function openWindows(line: WindowLine, own?: number): Promise<OpenWindow[]> {
  const handles = await openHandles(line);
  const found = await Promise.all(
    handles.map(async (handle) => {
      const numbers = async (name: string) => numbersIn(await read(line, handle, name));
      const texts = async (name: string) => textsIn(await read(line, handle, name));
      const [[pid], [over], [desktop], [title], [oldTitle], marks, neighbours] = await Promise.all([
        numbers("_NET_WM_PID"),
        numbers("WM_TRANSIENT_FOR"),
        numbers("_NET_WM_DESKTOP"),
        texts("_NET_WM_NAME"),
        texts("WM_NAME"),
        texts(WindowNote.MARKS),
        texts(WindowNote.NEIGHBOURS),
      ]);
      const program = `${await programOf(pid)}.exe`;
      const isEverywhere = desktop === EVERYWHERE;
      const window = { handle, title: title ?? oldTitle ?? "", program, isEverywhere };
      return { ...window, marks, neighbours, pid, over };
    }),
  );
  const isOurs = ({ pid }: { pid?: number | undefined }) => pid !== undefined && pid === own;
  const ours = new Set(found.filter(isOurs).map(({ handle }) => handle));
  // the system's choosers stand over the window that waits for them
  return found.filter(({ handle, over = 0 }) => !ours.has(handle) && !ours.has(over));
}

export const openHandles = async (line: WindowLine): Promise<number[]> =>
  numbersIn(await read(line, line.root, "_NET_CLIENT_LIST"));

export async function note(
  { client }: WindowLine,
  { handle }: OpenWindow,
  name: WindowNote,
  text: string,
): Promise<void> {
  const [property, type] = await Promise.all(
    [name, "UTF8_STRING"].map((atom) => promisify(client.InternAtom).call(client, false, atom)),
  );
  client.ChangeProperty(APPEND, handle, property!, type!, 8, Buffer.from(`${text}\0`));
}

/** Nothing of a window that has gone. */
async function read({ client }: WindowLine, window: number, name: string): Promise<Buffer> {
  try {
    const atom = await promisify(client.InternAtom).call(client, false, name);
    const property = promisify(client.GetProperty);
    const { data } = await property.call(client, 0, window, atom, ANY, 0, MOST);
    return data;
  } catch {
    return Buffer.alloc(0);
  }
}

const numbersIn = (data: Buffer) =>
  Array.from({ length: data.length / 4 }, (_, index) => data.readUInt32LE(4 * index));

const textsIn = (data: Buffer) =>
  data.length > 0 ? data.toString().replace(/\0$/, "").split("\0") : [];

async function programOf(pid: number | undefined): Promise<string> {
  const name = await readFile(`/proc/${pid}/comm`, "utf8").catch(() => "");
  return name.trim() || "window";
}
