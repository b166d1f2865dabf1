/** Whether the outcome of a push counts as a failure: one that was mended at once or long ago does not. */

export const LIVE_GRADE = { vip: 1, normal: 0 } as const;

/** Values of the event that counts successful streams. */
export const STREAM_RESULT = { success: 1, failed: 0 } as const;

export interface SuccessRateConfig {
  /** Seconds since the last failure between which a new outcome counts as one. */
  minIntervalForNormal?: number;
  maxIntervalForNormal?: number;
  minIntervalForVIP?: number;
  maxIntervalForVIP?: number;
  liveIdListForVIP?: readonly (string | number)[];
}

/** What is kept from one outcome to the next. */
export interface PushRecord {
  /** Milliseconds since 1970. */
  failedAt: number | undefined;
  /** Failures since the last success. */
  retries: number;
}

interface Outcome {
  isSuccess: boolean;
  liveId: string;
  now: number;
}

export interface PushVerdict {
  kept: PushRecord;
  /** Nothing is told of a failure that may still be mended. */
  told?: { is_success: 0 | 1; is_vip_live: 0 | 1; duration: number; retry_count: number };
}

export function judgePush(
  { isSuccess, liveId, now }: Outcome,
  { failedAt, retries }: PushRecord,
  config: SuccessRateConfig,
): PushVerdict {
  const isVip = (config.liveIdListForVIP ?? []).some((id) => String(id) === liveId);
  const { minIntervalForNormal: min = 0, maxIntervalForNormal: max = 0 } = config;
  const { minIntervalForVIP = 0, maxIntervalForVIP = 0 } = config;
  const [least, most] = isVip ? [minIntervalForVIP, maxIntervalForVIP] : [min, max];
  const since = failedAt === undefined ? undefined : (now - failedAt) / 1000;
  const duration = since !== undefined && isSuccess ? Math.floor(since) : since;
  const counts = duration !== undefined && least <= duration && duration <= most;
  const failure = {
    is_success: STREAM_RESULT.failed,
    is_vip_live: isVip ? LIVE_GRADE.vip : LIVE_GRADE.normal,
    duration: duration ?? 0,
  } as const;
  if (isSuccess)
    return {
      kept: { failedAt: undefined, retries: 0 },
      told: {
        ...failure,
        ...(!counts && { is_success: STREAM_RESULT.success, duration: 0 }),
        retry_count: retries,
      },
    };
  const isTooSoon = duration !== undefined && duration < least;
  return {
    kept: { failedAt: isTooSoon ? failedAt : now, retries: retries + 1 },
    ...(counts && { told: { ...failure, retry_count: retries + 1 } }),
  };
}
