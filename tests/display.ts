import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";

/** A screen of one's own with a window manager: tests that run side by side never meet. */
export interface TestDisplay {
  /** For DISPLAY. */
  name: string;
  stop(): Promise<void>;
}

export async function openDisplay(size = "1920x1080"): Promise<TestDisplay> {
  const server = spawn(
    "Xvfb",
    ["-displayfd", "3", "-screen", "0", `${size}x24`, "-nolisten", "tcp"],
    {
      stdio: ["ignore", "ignore", "ignore", "pipe"],
    },
  );
  const [number] = (await once(server.stdio[3]!, "data")) as [Buffer];
  const name = `:${number.toString().trim()}`;
  const manager = spawn("openbox", [], {
    env: { ...process.env, DISPLAY: name },
    stdio: "ignore",
  });
  return {
    name,
    async stop() {
      await end(manager);
      await end(server);
    },
  };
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
