import { readdirSync, readFileSync } from "node:fs";

/** Of all of a process's threads, in milliseconds since they began. */
export interface ProcessorTime {
  readonly ran: number;
  /** They could have run and got no processor: the machine is busy. */
  readonly waited: number;
}

/** Of this process's main thread. On a busy machine it waits as others do. */
export function ownTime(): ProcessorTime {
  try {
    return counted("/proc/self/schedstat");
  } catch {
    return { ran: 0, waited: 0 }; // nobody counts it
  }
}

function counted(file: string): ProcessorTime {
  const [ran = 0, waited = 0] = readFileSync(file, "utf8")
    .split(" ")
    .map((nanoseconds) => Number(nanoseconds) / 1e6);
  return { ran, waited };
}

/** Tells who is slow: a process itself, the machine, or those for whom it waits. 0 where nobody counts it. */
export function processorTime(pid: number): ProcessorTime {
  const sum = { ran: 0, waited: 0 };
  try {
    const threads = `/proc/${pid}/task`;
    for (const thread of readdirSync(threads)) {
      const { ran, waited } = counted(`${threads}/${thread}/schedstat`);
      sum.ran += ran;
      sum.waited += waited;
    }
  } catch {
    // it has just ended
  }
  return sum;
}
