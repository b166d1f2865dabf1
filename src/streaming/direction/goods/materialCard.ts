import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { cardAddress } from "#streaming/direction/goods/cardAddress.ts";
import { openHostedPage } from "#streaming/direction/goods/hostedPage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const BACKGROUNDS: readonly unknown[] = ["greenScreenCard", "aiGreenBack"];
const SIZE = { width: 600, height: 500 };

/** Where the host picks a material of that kind; it comes into the scene from there. */
export function openMaterialCard({ detail = {} }: MaterialEntry): void {
  const { streaming } = rootStore();
  if (BACKGROUNDS.includes(detail.value)) {
    const scene = streaming.streamSdk?.getCurrentScene()?.name;
    const mountData = { titleName: scene ? `-${scene}` : "" };
    shell.post(IpcChannel.OPEN_WINDOW, { type: WindowType.GREEM_MATERIAL, mountData });
    return;
  }
  const address = cardAddress(detail, streaming.currentLiveDetail?.id);
  openHostedPage(address, `${detail.name ?? ""}选择`, SIZE);
}
