import { DialogResult } from "#common/dialogResult.ts";
import { LiveStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import { continueLive } from "#streaming/live/session/startLive.ts";
import { showLive } from "#streaming/start/liveChanges.ts";
import { applyLiveStreamFeatures } from "#streaming/state/delayStream.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const LOOK_EVERY = 2000;
/** In milliseconds: a machine without power takes no leave, and the service waits for its stream. */
const NOTICED_WITHIN = 20_000;

/**
 * The program, or the whole machine, died while the host was on the air, or he has closed it while his live was
 * paused: his viewers wait in a room that is still open. He is told at once and goes on with one click; whatever he
 * answers, that live is the current one again. The question looks like no other, least of all like the one that ends
 * a live. `ready`: he can stream, as he has it set.
 */
export async function offerInterruptedLive(
  streaming: StreamingStore,
  ready: Promise<unknown>,
): Promise<void> {
  const { liveId, userId, isPaused = false } = localStore.get(StoreKey.INTERRUPTED_LIVE) ?? {};
  if (!liveId || userId !== localStore.get(StoreKey.LOGIN_ID)) return;
  const isBack = await showWhenWaiting(streaming, liveId, isPaused);
  rendererLogger.info("[streaming]interrupted live", liveId, isBack);
  await ready;
  const answer =
    isBack &&
    (await confirm({
      titleIcon: DialogTitleIcon.WARN,
      content: `${isPaused ? "直播已暂停" : "直播意外中断"}，直播间仍未关闭`,
      subContent: streaming.currentLiveDetail?.onlyPrivacy ? (
        <>
          这场直播<b>仅自己可见</b>，是否继续直播？
        </>
      ) : (
        "是否继续直播？"
      ),
      okText: "继续直播",
      showCancel: true,
      cancelText: "稍后",
      order: 999,
    }));
  // until the push runs the program can die once more
  if (answer === DialogResult.confirm) await continueLive(true);
  else localStore.delete(StoreKey.INTERRUPTED_LIVE);
}

/** False when the live has ended, or he went on with another one or, after a pause, elsewhere. */
async function showWhenWaiting(
  streaming: StreamingStore,
  liveId: string,
  isPaused: boolean,
): Promise<boolean> {
  let latest = Infinity;
  while (!streaming.currentLiveDetail) {
    try {
      const check = await liveRoomApi.queryLiveCheckInfo({ liveId });
      if (streaming.currentLiveDetail) return false;
      const { liveStatus, moreHotStreamUrl } = check;
      // a device that pushes in reserve belongs to its live, also while the other one is on the air
      const isPushed = liveStatus === LiveStatus.LIVE;
      if (!isPushed && liveStatus !== LiveStatus.PAUSE) return false;
      latest = Math.min(latest, performance.now() + NOTICED_WITHIN);
      const isLate = performance.now() > latest;
      if (isLate && isPaused) return false;
      // after a death the receiver may hold its stream for alive for minutes
      if (!isPushed || moreHotStreamUrl || isLate) {
        applyLiveStreamFeatures(streaming, check); // its delay goes on
        await showLive(streaming, liveId);
        return true;
      }
    } catch (error) {
      rendererLogger.info("[streaming]interrupted live", error); // the line may be coming back, too
    }
    await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY));
  }
  return false;
}
