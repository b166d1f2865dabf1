import { DialogResult } from "#common/dialogResult.ts";
import { type LiveDetail, LiveRoomStatus, LiveStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import waitingFans from "#streaming/live/waiting.svg";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { hisLive } from "#streaming/state/untilHeSaysElse.ts";

/**
 * The service has been asked to open a room. Whatever becomes of the answer, of this page or of the host's choice:
 * where viewers can come in, he goes on or ends it, and never forgets it.
 */

/** How long, and how often, in milliseconds: a slow service may open the room after all. */
const MAY_OPEN = { within: 60_000, every: 4000 };

/** For the page or the program that comes after this one. */
export function keepAskedRoom(liveId: string): void {
  const userId = localStore.get(StoreKey.LOGIN_ID);
  localStore.set(StoreKey.INTERRUPTED_LIVE, { liveId, userId, isPaused: true });
}

export function forgetAskedRoom(): void {
  localStore.delete(StoreKey.INTERRUPTED_LIVE);
}

/** A page before this one was lost while it waited for the answer. */
export function lookForAskedRoom(live: LiveDetail): void {
  const isAsked = localStore.get(StoreKey.INTERRUPTED_LIVE)?.liveId === live.id;
  if (isAsked && live.roomStatus === LiveRoomStatus.READY) void awaitOpenRoom(live);
}

/** The answer was lost, and the room may open all the same. */
export async function awaitOpenRoom(live: LiveDetail): Promise<void> {
  const { streaming } = rootStore();
  keepAskedRoom(live.id);
  for (const until = performance.now() + MAY_OPEN.within; performance.now() < until;) {
    const info = await liveRoomApi.queryLiveCheckInfo({ liveId: live.id }).catch(() => undefined);
    const current = streaming.currentLiveDetail;
    if (current?.id === live.id && current.roomStatus !== LiveRoomStatus.READY) return;
    if (info?.liveStatus === LiveStatus.PAUSE) {
      noticeOpenRoom(live);
      return;
    }
    await new Promise((done) => setTimeout(done, MAY_OPEN.every));
  }
}

/** It is open, and nobody comes: he has gone on to another live, or has left the way to this one. */
export function noticeOpenRoom(live: LiveDetail): void {
  const { streaming } = rootStore();
  const { currentLiveDetail: current } = streaming;
  if (current?.id === live.id)
    streaming.setCurrentLiveDetail({ ...current, roomStatus: LiveRoomStatus.LIVING });
  const chosen = hisLive();
  if (chosen !== undefined && chosen !== live.id) void offerOpenRoom(live);
}

async function offerOpenRoom(live: LiveDetail): Promise<void> {
  const answer = await confirm({
    contentIcon: waitingFans,
    content: `“${live.title ?? live.id}”的直播间已经开启，观众可能正在等您`,
    subContent: "是否回到这场直播？",
    okText: "回到这场直播",
    showCancel: true,
    cancelText: "稍后",
  });
  if (answer === DialogResult.confirm && !onAir.isWanted)
    rootStore().streaming.setCurrentLiveDetail({ ...live, roomStatus: LiveRoomStatus.LIVING });
}
