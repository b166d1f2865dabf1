/** When a call was made and ended: milliseconds since 1970 as text. */
export interface Trace {
  startTime: string;
  endTime: string;
  traceID: string;
}

let records: Trace[] = [];
let most = 20;

/** Calls' times, handed to the container in batches. */
export const traceBatch = {
  modifyMaxNumber(count: number): void {
    most = count;
  },
  push(trace: Trace): void {
    records.push(trace);
  },
  clear(): void {
    records = [];
  },
  /** Does nothing before the batch is full. */
  flush(send: (traceList: readonly Trace[]) => void): void {
    if (records.length < most) return;
    const full = records;
    records = [];
    send(full);
  },
};
