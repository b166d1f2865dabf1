import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import x11 from "x11";

import type { Device } from "#platform/media/programme/running.ts";

const run = promisify(execFile);
/** The engine's browser takes what bears this name without asking; so for a moment a window does. */
const CHOSEN = "Entire screen";
/** A busy machine shows the bar seconds later. */
const NOTE_EVERY = 100;
const NOTE_TRIES = 100;

interface OpenWindow extends Device {
  readonly handle: string;
  readonly title: string;
}

/** The windows on the screen, whoever they belong to. An id stays the same when its program restarts. */
export async function listWindows(): Promise<Device[]> {
  return (await openWindows()).map(({ id, name }) => ({ id, name }));
}

async function findWindow(id: string): Promise<OpenWindow> {
  const window = (await openWindows()).find((one) => one.id === id);
  if (!window) throw new Error("the window is not open");
  return window;
}

/** By what the window system knows it. */
export const handleOf = async (id: string): Promise<string> => (await findWindow(id)).handle;

/**
 * Has the window system keep the whole window's picture, also where others lie over it. Returns what ends
 * that; without such a window system only what is to be seen can be taken.
 */
export async function keepWhole(handle: string): Promise<() => void> {
  const { client } = await promisify(x11.createClient)();
  client.on("error", () => {}); // the window may have gone
  client.require("composite", (error, composite) => {
    if (!error) composite.RedirectWindow(Number(handle), composite.Redirect.Automatic);
  });
  return () => client.terminate();
}

/** Completes when the window is the one that will be taken; with its title, to be put back. */
export async function markWindow(id: string): Promise<() => Promise<void>> {
  const window = await findWindow(id);
  // a window has its title twice; the browser reads the older one, which wmctrl only takes away
  await run("xdotool", ["set_window", "--name", CHOSEN, window.handle]);
  return async () => {
    await wmctrl("-i", "-r", window.handle, "-T", window.title);
  };
}

/** Chromium shows a bar about each capture, on top of everything and in the captured picture itself. */
export async function hideCaptureNote(): Promise<void> {
  for (let tries = 0; tries < NOTE_TRIES; tries++) {
    const { stdout } = await wmctrl("-l").catch(() => ({ stdout: "" }));
    // on all desktops, and named after the extension that holds the engine's page, in quotes or not
    const notes = [...stdout.matchAll(/^(0x\w+)\s+-1\s+\S+ \W?workbench\W/gm)].map(
      ([, handle = ""]) => handle,
    );
    await Promise.all(notes.map((handle) => run("xdotool", ["windowunmap", handle])));
    if (notes.length > 0) return;
    await sleep(NOTE_EVERY);
  }
}

async function openWindows(): Promise<OpenWindow[]> {
  const { stdout } = await wmctrl("-lp").catch(() => ({ stdout: "" }));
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

/** With Chinese titles, whatever the program was started under. */
function wmctrl(...options: string[]): Promise<{ stdout: string }> {
  return run("wmctrl", options, { env: { ...process.env, LC_ALL: "C.UTF-8" } });
}
