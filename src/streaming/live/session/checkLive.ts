import { LiveStatus } from "#common/live.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { TraceRecord } from "#gateway/client/vgateClient.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { ViolationType } from "#renderer/base/tables/stream.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { takePunishment } from "#streaming/diagnostics/violations.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { applyLiveStreamFeatures } from "#streaming/state/delayStream.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";
import { violationStore } from "#streaming/state/violationStore.ts";

export const NO_LIVE = "直播间信息获取失败，请稍后重试";

export interface LiveCheck {
  liveValid: boolean;
  liveInfo?: LiveCheckInfo;
}

/** The service's word on the current live; the features that it allows are taken over. */
export async function fetchLiveCheck(
  liveId: string,
  limits: { timeout?: number } = {},
): Promise<LiveCheckInfo> {
  const trace: TraceRecord = { ...limits };
  const holds = untilHeSaysElse();
  const info = await liveRoomApi.queryLiveCheckInfo({ liveId }, trace);
  rendererLogger.info("[footer]newLiveInfo traceId", trace.traceId);
  if (holds()) applyLiveStreamFeatures(rootStore().streaming, info);
  return info;
}

/**
 * May the host start? Not with a live that he has left meanwhile, about which he reads nothing any more. With `strict`
 * he asks to stop: then a failed call is the caller's to handle, and a punishment keeps nobody on the air.
 */
export async function checkLiveInfo(
  strict = false,
  limits: { timeout?: number } = {},
): Promise<LiveCheck> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!live) return { liveValid: false };
  const holds = untilHeSaysElse();
  let liveInfo: LiveCheckInfo;
  try {
    liveInfo = await fetchLiveCheck(live.id, limits);
  } catch (error) {
    rendererLogger.info("[footer]checkLiveInfo failed", error);
    if (strict) throw error;
    if (holds()) void confirm({ closable: false, content: String(error), okText: "确定" });
    return { liveValid: false };
  }

  if (liveInfo.liveStatus === LiveStatus.END) {
    endByService(live.id);
    return { liveValid: false, liveInfo };
  }
  if (!holds()) return { liveValid: false };

  if (takePunishment(liveInfo, { showDialog: false }) && !strict)
    return { liveValid: false, liveInfo };

  const { punishInfo } = liveInfo;
  if (punishInfo?.isBlack) {
    void confirm({
      closable: false,
      content: punishInfo.reason,
      subContent: `限制期为：${punishInfo.startDate} - ${punishInfo.endDate}`,
      okText: "好的",
    });
    if (!strict) return { liveValid: false, liveInfo };
  }
  return { liveValid: true, liveInfo };
}

/** The account may manage the live; otherwise the host is told why not. */
export async function mayManageLive(limits: { timeout?: number } = {}): Promise<boolean> {
  const holds = untilHeSaysElse();
  try {
    const wanted = { subCodes: "LiveManage" };
    const { subPermissionMap } = await liveConfigApi.queryWhitelist(wanted, limits);
    if (subPermissionMap?.["LiveManage"]) return true;
  } catch (error) {
    rendererLogger.info("[footer]getAbSetting error:", error);
    if (holds()) toast.error(NO_LIVE);
    return false;
  }
  if (!holds()) return false;
  void confirm({
    closable: false,
    content: "当前子账号无推流权限，请联系主账号授权“直播管理”权限",
    okText: "好的",
  });
  return false;
}

/** Why a punished live cannot go on now. */
export function showViolationCheckModal(): void {
  const violation = violationStore.violationData;
  if (!violation?.isEffect || violation.type !== ViolationType.BLACK_SCREEN_SLIENT) return;
  void confirm({
    title: "暂时无法恢复",
    content: "当前直播画面已被黑屏处理，处罚结束后才能恢复直播",
    okText: "我知道了",
  });
}
