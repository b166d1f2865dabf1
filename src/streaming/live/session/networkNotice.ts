import { DetectMode, DiagnosisCategory, DiagnosisItem } from "#common/diagnosis.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { BROKEN } from "#streaming/live/session/streamErrors.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { pushTrouble } from "#streaming/state/streamWords.ts";

const DETECT_NETWORK = {
  detectMode: DetectMode.STREAMING,
  isBatchCallback: false,
  detectTypes: [
    { mainType: DiagnosisCategory.NETWORK, subTypes: [{ type: DiagnosisItem.NETWORK_STATE }] },
  ],
};

/** The push suffers from the network: it is examined, and `networkRetry.ts` goes on with what is found. */
export function handleNetworkUnavailable(text: string): void {
  toast.close(PUSH_NOTICE.about); // that it had come back, perhaps
  if (featureSwitchStore.isOn("enableDetectNetworkUnavailable"))
    startedEngine().StartBeforeLiveDetect(DETECT_NETWORK);
  else tellNetworkLost(text);
}

/** He reads it until it is over; what he has read he is told again only when it is found again. */
export function tellNetworkLost(text = BROKEN): void {
  if (pushTrouble.loss?.text === text) return;
  pushTrouble.loss = { text, since: steadyNow(), hasStopped: onAir.isInterrupted };
}
