import { LiveRoomStatus, LiveStatus, StreamStatus } from "#common/live.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { isDigitalMix } from "#streaming/live/session/enterLive.ts";
import { upcomingLives } from "#streaming/start/upcomingLives.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

/** More than anybody plans ahead. */
const PLANNED = 50;

/** Finds out whether the host has a live to choose; the selector opens with a new one otherwise. */
export async function checkHasLiveList(streaming: StreamingStore): Promise<void> {
  try {
    const [room] = (await liveRoomApi.listRooms()).rooms ?? [];
    if (!room) {
      streaming.setHasLiveList(false);
      return;
    }
    const { roomNum } = room;
    streaming.setRoomNum(roomNum);
    const list = async (roomStatus: LiveRoomStatus, pageSize: number) =>
      (await liveRoomApi.queryLiveList({ roomNum, pageNum: 1, pageSize, roomStatus })).data ?? [];

    const [living] = await list(LiveRoomStatus.LIVING, 1);
    rendererLogger.info("[streaming]checkHasLiveList currentOnliveLive", Boolean(living));
    if (living) {
      const info = await liveRoomApi.queryLiveCheckInfo({ liveId: living.id });
      streaming.setHasLiveList(canBeJoined(living.streamStatus, info));
      return;
    }
    const ready = upcomingLives(
      await list(LiveRoomStatus.READY, PLANNED), // a missed one may stand before the next
      Date.now() + streaming.cdnTimeGap,
    );
    rendererLogger.info("[streaming]checkHasLiveList filterReadyList Length", ready.length);
    streaming.setHasLiveList(ready.length > 0);
  } catch (error) {
    rendererLogger.info("[streaming]checkHasLiveList fail", error);
  }
}

/** Nobody else pushes it, or it takes several streams. */
function canBeJoined(streamStatus: StreamStatus, info: LiveCheckInfo): boolean {
  return (
    Boolean(info.moreHotStreamUrl) ||
    streamStatus !== StreamStatus.LIVING ||
    info.liveStatus !== LiveStatus.LIVE ||
    isDigitalMix(info)
  );
}
