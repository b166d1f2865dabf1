/**
 * Calls again and again with the milliseconds that have really passed, by a clock that only goes
 * forward: the machine's own is set by hand and by servers. When this process itself was held up
 * (stopped, or the machine slept) `missed` tells for how long: what others should have said meanwhile
 * was not heard, and nobody is to be judged by it.
 */
export function watchEvery(milliseconds: number, look: (missed: number) => void): () => void {
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    const missed = now - last - milliseconds;
    last = now;
    look(missed > MOST_LATE ? missed : 0);
  }, milliseconds);
  timer.unref(); // it keeps no process running
  return () => clearInterval(timer);
}

/** A busy machine is late by less. */
const MOST_LATE = 500;
