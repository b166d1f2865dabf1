import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveDetailMode, type LiveDetail } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { fetchLiveCheck, NO_LIVE } from "#streaming/live/session/checkLive.ts";
import { mayEnterLive } from "#streaming/live/session/enterLive.ts";
import { parseLiveDetail } from "#streaming/state/liveDetail.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { pageState } from "#streaming/state/pageState.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { choosing, untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

interface LiveChange {
  mode?: LiveDetailMode;
  liveId?: string;
  newLiveDetail?: LiveDetail;
}

/** Follows what the live selector and the live's editor do. Returns what ends it. */
export function followLiveChanges(streaming: StreamingStore): () => void {
  return shell.on(IpcChannel.LIVE_DETAIL_CHANGED, (message) => {
    const change = (message ?? {}) as LiveChange;
    rendererLogger.info(IpcChannel.LIVE_DETAIL_CHANGED, change.mode, change.liveId);
    take(streaming, change).catch((error: unknown) => {
      rendererLogger.info("[streaming]live change fail", error);
      toast.error(NO_LIVE);
    });
  });
}

async function take(streaming: StreamingStore, change: LiveChange): Promise<void> {
  const { mode, liveId, newLiveDetail } = change;
  if (mode === LiveDetailMode.EDIT && liveId) {
    await showLive(streaming, liveId);
    pageState.setEditVisible(false);
  } else if (mode === LiveDetailMode.CANCEL) {
    pageState.setSelectorVisible(false);
    pageState.setEditVisible(false);
  } else if (mode === LiveDetailMode.CREATE && liveId) {
    streaming.setHasLiveList(true);
    if (mayLeaveLive(streaming, liveId))
      await choosing(liveId, async () => {
        await askForFeatures(liveId);
        await showLive(streaming, liveId);
      });
    pageState.setSelectorVisible(false);
  } else if (newLiveDetail) {
    pageState.setSelectorVisible(false);
    if (!mayLeaveLive(streaming, newLiveDetail.id)) return;
    const hadNone = !streaming.currentLiveDetail;
    const enter = () => enterLive(streaming, newLiveDetail);
    if ((await choosing(newLiveDetail.id, enter)) && hadNone) {
      streaming.shouldRestorePreview();
      streaming.checkLive96Hours();
    }
  }
}

/** A new live has its delay from the beginning, not only after its first start. */
async function askForFeatures(liveId: string): Promise<void> {
  try {
    await fetchLiveCheck(liveId);
  } catch (error) {
    rendererLogger.info("[streaming]no features of the new live", error); // asked again at its start
  }
}

/** What viewers see belongs to the current live: with another one in its place nobody could end it. */
function mayLeaveLive({ currentLiveDetail: live }: StreamingStore, next: string): boolean {
  const isOnAir = live !== undefined && live.id !== next && onAir.isWanted;
  if (isOnAir) toast.warning("正在直播中，请先结束推流再切换场次");
  return !isOnAir;
}

/** Makes a live that was handed over the current one, if it may be. */
export async function enterLive(streaming: StreamingStore, live: LiveDetail): Promise<boolean> {
  const holds = untilHeSaysElse();
  if (!(await mayEnterLive(streaming, live.id)) || !holds()) return false;
  if (live.topic) setLive(streaming, live);
  else await showLive(streaming, live.id); // whoever hands it over may know its name only
  return true;
}

/** Makes the live the current one, as the service describes it now. */
export async function showLive(streaming: StreamingStore, liveId: string): Promise<void> {
  const holds = untilHeSaysElse();
  const { liveInfoDOString } = await liveRoomApi.fetchLiveDetail({ liveId });
  const live = parseLiveDetail(liveInfoDOString);
  // what he has edited holds, whatever he has said since
  if (live && (holds() || live.id === streaming.currentLiveDetail?.id)) setLive(streaming, live);
}

function setLive(streaming: StreamingStore, live: LiveDetail): void {
  localStore.set(StoreKey.CURRENT_LIVE_DETAIL_STR, JSON.stringify(live));
  streaming.setCurrentLiveDetail(live);
}
