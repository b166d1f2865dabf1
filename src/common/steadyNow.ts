declare const performance: { readonly timeOrigin: number; now(): number };

/**
 * Milliseconds since 1970 that go on evenly when the machine's clock is set: for whatever runs for a time, or
 * until its time is over. A page that begins afterwards begins with the new time.
 */
export const steadyNow = (): number => performance.timeOrigin + performance.now();
