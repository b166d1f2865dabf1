import { readFileSync } from "node:fs";

/**
 * For how many milliseconds a process could have run and got no processor, since it began. On a busy machine
 * that tells who is slow: itself, or those for whom it waits. 0 where the system does not count it.
 */
export function processorWait(pid: number): number {
  try {
    const [, waited] = readFileSync(`/proc/${pid}/schedstat`, "utf8").split(" ");
    return Number(waited) / 1e6 || 0;
  } catch {
    return 0; // it has just ended
  }
}
