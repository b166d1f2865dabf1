import { useEffect, useState } from "react";

/** What `clock` says, anew after each `every` milliseconds; standing still without it. */
export function useNow(every: number | undefined, clock: () => number = Date.now): number {
  const [now, setNow] = useState(clock);
  useEffect(() => {
    if (every === undefined) return undefined;
    const tick = setInterval(() => setNow(clock()), every);
    return () => clearInterval(tick);
  }, [every, clock]);
  return now;
}
