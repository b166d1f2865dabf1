import { spawn } from "node:child_process";
import { once } from "node:events";

import { dialogEnvironment } from "#platform/desktop/main/systemDialog.ts";

const LOOK = ["--no-markup", "--width=420"];

/** Says in a window of the system's why none of ours will come. Completes when the host has closed it. */
export async function tellHost(text: string, title = "无法启动"): Promise<void> {
  await open(["--error", ...LOOK, `--title=${title}`, `--text=${text}`]);
}

/** Whether the host wishes it; not when nobody is before a screen. The question goes with `signal`. */
export function askHost(
  text: string,
  { title, yes, no }: { title: string; yes: string; no: string },
  signal: AbortSignal,
): Promise<boolean> {
  const labels = [`--title=${title}`, `--ok-label=${yes}`, `--cancel-label=${no}`];
  return open(["--question", "--default-cancel", ...LOOK, ...labels, `--text=${text}`], signal);
}

/** Whether it was closed with its first button. It stays when the program ends before it. */
async function open(args: readonly string[], signal?: AbortSignal): Promise<boolean> {
  const env = dialogEnvironment();
  try {
    const [code] = (await once(
      spawn("zenity", args, { env, signal, stdio: "ignore" }),
      "exit",
    )) as [number | null];
    return code === 0;
  } catch {
    return false; // it has gone with the signal, or is not installed
  }
}
