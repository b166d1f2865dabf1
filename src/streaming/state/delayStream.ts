import { StoreKey } from "#common/storeKey.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { localStore } from "#renderer/base/stores.ts";

/** The workbench's store, as far as it is concerned here. */
interface DelayStreamStore {
  enableDelayStream: boolean;
  encryptProtocol: unknown;
}

/** Takes over what the service says of the live that is entered: may it be delayed, how is it pushed. */
export function applyLiveStreamFeatures(
  streaming: DelayStreamStore,
  info: Pick<LiveCheckInfo, "plinqFunction" | "needRtmp"> | undefined,
): void {
  const functions = info?.plinqFunction;
  const isEnabled = Array.isArray(functions) && functions.includes("delayStream");
  streaming.enableDelayStream = isEnabled;
  localStore.set(StoreKey.ENABLE_PUSH_DELAY_STREAM, isEnabled);
  if (info?.needRtmp) streaming.encryptProtocol = info.needRtmp;
}

/** Whether the host may delay his stream; windows without a workbench ask the stored answer alone. */
export const isDelayStreamEnabled = (
  streaming?: Pick<DelayStreamStore, "enableDelayStream">,
): boolean => streaming?.enableDelayStream || localStore.isOn(StoreKey.ENABLE_PUSH_DELAY_STREAM);
