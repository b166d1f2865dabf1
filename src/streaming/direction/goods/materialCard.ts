import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { cardAddress } from "#streaming/direction/goods/cardAddress.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { greenMaterial } from "#windows/greenMaterial.ts";
import { hostedPage } from "#windows/hostedPage.ts";

const BACKGROUNDS: readonly unknown[] = ["greenScreenCard", "aiGreenBack"];
const SIZE = { width: 600, height: 500 };

/** Where the host picks a material of that kind; it comes into the scene from there. */
export function openMaterialCard({ detail = {} }: MaterialEntry): void {
  const { streaming } = rootStore();
  if (BACKGROUNDS.includes(detail.value)) {
    const scene = startedEngine().getCurrentScene()?.name;
    openWindow(greenMaterial, { titleName: scene ? `-${scene}` : "" });
    return;
  }
  const url = cardAddress(detail, streaming.currentLiveDetail?.id);
  openWindow(hostedPage, { ...SIZE, url, innerInfo: { title: `${detail.name ?? ""}选择` } });
}
