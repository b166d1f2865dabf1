import { createAtom, observable, reaction } from "mobx";

import type { LiveDetail } from "#common/live.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { localStore } from "#renderer/base/stores.ts";
import { delayOf } from "#renderer/base/streamDelay.ts";
import { running } from "#streaming/sdk/programme.ts";

/** The workbench's store, as far as it is concerned here. */
interface DelayStreamStore {
  enableDelayStream: boolean;
  encryptProtocol: unknown;
  readonly currentLiveDetail: LiveDetail | undefined;
}

/** Takes over what the service says of the live that is entered: may it be delayed, how is it pushed. */
export function applyLiveStreamFeatures(
  streaming: Pick<DelayStreamStore, "enableDelayStream" | "encryptProtocol">,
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

const changes = createAtom("delay of the live");
for (const key of [StoreKey.STREAM_DELAY_SECOND, StoreKey.DELAYED_LIVE_ID])
  localStore.onDidChange(key, () => changes.reportChanged());

/** In seconds; 0 for a live that may not be delayed. */
export function delayOfLive(
  streaming: Pick<DelayStreamStore, "enableDelayStream" | "currentLiveDetail">,
): number {
  changes.reportObserved();
  const seconds = delayOf(streaming.currentLiveDetail?.id);
  return isDelayStreamEnabled(streaming) ? seconds : 0;
}

export const delayCountdown = observable({ streamDelayCountdownSecond: 0 });

/** Until viewers get the first picture of a delayed stream: main knows when, whatever becomes of a page. */
export function countDownDelay(): () => void {
  let next: ReturnType<typeof setTimeout> | undefined;
  const count = (until: number) => {
    clearTimeout(next);
    const left = until - steadyNow();
    delayCountdown.streamDelayCountdownSecond = Math.max(0, Math.ceil(left / 1000));
    if (left > 0) next = setTimeout(() => count(until), left % 1000 || 1000);
  };
  const end = reaction(
    () => (running().isPushing ? running().delayedUntil : 0),
    (until) => count(until - Date.now() + steadyNow()),
    { fireImmediately: true },
  );
  return () => {
    end();
    clearTimeout(next);
  };
}
