import { ownTime } from "#platform/system/processorTime.ts";

/**
 * Calls again and again with the milliseconds that have really passed, by a clock that only goes
 * forward: the machine's own is set by hand and by servers. When this process itself was held up
 * (stopped, or the machine slept, or others had all its processors) `missed` tells for how long: what others
 * should have said meanwhile was not heard, or they were held up too, and nobody is to be judged by it.
 */
export function watchEvery(milliseconds: number, look: (missed: number) => void): () => void {
  let last = performance.now();
  let before = ownTime();
  const timer = setInterval(() => {
    const now = performance.now();
    const late = now - last - milliseconds;
    const own = ownTime();
    const waited = own.waited - before.waited;
    const share = waited / Math.max(1, waited + own.ran - before.ran);
    const held = share > BUSY ? Math.min(share, MOST_HELD) * (now - last) : 0;
    last = now;
    before = own;
    look(Math.max(held, late > MOST_LATE ? late : 0));
  }, milliseconds);
  timer.unref(); // it keeps no process running
  return () => clearInterval(timer);
}

/** A busy machine is late by less. */
const MOST_LATE = 500;
/** Of the time in which this process had something to do, the share that it waited for a processor. */
const BUSY = 0.5;
/** Everybody has at most five times as long. */
const MOST_HELD = 0.8;
