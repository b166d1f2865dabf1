import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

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
