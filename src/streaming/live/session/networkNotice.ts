import { DetectMode, DiagnosisCategory, DiagnosisItem } from "#common/diagnosis.ts";
import { DialogResult } from "#common/dialogResult.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { BROKEN } from "#streaming/live/session/streamErrors.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

const DETECT_NETWORK = {
  detectMode: DetectMode.STREAMING,
  isBatchCallback: false,
  detectTypes: [
    { mainType: DiagnosisCategory.NETWORK, subTypes: [{ type: DiagnosisItem.NETWORK_STATE }] },
  ],
};

/** What the host has not yet read, and since when: a bad line would pile up one dialog on the other. */
const unread = new Map<string, number>();

/** The push suffers from the network: it is examined, and `networkRetry.ts` goes on with what is found. */
export function handleNetworkUnavailable(text: string): void {
  toast.close(PUSH_NOTICE.about); // that it had come back, perhaps
  if (featureSwitchStore.isOn("enableDetectNetworkUnavailable"))
    startedSdk().StartBeforeLiveDetect(DETECT_NETWORK);
  else tellNetworkLost(text);
}

export function tellNetworkLost(text = BROKEN): void {
  if (unread.has(text)) return;
  const timestamp = Date.now();
  unread.set(text, timestamp);
  void confirm({ closable: false, content: text, okText: "我知道了", order: 999, timestamp }).then(
    () => unread.delete(text),
  );
}

/** The stream arrives again: nobody need read that it does not. */
export function withdrawNetworkNotices(): void {
  for (const timestamp of unread.values())
    rootStore().dialog.hideConfirm(DialogResult.close, timestamp);
}
