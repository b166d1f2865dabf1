import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { promisify } from "node:util";

import { HIDDEN, windowLine, windowSize } from "#platform/media/outputs/windowSizes.ts";
import type { Device } from "#platform/media/programme/running.ts";

interface OpenWindow extends Device {
  readonly handle: string;
  /** How the program was started whose window it is. */
  readonly command: string;
}

/**
 * The windows of other programs that are to be seen: a minimised one has no picture. An id stays the same when
 * its program restarts. This program's own are known by its mark; a game that it has started has none.
 */
export async function listWindows(mark: string): Promise<Device[]> {
  const windows = (await openWindows()).filter(({ command }) => !command.includes(mark));
  const client = await windowLine();
  const sizes = await Promise.all(windows.map(({ handle }) => windowSize(client, handle)));
  client.terminate();
  return windows
    .filter((_, index) => sizes[index] !== undefined && sizes[index] !== HIDDEN)
    .map(({ id, name }) => ({ id, name }));
}

/** By what the window system knows it. */
export async function handleOf(id: string): Promise<string> {
  const window = (await openWindows()).find((one) => one.id === id);
  if (!window) throw new Error("the window is not open");
  return window.handle;
}

async function openWindows(): Promise<OpenWindow[]> {
  // with Chinese titles, whatever the program was started under
  const environment = { env: { ...process.env, LC_ALL: "C.UTF-8" } };
  const list = () => promisify(execFile)("wmctrl", ["-lp"], environment);
  // it gives up when a window goes while it is asked for its title
  const { stdout } = await list()
    .catch(list)
    .catch(() => ({ stdout: "" }));
  const found = stdout.split("\n").flatMap((line) => {
    const [, handle, desktop, pid, title = ""] =
      /^(0x\w+)\s+(-?\d+)\s+(\d+)\s+\S+ ?(.*)$/.exec(line) ?? [];
    return handle && desktop !== "-1" ? [{ handle, pid, title }] : []; // panels and the like
  });
  const programs = await Promise.all(
    found.map(async ({ pid }) => {
      const read = (file: string) => readFile(`/proc/${pid}/${file}`, "utf8").catch(() => "");
      const [name, command] = await Promise.all([read("comm"), read("cmdline")]);
      return { name: name.trim() || "window", command };
    }),
  );
  const alike = new Map<string, number>();
  return found.map(({ handle, title }, index) => {
    const { name = "window", command = "" } = programs[index] ?? {};
    const program = `${name}.exe`;
    const number = (alike.get(`${title}:${program}`) ?? 0) + 1;
    alike.set(`${title}:${program}`, number);
    const own = number === 1 ? title : `${title} ${number}`; // or viewers would see the first one
    return { id: `${own}:${program}`, name: `[${program}]:${own}:`, handle, command };
  });
}
