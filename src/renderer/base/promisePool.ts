export interface PoolOptions<Result> {
  /** Each starts one task. */
  promises: readonly (() => Promise<Result>)[];
  /** So many run at a time. */
  limit: number;
  onCompleteCallback?: (ended: { index: number; result?: Result; err?: unknown }) => void;
}

/**
 * Runs the tasks in their order, a few at a time. The results come in the tasks' order, with nothing
 * in the place of one that failed. `cancel` lets those that run end and starts no other.
 */
export function promisePool<Result>({ promises, limit, onCompleteCallback }: PoolOptions<Result>): {
  promise: Promise<(Result | undefined)[]>;
  cancel(): void;
} {
  let cancelled = false;
  let next = 0;
  const results: (Result | undefined)[] = Array.from({ length: promises.length });

  const runInTurn = async (): Promise<void> => {
    while (next < promises.length) {
      const index = next++;
      let ended: { index: number; result?: Result; err?: unknown };
      try {
        ended = { index, result: await promises[index]!() };
      } catch (err) {
        ended = { index, err };
      }
      results[index] = ended.result;
      onCompleteCallback?.(ended);
      if (cancelled) throw new Error("Operation cancelled");
    }
  };
  const run = async () => {
    if (promises.length === 0) throw new Error("promises is empty");
    await Promise.all(Array.from({ length: Math.min(limit, promises.length) }, runInTurn));
    return results;
  };
  return {
    promise: run(),
    cancel() {
      cancelled = true;
    },
  };
}
