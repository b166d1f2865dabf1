import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { promisify } from "node:util";

import type { Device } from "#platform/media/programme/running.ts";

const run = promisify(execFile);
/** The engine's browser takes what bears this name without asking; so for a moment a window does. */
const CHOSEN = "Entire screen";

interface OpenWindow extends Device {
  readonly handle: string;
  readonly title: string;
}

/** The windows on the screen, whoever they belong to. An id stays the same when its program restarts. */
export async function listWindows(): Promise<Device[]> {
  return (await openWindows()).map(({ id, name }) => ({ id, name }));
}

/** Completes when the window is the one that will be taken; with its title, to be put back. */
export async function markWindow(id: string): Promise<() => Promise<void>> {
  const window = (await openWindows()).find((one) => one.id === id);
  if (!window) throw new Error("the window is not open");
  await rename(window.handle, CHOSEN);
  return () => rename(window.handle, window.title);
}

async function openWindows(): Promise<OpenWindow[]> {
  const { stdout } = await run("wmctrl", ["-lp"]).catch(() => ({ stdout: "" }));
  const windows = await Promise.all(
    stdout.split("\n").map(async (line) => {
      const [, handle, desktop, pid, title] =
        /^(0x\w+)\s+(-?\d+)\s+(\d+)\s+\S+ ?(.*)$/.exec(line) ?? [];
      if (!handle || desktop === "-1") return undefined; // panels and the like
      const program = await readFile(`/proc/${pid}/comm`, "utf8").catch(() => "window");
      const name = `[${program.trim()}.exe]:${title}:`;
      return { id: `${title}:${program.trim()}.exe`, name, handle, title: title ?? "" };
    }),
  );
  return windows.filter((window) => window !== undefined);
}

async function rename(handle: string, title: string): Promise<void> {
  await run("wmctrl", ["-i", "-r", handle, "-T", title]);
}
