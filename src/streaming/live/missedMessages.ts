import { LiveStatus } from "#common/live.ts";
import { isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { retry } from "#renderer/base/retry.ts";
import { takePunishment } from "#streaming/diagnostics/violations.ts";
import { askForTimepoint, endFilm } from "#streaming/direction/goods/timepoint.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { endTimepoint } from "#streaming/live/timepointMessage.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { oncePictureIsThere } from "#streaming/state/pictureIsThere.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";
import { violationStore } from "#streaming/state/violationStore.ts";

/**
 * The service says each thing once. What it has said while the line was down, or before this page could hear it,
 * is asked for: else the host would stay in a closed room, and his viewers before a cover or a film of goods.
 */
export async function noticeMissedMessages(): Promise<void> {
  const { streaming } = rootStore();
  const liveId = streaming.currentLiveDetail?.id;
  if (!liveId || !onAir.isWanted) return;
  const holds = untilHeSaysElse();
  try {
    const known = violationStore.violationData;
    const info = await retry(() => liveRoomApi.queryLiveCheckInfo({ liveId }), 3);
    if (info.liveStatus === LiveStatus.END) {
      endByService(liveId);
      return;
    }
    if (!holds()) return;
    // a message that has come meanwhile is newer
    if (violationStore.violationData === known) {
      const hasRead = known && isSameString(known.punishId, info.blackPunishInfo?.["punishId"]);
      takePunishment(info, { showDialog: !hasRead });
    }

    const explained = await retry(() => askForTimepoint(liveId), 3);
    if (explained && !explained.itemId && holds())
      oncePictureIsThere(explained.isOver ? endTimepoint : endFilm)();
  } catch (error) {
    rendererLogger.info("[BeamMsg]live check fail", error);
  }
}
