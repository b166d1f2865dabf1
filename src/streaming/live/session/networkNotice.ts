import { featureSwitchStore } from "#renderer/base/stores.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";

const DETECT_NETWORK = {
  detectMode: "streaming",
  isBatchCallback: false,
  detectTypes: [{ mainType: "network", subTypes: [{ type: "networkState" }] }],
};

/** The push suffers from the network: it is examined, or the host is told at once. */
export function handleNetworkUnavailable(text: string): void {
  const { dialog, streaming } = rootStore();
  if (featureSwitchStore.isOn("enableDetectNetworkUnavailable"))
    streaming.streamSdk?.StartBeforeLiveDetect(DETECT_NETWORK);
  void dialog.doConfirm({ closable: false, content: text, okText: "我知道了", order: 999 });
}
