import { reaction } from "mobx";

import { isSameString } from "#common/text.ts";
import { registerAudioPlayoutCallback } from "#streaming/audio/audioPlayoutControl.ts";
import { followBeforeLiveDetect } from "#streaming/diagnostics/beforeLiveDetect.ts";
import { followLoad } from "#streaming/diagnostics/degrade/performanceControl.ts";
import { followDuringLiveDetect } from "#streaming/diagnostics/duringLiveDetect.ts";
import { tellOfLostWindows } from "#streaming/direction/layers/lostWindows.ts";
import { watchInterruption } from "#streaming/live/session/networkRetry.ts";
import { onAirHands } from "#streaming/live/session/onAirOrders.ts";
import { watchStandstill } from "#streaming/live/session/standstill.ts";
import { followStream } from "#streaming/live/session/streamStatus.ts";
import { tellOfStream } from "#streaming/live/session/tellOfStream.ts";
import { watchOverScreen } from "#streaming/preview/overScreen.ts";
import { sendProductPictures } from "#streaming/preview/productPictures.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { onAir } from "#streaming/state/onAir.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

/** What goes on beside the page for as long as there is an engine, and anew with the next one. */
export function followEngine({ streaming }: RootStore): () => void {
  onAir.serve(onAirHands);
  let endWatch: (() => void) | undefined;
  const follow = (streamSdk: StreamSdk | undefined) => {
    endWatch?.();
    endWatch = undefined;
    if (!streamSdk) return;
    followStream(streamSdk);
    registerAudioPlayoutCallback(streamSdk);
    const watches = [
      watchOverScreen(streamSdk),
      followBeforeLiveDetect(streamSdk),
      followDuringLiveDetect(streamSdk),
      followLoad(streamSdk),
      watchInterruption(),
      watchStandstill(),
      tellOfLostWindows(),
    ];
    endWatch = () => {
      for (const end of watches) end();
    };
  };
  const ends = [
    tellOfStream(),
    reaction(() => streaming.streamSdk, follow, { fireImmediately: true }),
    reaction(
      () => {
        const { closeImageCheckV2 } = streaming.terminalAIConfig ?? {};
        return isSameString(closeImageCheckV2, false) ? streaming.streamSdk : undefined;
      },
      (streamSdk) => streamSdk && sendProductPictures(streamSdk),
      { fireImmediately: true },
    ),
  ];
  return () => {
    for (const end of ends) end();
    endWatch?.();
  };
}
