import { StoreKey } from "#common/storeKey.ts";
import { isOnAirSoon, isRecording } from "#common/streamState.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Why the program may not end now, in the host's words: he is on the air or records. */
export function reasonToStay(): string | undefined {
  if (isOnAirSoon(localStore.get(StoreKey.CURRENT_STREAMING_STATUS)))
    return "请先结束推流，再关闭页面";
  return isRecording(localStore.get(StoreKey.RECORD_STATUS))
    ? "录制中，请结束录制再关闭页面"
    : undefined;
}
