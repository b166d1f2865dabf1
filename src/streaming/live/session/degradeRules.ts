import { isSameString } from "#common/text.ts";

/** When the streams of a guaranteed live count as broken; pure. */

export type DegradeError = "streamStatusDegrade" | "interruptionDegrade";

/** What the service answers about the streams of a live. */
export interface DegradeAnswer {
  readonly enableLoop?: unknown;
  readonly moreHotStreamInfo?: unknown;
  readonly loopMilliseconds?: unknown;
  readonly degradeType?: unknown;
  readonly streamStatusDegrade?: {
    readonly currentError?: unknown;
    readonly consecutiveErrorNum?: number;
  };
  readonly interruptionDegrade?: {
    readonly timeWindowMinutes?: number;
    readonly cumulativeErrorNum?: number;
  };
}

export interface Checks {
  /** When was looked, the loop's start first. */
  readonly times: readonly number[];
  /** The inconsistent answers in a row. */
  readonly errors: readonly { readonly timestamp: number; readonly traceId: string | undefined }[];
}
export const NO_CHECKS: Checks = { times: [], errors: [] };

interface Interruption {
  readonly timestamp: number;
}

export function checkedOnce(
  before: Checks,
  { streamStatusDegrade = {}, interruptionDegrade = {} }: DegradeAnswer,
  seen: { now: number; traceId: string | undefined; stopped: readonly unknown[] },
): { checks: Checks; stopped: readonly unknown[]; error: DegradeError | undefined } {
  const { now, traceId } = seen;
  const window = (interruptionDegrade.timeWindowMinutes ?? Infinity) * 60_000;
  let times = [...before.times, now];
  let stopped = seen.stopped as readonly Interruption[];
  if (now - (times[0] ?? now) >= window) {
    times = times.slice(1);
    const [first = now] = times;
    stopped = stopped.filter(({ timestamp }) => timestamp >= first && timestamp <= now);
  }
  const errors = isSameString(streamStatusDegrade.currentError, true)
    ? [...before.errors, { timestamp: now, traceId }]
    : [];
  const isInterrupted = stopped.length >= (interruptionDegrade.cumulativeErrorNum ?? Infinity);
  const isInconsistent = errors.length >= (streamStatusDegrade.consecutiveErrorNum ?? Infinity);
  const error = isInterrupted
    ? "interruptionDegrade"
    : isInconsistent
      ? "streamStatusDegrade"
      : undefined;
  return { checks: { times, errors }, stopped, error };
}
