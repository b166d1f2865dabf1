import { DetectMode } from "#common/detectMode.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";

const DETECT_NETWORK = {
  detectMode: DetectMode.STREAMING,
  isBatchCallback: false,
  detectTypes: [{ mainType: "network", subTypes: [{ type: "networkState" }] }],
};

/** What the host has not yet read: a bad line would pile up one dialog on the other. */
const unread = new Set<string>();

/** The push suffers from the network: it is examined, or the host is told at once. */
export function handleNetworkUnavailable(text: string): void {
  const { dialog, streaming } = rootStore();
  if (featureSwitchStore.isOn("enableDetectNetworkUnavailable"))
    streaming.streamSdk?.StartBeforeLiveDetect(DETECT_NETWORK);
  if (unread.has(text)) return;
  unread.add(text);
  void dialog
    .doConfirm({ closable: false, content: text, okText: "我知道了", order: 999 })
    .then(() => unread.delete(text));
}
