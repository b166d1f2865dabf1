import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { freePorts } from "./freePorts.ts";

/** A screen of one's own with a window manager: tests that run side by side never meet. */
export interface TestDisplay {
  /** For DISPLAY. */
  name: string;
  stop(): Promise<void>;
}

export async function openDisplay(
  size = "1920x1080",
  [program, ...args]: readonly [string, ...string[]] = ["openbox"],
): Promise<TestDisplay> {
  const number = await freeNumber();
  const name = `:${number}`;
  const screen = ["-screen", "0", `${size}x24`, "-nolisten", "tcp", "-noreset"];
  const server = spawn("Xvfb", [name, "-displayfd", "3", ...screen], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const [sign] = (await Promise.race([
    once(server.stdio[3]!, "data"), // it listens
    once(server, "exit"),
  ])) as unknown[];
  if (!(sign instanceof Buffer)) throw new Error(`Xvfb does not open the screen ${name}.`);
  const env = { ...process.env, DISPLAY: name };
  const manager = spawn(program, args, { env, stdio: "ignore" });
  // a window that comes before its manager does not get the keyboard
  const isManaged = () =>
    promisify(execFile)("wmctrl", ["-m"], { env }).then(
      () => true,
      () => false,
    );
  while (!(await isManaged())) {
    if (manager.exitCode !== null) throw new Error(`${program} does not manage ${name}.`);
    await sleep(20);
  }
  return {
    name,
    async stop() {
      await end(manager);
      await end(server);
    },
  };
}

/**
 * A number that another one had a moment ago would lose its socket while that one ends; a screen that has
 * outlived its test keeps its own.
 */
async function freeNumber(): Promise<string> {
  for (;;) {
    const [number] = await freePorts(1);
    if (number && !existsSync(`/tmp/.X11-unix/X${number}`)) return number;
  }
}

/** Ends a child in order, or by force when it does not go; `patience` in milliseconds. */
export async function end(
  child: ChildProcess,
  signal?: NodeJS.Signals,
  patience = 5000,
): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return;
  const ended = once(child, "exit");
  child.kill(signal);
  const hard = setTimeout(() => child.kill("SIGKILL"), patience);
  await ended;
  clearTimeout(hard);
}
