import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { clockShift } from "#platform/media/programme/clockShift.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

const LOOK_EVERY = 2000;
/** In milliseconds; less is the clock's own care for itself. */
const IS_SET = 1000;

/** How far the service's clock is ahead of ours, in milliseconds; nothing when it does not tell. */
export async function queryClockGap(): Promise<number | undefined> {
  try {
    const asked = Date.now();
    const { t } = await liveConfigApi.fetchServiceTime();
    return Number(t) - Math.round((asked + Date.now()) / 2);
  } catch (error) {
    rendererLogger.info("[streaming]service time fail", error);
    return undefined;
  }
}

/**
 * Tells the gap anew when our clock has been set, or the machine has slept: which of the two, only the service's
 * answer shows. Returns what ends it.
 */
export function watchClockGap(onGap: (gap: number) => void): () => void {
  let known = clockShift();
  const look = async () => {
    const shift = clockShift();
    if (Math.abs(shift - known) < IS_SET) return;
    const gap = await queryClockGap();
    if (gap === undefined) return; // the next look asks again
    known = shift;
    onGap(gap);
  };
  const timer = setInterval(() => void look(), LOOK_EVERY);
  return () => clearInterval(timer);
}
