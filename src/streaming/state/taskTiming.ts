import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const EVERY = 60_000;

/** Tells the service every minute how long the host has been on the air; the main device does. */
export function reportTaskTiming(
  store: StreamingStore,
  liveId: string,
): ReturnType<typeof setInterval> {
  let last = performance.now();
  return setInterval(async () => {
    if (store.hotStreamInfo && !store.hotStreamIsMain) return;
    const interval = Math.floor((performance.now() - last) / 1000);
    last = performance.now();
    try {
      await liveRoomApi.reportTaskTiming({ liveId, interval });
    } catch (error) {
      rendererLogger.info("[streamingStore]reportTaskTiming fail", error);
    }
  }, EVERY);
}
