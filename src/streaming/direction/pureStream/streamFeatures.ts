import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { excludesPureStream, is4k } from "#streaming/direction/pureStream/pureStream.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** Features of which one may keep another from running. */
export const ExclusiveFeature = { HOT_STREAM: 0, LINK_MIC: 1, PURE_FLOW: 2 } as const;
export type ExclusiveFeature = (typeof ExclusiveFeature)[keyof typeof ExclusiveFeature];

export function canUseFeature(streamSdk: StreamSdk, feature: ExclusiveFeature): boolean {
  const { isStartHotStream, isStartPureStream } = streamSdk;
  rendererLogger.info("canUseFeature", feature, isStartHotStream, isStartPureStream);
  if (feature === ExclusiveFeature.PURE_FLOW) return !excludesPureStream(streamSdk);
  return feature === ExclusiveFeature.HOT_STREAM || !is4k();
}
