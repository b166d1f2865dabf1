import { execFile } from "node:child_process";
import { promisify } from "node:util";

import type { Font } from "#platform/media/protocol.ts";

/** The preferred fonts first, told whether they have to be installed; then all others of the machine. */
export async function listFonts(preferred: readonly string[]): Promise<Font[]> {
  const { stdout } = await promisify(execFile)("fc-list", ["--format", "%{family}\n"]);
  // a family may bear several names: "Noto Sans CJK SC,思源黑体"
  const families = stdout.split("\n").map((line) => line.split(",").map((name) => name.trim()));
  const known = new Set(families.flat());
  const names = new Set([...preferred, ...families.map(([name = ""]) => name).toSorted()]);
  names.delete("");
  return [...names].map((name) => ({ name, need_install: !known.has(name) }));
}
