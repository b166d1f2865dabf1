import { isSameString } from "#common/text.ts";
import { canUseFeature, ExclusiveFeature } from "#streaming/direction/pureStream/streamFeatures.ts";
import { running } from "#streaming/sdk/programme.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

/**
 * Why the host cannot talk with others now; nothing when he can. `skipsIncomingSetting`: it is he who
 * calls, so that it does not matter whether others may call him.
 */
export function getLinkMicUnavailableReason(
  streaming: StreamingStore,
  skipsIncomingSetting = false,
): string | undefined {
  const { globalSetting: setting, currentLiveDetail: live } = streaming;
  if (streaming.linkmicDisabled) return "系统异常，连麦功能已关闭，请稍后重试";
  if (!canUseFeature(startedEngine(), ExclusiveFeature.LINK_MIC)) return "暂不支持连麦";
  if (!onAir.isPushing || running().word.isEnding) return "要先推流才能开始连麦";
  if (isSameString(live?.landscape, true)) return "只有竖屏直播场次才能连麦";
  if (!skipsIncomingSetting && !isSameString(setting.allowedIncomingCall, true))
    return "您已设置不允许连麦，请去直播间设置里修改";
  if (isSameString(setting.useSelfRtmp, true)) return "只有RTP推流方式才允许连麦";
  if (setting.streamDelaySecond > 0) return "延时推流中，不允许使用该能力";
  return undefined;
}

/** By which a caller's program knows why he was refused; other texts have none. */
export const refusalCodes: Readonly<Record<string, string>> = {
  暂不支持连麦: "unknown",
  要先推流才能开始连麦: "notStreaming",
  只有竖屏直播场次才能连麦: "landscape",
  "您已设置不允许连麦，请去直播间设置里修改": "deviceNotSupport",
  只有RTP推流方式才允许连麦: "module_not_support_rtmp",
  您当前已经在连麦中: "linked",
};
