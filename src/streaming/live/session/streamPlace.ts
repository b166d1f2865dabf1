import { isEqual } from "lodash-es";

import { LiveStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { retry } from "#renderer/base/retry.ts";
import { localStore } from "#renderer/base/stores.ts";
import { tryStopPureStream } from "#streaming/direction/pureStream/pureStream.ts";
import { fetchLiveCheck } from "#streaming/live/session/checkLive.ts";
import { endByService } from "#streaming/live/session/endedByService.ts";
import { reportStreamUnitChange } from "#streaming/live/session/streamReports.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** What the engine tells the service of this push; nothing for an ordinary one. */
export async function bindStream(info: LiveCheckInfo, goesOn = false): Promise<string | undefined> {
  const { streaming } = rootStore();
  startedEngine().isStartHotStream = Boolean(info.moreHotStreamUrl);
  const place = await streaming.getHotStreamInfo(info.moreHotStreamUrl, goesOn);
  const binding = JSON.parse(place ?? "{}") as Record<string, unknown>;
  for (const name of ["trans1080P", "transcodeImportant", "notCheck1080"] as const)
    if (info[name]) binding[name] = true;
  if (!info.notDuva && streaming.terminalAIConfig)
    startedEngine().SetTerminalAIConfig(streaming.terminalAIConfig);
  if (info.notPureLive) tryStopPureStream();
  const text = Object.keys(binding).length > 0 ? JSON.stringify(binding) : undefined;
  rendererLogger.info("[footer]extInfo", text);
  localStore.set(StoreKey.CURRENT_LIVE_EXT_INFO, text); // a page that comes back goes on with it
  return text;
}

const TRIES = 3;
/** One at a time, while viewers wait for pictures. */
let isLooking = false;

/**
 * The service says where the running stream belongs, and it goes there. Until then, and where nothing comes of it,
 * it stays where it is. `isWished`: by the service, also where it names the same place again.
 */
export async function moveStream(word: number, isWished: boolean): Promise<void> {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (!live || (isLooking && !isWished)) return;
  isLooking ||= !isWished;
  // a stream that has come back meanwhile is not cut again
  const holds = untilHeSaysElse(() => isWished || onAir.isInterrupted);
  if (isWished) rendererLogger.info("[footer]liveStreamUnitChange");
  try {
    const info = await retry(() => fetchLiveCheck(live.id), isWished ? TRIES : 0);
    if (info.liveStatus === LiveStatus.END) {
      endByService(live.id); // its word has not reached this page
      return;
    }
    if (!holds()) return;
    const own = streaming.hotStreamInfo;
    if (isWished) await bindStream(info, true);
    // the service names the next free place, and the host's own is taken by himself
    const isOwn = isWished && own !== undefined && isEqual(own, streaming.hotStreamInfo);
    startedEngine().bridge.MoveStream(word, isOwn ? undefined : info.pushAddress, isWished);
    if (isWished) reportStreamUnitChange(startedEngine());
  } catch (error) {
    rendererLogger.info("[footer]the stream stays where it is", error);
  } finally {
    if (!isWished) isLooking = false;
  }
}
