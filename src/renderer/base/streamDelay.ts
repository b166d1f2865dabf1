import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";

/**
 * By how many seconds viewers see the host later. He sets that for one live, which goes on with it after any
 * restart; the next one begins without. What he sets before he has chosen a live is for the one that he chooses.
 */
export function keepDelay(seconds: number): void {
  localStore.setList([
    { key: StoreKey.STREAM_DELAY_SECOND, value: seconds },
    { key: StoreKey.DELAYED_LIVE_ID, value: localStore.get(StoreKey.CURRENT_LIVE_ID) ?? "" },
  ]);
}

export function delayOf(liveId = ""): number {
  const isDelayed = localStore.get(StoreKey.DELAYED_LIVE_ID) === liveId;
  return (isDelayed && localStore.get(StoreKey.STREAM_DELAY_SECOND)) || 0;
}

/** He has chosen this live. */
export function takeWaitingDelay(liveId: string): void {
  if (localStore.get(StoreKey.DELAYED_LIVE_ID) === "")
    localStore.set(StoreKey.DELAYED_LIVE_ID, liveId);
}
