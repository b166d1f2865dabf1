/**
 * An onion of steps. Each runs when the one before it has continued; what `next` returns completes
 * when all later steps have finished, so a step can act on the answer after it.
 */
export type Step<Context> = (
  this: Context,
  next: () => Promise<void>,
  fail: (reason?: unknown) => void,
) => unknown;

/** A list within the list stands for its members. */
export type Steps<Context> = readonly (Step<Context> | readonly Step<Context>[])[];

/** Fails as soon as a step does or calls `fail`. */
export function runSequence<Context>(context: Context, steps: Steps<Context>): Promise<void> {
  const list = steps.flat<Steps<Context>>();
  const run = (index: number): Promise<void> => {
    const step = list[index];
    if (!step) return Promise.resolve();
    return new Promise((resolve, reject) => {
      let later: Promise<void> | undefined;
      const next = () => {
        if (!later) {
          later = run(index + 1);
          later.then(() => own).then(() => resolve(), reject);
        }
        return later;
      };
      // a step that only calls back has nothing to await; its `next` still counts
      const own = (async () => step.call(context, next, reject))();
      own.catch(reject);
    });
  };
  return run(0);
}
