import { StoreKey } from "#common/stores/storeKey.ts";
import { Resolution } from "#common/stream/resolution.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Features of which one may keep another from running. */
export const ExclusiveFeature = { HOT_STREAM: 0, LINK_MIC: 1, PURE_FLOW: 2 } as const;
export type ExclusiveFeature = (typeof ExclusiveFeature)[keyof typeof ExclusiveFeature];

export function canUseFeature(engine: StreamSdk | undefined, feature: ExclusiveFeature): boolean {
  if (!engine) return false;
  const is4k = Number(localStore.get(StoreKey.LAST_STREAM_RESOLUTION)) === Resolution.RESOLUTION_4K;
  return feature === ExclusiveFeature.HOT_STREAM || !is4k;
}
