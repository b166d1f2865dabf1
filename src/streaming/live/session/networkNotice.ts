import { DetectMode, DiagnosisCategory, DiagnosisItem } from "#common/diagnosis.ts";
import { DialogResult } from "#common/dialogResult.ts";
import { NetworkState } from "#common/stream.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { confirm, dialogStore } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { BROKEN } from "#streaming/live/session/streamErrors.ts";
import { running } from "#streaming/sdk/programme.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const DETECT_NETWORK = {
  detectMode: DetectMode.STREAMING,
  isBatchCallback: false,
  detectTypes: [
    { mainType: DiagnosisCategory.NETWORK, subTypes: [{ type: DiagnosisItem.NETWORK_STATE }] },
  ],
};

/** What the host is to read, or has not yet read: a bad line would pile up one dialog on the other. */
const unread = new Map<string, { timestamp: number; timer: ReturnType<typeof setTimeout> }>();
/** Pictures that arrive again are believed after so many milliseconds: what is over by then is no news. */
const PROVED_WITHIN = 2500;

/** The push suffers from the network: it is examined, and `networkRetry.ts` goes on with what is found. */
export function handleNetworkUnavailable(text: string): void {
  toast.close(PUSH_NOTICE.about); // that it had come back, perhaps
  if (featureSwitchStore.isOn("enableDetectNetworkUnavailable"))
    startedEngine().StartBeforeLiveDetect(DETECT_NETWORK);
  else tellNetworkLost(text);
}

export function tellNetworkLost(text = BROKEN): void {
  if (unread.has(text)) return;
  const notice = { timestamp: Date.now(), timer: setTimeout(tell, PROVED_WITHIN, false) };
  unread.set(text, notice);
  const { isInterrupted } = onAir;
  function tell(hasWaited: boolean): void {
    if (isInterrupted && !onAir.isInterrupted) {
      unread.delete(text); // he has left the air meanwhile
      return;
    }
    // the next connection stands, and has yet to show what it can
    if (!hasWaited && isInterrupted && running().network < NetworkState.OVLIVE_NETWORK_NONE) {
      notice.timer = setTimeout(tell, PROVED_WITHIN, true);
      return;
    }
    const { timestamp } = notice;
    const words = { content: text, okText: "我知道了" };
    void confirm({ ...words, closable: false, order: 999, timestamp }).then(() => {
      if (unread.get(text) === notice) unread.delete(text);
    });
  }
}

/** The stream arrives again: nobody need read that it does not. */
export function withdrawNetworkNotices(): void {
  for (const { timestamp, timer } of unread.values()) {
    clearTimeout(timer);
    dialogStore.hideConfirm(DialogResult.close, timestamp);
  }
  unread.clear();
}
