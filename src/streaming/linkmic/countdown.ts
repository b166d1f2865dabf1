import { useEffect, useEffectEvent, useState } from "react";

import { msUntil } from "#streaming/linkmic/pkResult.ts";

/**
 * Milliseconds left until a moment of this machine's clock; 0 without one. `onEnd` is called once for each
 * moment that is reached.
 */
export function useCountdown(until: number | undefined, onEnd: () => void): number {
  const [now, setNow] = useState(Date.now);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (until === undefined) return undefined;
    const tick = () => setNow(Date.now());
    const begin = setTimeout(tick);
    const ticking = setInterval(tick, 1000);
    const ending = setTimeout(() => end(), Math.max(0, until - Date.now()));
    return () => {
      clearTimeout(begin);
      clearInterval(ticking);
      clearTimeout(ending);
    };
  }, [until]);
  return until === undefined ? 0 : Math.max(0, until - now);
}

/** The same moment by this machine's clock: the service tells its own time with each record. */
export function localTimeOf(
  target: number | string | undefined,
  serviceTime: number | string | undefined,
): number {
  return Date.now() + msUntil(serviceTime ?? 0, target ?? 0);
}
