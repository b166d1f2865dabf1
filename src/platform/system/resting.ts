import { readdirSync, readFileSync } from "node:fs";

/** States of a thread that runs or waits for a processor, and of one that waits for the disk. */
const BUSY = ["R", "D"];

/**
 * Whether a process does nothing and wants nothing: on a busy machine the one that works waits for a processor,
 * while the one that hangs waits for nobody. Seen again and again it tells them apart; once it is chance.
 */
export function isResting(pid: number): boolean {
  try {
    const threads = `/proc/${pid}/task`;
    return readdirSync(threads).every((thread) => {
      const told = readFileSync(`${threads}/${thread}/stat`, "utf8");
      return !BUSY.includes(told[told.lastIndexOf(")") + 2] ?? "");
    });
  } catch {
    return false; // it has just ended
  }
}
