import { StoreKey } from "#common/storeKey.ts";
import { isOnAirSoon, StreamingState } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Why the program may not end now, in the host's words: he is on the air or records. */
export function reasonToStay(
  status = localStore.get<StreamingState>(StoreKey.CURRENT_STREAMING_STATUS),
): string | undefined {
  if (isOnAirSoon(status)) return "请先结束推流，再关闭页面";
  const recording = localStore.get(StoreKey.RECORD_STATUS);
  return isSameString(recording, StreamingState.RECORDING_STARTED)
    ? "录制中，请结束录制再关闭页面"
    : undefined;
}
