import { useEffect, useEffectEvent, useState } from "react";

import { steadyNow } from "#common/steadyNow.ts";
import { msUntil } from "#streaming/linkmic/pkResult.ts";

/**
 * Milliseconds left until a moment of the steady clock; 0 without one. `onEnd` is called once for each
 * moment that is reached.
 */
export function useCountdown(until: number | undefined, onEnd: () => void): number {
  const [now, setNow] = useState(steadyNow);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (until === undefined) return undefined;
    const tick = () => setNow(steadyNow());
    const begin = setTimeout(tick);
    const ticking = setInterval(tick, 1000);
    const ending = setTimeout(() => end(), Math.max(0, until - steadyNow()));
    return () => {
      clearTimeout(begin);
      clearInterval(ticking);
      clearTimeout(ending);
    };
  }, [until]);
  return until === undefined ? 0 : Math.max(0, until - now);
}

/** The same moment by the steady clock: the service tells its own time with each record. */
export function localTimeOf(
  target: number | string | undefined,
  serviceTime: number | string | undefined,
): number {
  return steadyNow() + msUntil(serviceTime ?? 0, target ?? 0);
}
