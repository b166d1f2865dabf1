import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";

/** So long may a process take to end by itself: it may be writing down a recording's end. */
const PATIENCE = 2000;

/** Ends what a killed run has left behind, and answers the numbers of its processes. */
export async function endLeftovers(signs: readonly string[]): Promise<readonly number[]> {
  const found = findCommands((command) => signs.some((sign) => command.includes(sign)));
  let left = found;
  for (const pid of left) tell(pid, "SIGTERM");
  for (let waited = 0; left.length > 0 && waited < PATIENCE; waited += 20) {
    await sleep(20);
    left = left.filter((pid) => commandOf(pid) !== "");
  }
  for (const pid of left) tell(pid, "SIGKILL");
  return found;
}

/**
 * The numbers of all other processes with such a command line. The user has
 * `node`, `ffmpeg` and `chromium` of his own too, so that a program's name says nothing. Read from
 * the system directly: that takes a few milliseconds, and every start waits for it.
 */
export function findCommands(isWanted: (command: string) => boolean): number[] {
  return readdirSync("/proc")
    .map(Number)
    .filter((pid) => pid > 0 && pid !== process.pid)
    .filter((pid) => isWanted(commandOf(pid)));
}

function commandOf(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, "utf8").replaceAll("\0", " ");
  } catch {
    return ""; // it has just ended
  }
}

/** A process that may have ended since it was found. */
export function tell(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal);
  } catch {
    // nobody is left to be told
  }
}
