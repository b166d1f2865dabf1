import { DialogResult } from "#common/dialogResult.ts";
import { LiveStatus } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { PushStreamType } from "#common/stream.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { applyLiveStreamFeatures } from "#streaming/state/delayStream.ts";
import { onAir } from "#streaming/state/onAir.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** Streams of its own that a digital host sends do not keep anybody out. */
export const isDigitalMix = ({ isMixedLive, pushStreamType }: LiveCheckInfo): boolean =>
  isSameString(isMixedLive, true) && pushStreamType === PushStreamType.DIGITAL;

/** Whether the live may become this workbench's current one; the host is told why not. */
export async function mayEnterLive(streaming: StreamingStore, liveId: string): Promise<boolean> {
  const holds = untilHeSaysElse();
  let info: LiveCheckInfo;
  try {
    info = await liveRoomApi.queryLiveCheckInfo({ liveId });
    if (!holds()) return false;
    applyLiveStreamFeatures(streaming, info);
  } catch (error) {
    rendererLogger.info("[streaming]mayEnterLive failed", error);
    if (holds()) await explainFailure(liveId, textOf(error));
    return false;
  }

  let place: string | undefined;
  try {
    place = await streaming.getHotStreamInfo(info.moreHotStreamUrl);
  } catch (error) {
    rendererLogger.info("[streaming]checkLiveNotStreamingInOtherPlatform error:", error);
    return true;
  }
  localStore.set(StoreKey.IS_HOT_STREAM, Boolean(place));
  const isPushedElsewhere =
    !place && info.liveStatus === LiveStatus.LIVE && !onAir.isWanted && !isDigitalMix(info);
  if (!isPushedElsewhere) return true;
  const answer = await confirm({
    content: "有其他设备正在推流，是否进入场控？",
    okText: "进入场控",
    showCancel: true,
    cancelText: "留在这里",
  });
  if (answer !== DialogResult.confirm) return true;
  openLiveControl(liveId);
  return false;
}

async function explainFailure(liveId: string, text: string): Promise<void> {
  if (!text.includes("拉流直播")) {
    void confirm({ closable: false, content: text, okText: "确定" });
    return;
  }
  const answer = await confirm({
    title: "警告",
    content: text,
    okText: "前往中控台",
    showCancel: true,
    cancelText: "留在这里",
  });
  if (answer === DialogResult.confirm) openLiveControl(liveId);
}

/** The live platform's own page for a live, in the system's browser. */
export function openLiveControl(liveId: string): void {
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  const query = new URLSearchParams({ liveId, liveMode: "livePushed", theme: "dark" });
  openExternal(`${platform}/restful/index/live/control?${query}`);
}
