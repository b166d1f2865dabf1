import { readdirSync, readFileSync } from "node:fs";

/**
 * For how many milliseconds a process's threads could have run and got no processor, since it began. On a busy
 * machine that tells who is slow: itself, or those for whom it waits. 0 where the system does not count it.
 */
export function processorWait(pid: number): number {
  try {
    const threads = `/proc/${pid}/task`;
    return readdirSync(threads).reduce((sum, thread) => {
      const [, waited] = readFileSync(`${threads}/${thread}/schedstat`, "utf8").split(" ");
      return sum + (Number(waited) / 1e6 || 0);
    }, 0);
  } catch {
    return 0; // it has just ended
  }
}
