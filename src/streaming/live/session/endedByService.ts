import { LiveRoomStatus } from "#common/live.ts";
import { StopStreamReason } from "#common/stream.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { endWithLive } from "#streaming/diagnostics/violations.ts";
import { reportHotStreamCostReduction } from "#streaming/live/hotStreamCost.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import { running } from "#streaming/sdk/programme.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The host has a live ended himself, and waits for the answer. */
let ownEnd: { readonly liveId: string; readonly complete: () => void } | undefined;

/** The answer to his own end, or the service's word to everybody: whichever comes, and the other may be lost. */
export async function endedAtService(
  liveId: string,
  answer: Promise<{ result?: unknown }>,
): Promise<boolean> {
  const told = new Promise<boolean>((resolve) => {
    ownEnd = { liveId, complete: () => resolve(true) };
  });
  try {
    return await Promise.race([answer.then(({ result }) => Boolean(result)), told]);
  } finally {
    ownEnd = undefined;
  }
}

/** The room is closed: nobody streams on into it. The host may have gone on to another live since. */
export function endByService(liveId: string | undefined): void {
  if (ownEnd && ownEnd.liveId === liveId) {
    ownEnd.complete();
    return;
  }
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  const current = live?.id ?? running().word.live;
  if (current === undefined || current !== liveId) return; // or he has ended it himself, and the answer was first
  if (live && live.roomStatus !== LiveRoomStatus.END) {
    if (streaming.hotStreamInfo) reportHotStreamCostReduction(live);
    streaming.onCurrentLiveEnded();
    void confirm({
      closable: false,
      content: "由于直播间已关闭，将自动停止推流",
      okText: "结束直播",
    });
  }
  tryStopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL);
  endWithLive();
}
