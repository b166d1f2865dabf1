import { reaction } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { downloaderStore } from "#renderer/base/stores.ts";
import { playOnce } from "#streaming/direction/newSources/playOnce.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

/** Plays the clip whose time has come, once and over the whole picture. Returns what ends it. */
export function playAtmosphere({ streaming, material }: RootStore): () => void {
  return reaction(
    () => material.atmosphereMaterial,
    (clip) => {
      if (!clip || !streaming.streamSdk?.checkIsStreaming()) return;
      const [address = ""] = clip.materialLocationPC;
      const files = downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP);
      const file = files?.[address];
      if (typeof file === "string") playOnce(file, "活动氛围素材");
      material.clearAtmosphereMaterial();
    },
  );
}
