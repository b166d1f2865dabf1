import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { LOOK } from "#platform/desktop/main/choosers.ts";

/** Says in a window of the system's why none of ours will come. Completes when the host has closed it. */
export async function tellHost(text: string): Promise<void> {
  const args = ["--error", "--no-markup", "--width=420", "--title=无法启动", `--text=${text}`];
  const env = { LANG: "C.UTF-8", ...process.env, ...LOOK };
  await promisify(execFile)("zenity", args, { env }).catch(() => {}); // nobody is before a screen
}
