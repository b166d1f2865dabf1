/*
 * Warns about videos that lie over the camera and cover too much of the output, and removes them
 * when their time is used up. The engine's room status changes drive it: each one runs a look that
 * adds one to the count of each covering video. Counts, warnings and the used-up flag belong to
 * one live and start afresh when the live's id changes. The limits are shared by the module, so a
 * later answer from the service applies to a watch already running.
 */
import { Resolution } from "#common/resolution.ts";
import { SourceType } from "#common/sourceType.ts";
import { isLive } from "#common/streamState.ts";
import type { Source } from "#engine/models/source.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { shareCovered } from "#streaming/app/preview/coverage.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { removeSourceFromScene } from "#streaming/direction/removeSource.ts";
import { isValidMediaSource } from "#streaming/direction/validMedia.ts";

/** Viewers want the host: a video may cover so much of him, and that only for so many minutes of a live. */
const limit = { share: 0.5, minutes: 15 };

/** The service may set others. */
export async function askForOverScreenLimit(): Promise<void> {
  try {
    const wish = await liveConfigApi.fetchVideoSourceLimitConfig();
    // A missing value, text that is no number, or 0 leaves the present limit in force.
    limit.share = Number(wish["videoSourceExceedLimitPercent"]) || limit.share;
    limit.minutes = Number(wish["videoSourceExceedLimitTime"]) || limit.minutes;
  } catch (error) {
    rendererLogger.info("[Preview]no limit for videos", error);
  }
}

/**
 * The output sizes that can be measured. For another resolution covers() answers false, so no
 * video is counted or removed.
 */
const OUTPUTS: Partial<Record<Resolution, { width: number; height: number }>> = {
  [Resolution.RESOLUTION_1080X1920]: { width: 1080, height: 1920 },
  [Resolution.RESOLUTION_720X1280]: { width: 720, height: 1280 },
};
/**
 * Milliseconds between the warning and the removal of a video added after the time was used up.
 */
const REMOVED_AFTER = 60_000;

export function watchOverScreen(engine: StreamSdk): () => void {
  let liveId: string | undefined;
  let seconds = new Map<string, number>();
  let warned = new Set<string>();
  let isUsedUp = false;
  let isOver = false;

  const warn = (source: Source, text: string) => {
    warned.add(source.id);
    void rootStore().dialog.doConfirm({
      title: "温馨提示：",
      content: text,
      okText: "我知道了",
    });
  };
  const look = () => {
    const { streaming } = rootStore();
    const live = streaming.currentLiveDetail;
    // Comes before the checks below, so the counts are reset for a new live even when it is not
    // watched.
    if (live?.id !== liveId) {
      // another live has minutes of its own
      liveId = live?.id;
      seconds = new Map();
      warned = new Set();
      isUsedUp = false;
    }
    const isWatched =
      !live?.onlyPrivacy &&
      streaming.globalSetting.hasVideoSourceExceedLimit &&
      engine.getIsVideoSourceExceedLimit() &&
      isLive(engine.streamingStatus);
    if (isOver || !isWatched) return;
    const percent = `${100 * limit.share}%`;
    for (const source of videosOverCamera(engine)) {
      if (!covers(source)) continue;
      // Once one video has used up the time, another one that covers too much is not counted
      // first: it is warned about and removed a minute later. Being in warned keeps later looks
      // from starting a second timer.
      if (isUsedUp && !warned.has(source.id)) {
        warn(
          source,
          `系统检测到您添加的视频已经超过消费者屏幕的${percent}，且本场此类视频累计最长使用时间超过${limit.minutes}分钟。上传后一分钟内将自动移除此视频，请您知晓~`,
        );
        setTimeout(() => removeSourceFromScene(source), REMOVED_AFTER);
        continue;
      }
      // Time is kept for each source and is not summed over them. With a limit of 15 minutes, the
      // source is removed at a count of 900, and a look in which it does not cover enough leaves
      // its count as it was.
      const seen = (seconds.get(source.id) ?? 0) + 1;
      seconds.set(source.id, seen);
      if (seen >= 60 * limit.minutes) {
        isUsedUp = true;
        removeSourceFromScene(source);
      }
      // The first look that finds a source covering too much brings the notice, and the set keeps
      // it to one for each source in a live.
      if (!warned.has(source.id))
        warn(
          source,
          `系统检测到您添加的视频已经超过消费者屏幕的${percent}，本场此类视频累计最长使用时间为${limit.minutes}分钟。超出${limit.minutes}分钟后将自动移除视频，且本场不得再设置超过屏占比${percent}的视频，请您知晓~`,
        );
    }
  };
  engine.onRoomStatusChange(look);
  // The callback stays registered; the flag makes later looks return before they count, warn or
  // remove.
  return () => {
    isOver = true;
  };
}

function videosOverCamera(engine: StreamSdk): readonly Source[] {
  const sources = engine.getCurrentScene()?.getSourceListFlat() ?? [];
  const camera = sources.findIndex(({ type }) => type === SourceType.CAMERA);
  // What stands before the camera in the flat list is taken as lying over it. A camera at index 2
  // leaves indexes 0 and 1 to check, and one at index 0 leaves none. Without a camera the whole
  // list counts; a plain slice(0, -1) would drop its last source.
  return sources.slice(0, camera < 0 ? undefined : camera).filter(isValidMediaSource);
}

function covers(source: Source): boolean {
  const { streaming } = rootStore();
  const output = OUTPUTS[streaming.globalSetting.resolutionType];
  const transform = streaming.displayPreview?.getSourceTransformInfo(source);
  const { 位置: position, 大小: size } = (transform ?? {}) as {
    位置?: { x: { value: number }; y: { value: number } };
    大小?: { width: { value: number }; height: { value: number } };
  };
  // An unknown output size or a source without transform values cannot be measured and counts as
  // not covering.
  if (!output || !position || !size) return false;
  const box = {
    x: position.x.value,
    y: position.y.value,
    width: size.width.value,
    height: size.height.value,
  };
  // Reaching the limit is enough: with 0.5, a share of exactly 0.5 covers.
  return shareCovered(box, output) >= limit.share;
}
