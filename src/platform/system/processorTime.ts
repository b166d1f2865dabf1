import { readdirSync, readFileSync } from "node:fs";

/** Of all of a process's threads, in milliseconds since they began. */
export interface ProcessorTime {
  readonly ran: number;
  /** They could have run and got no processor: the machine is busy. */
  readonly waited: number;
}

/** Tells who is slow: a process itself, the machine, or those for whom it waits. 0 where nobody counts it. */
export function processorTime(pid: number): ProcessorTime {
  const sum = { ran: 0, waited: 0 };
  try {
    const threads = `/proc/${pid}/task`;
    for (const thread of readdirSync(threads)) {
      const counted = readFileSync(`${threads}/${thread}/schedstat`, "utf8").split(" ");
      const [ran = 0, waited = 0] = counted.map((nanoseconds) => Number(nanoseconds) / 1e6);
      sum.ran += ran;
      sum.waited += waited;
    }
  } catch {
    // it has just ended
  }
  return sum;
}
