import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  endPureStreamForGood,
  excludesPureStream,
  is4k,
} from "#streaming/direction/pureStream/pureStream.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** Features of which one may keep another from running. */
export const ExclusiveFeature = { HOT_STREAM: 0, LINK_MIC: 1, PURE_FLOW: 2 } as const;
export type ExclusiveFeature = (typeof ExclusiveFeature)[keyof typeof ExclusiveFeature];

const CALLING =
  "检测到您正在连麦，已为您自动关闭 “无贴片讲解” 功能，您可自行在 “直播设置” 中重新开启";

export function canUseFeature(streamSdk: StreamSdk, feature: ExclusiveFeature): boolean {
  const { isStartHotStream, isStartPureStream } = streamSdk;
  rendererLogger.info("canUseFeature", feature, isStartHotStream, isStartPureStream);
  if (feature === ExclusiveFeature.PURE_FLOW) return !excludesPureStream(streamSdk);
  return feature === ExclusiveFeature.HOT_STREAM || !is4k();
}

/** A guest has come: the machine has power for him or for the second stream. */
export function endPureStreamForCall(streamSdk: StreamSdk): void {
  if (!streamSdk.isStartPureStream) return;
  endPureStreamForGood();
  toast.info(CALLING, { seconds: 5 });
}
