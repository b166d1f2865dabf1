import { Resolution } from "#common/streamSettings.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { findFirstCameraIndex } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { isValidMediaSource } from "#streaming/direction/localFiles/validMedia.ts";
import { shareCovered } from "#streaming/preview/coverage.ts";
import type { DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Viewers want the host: a video may cover so much of him, and that only for so many minutes of a live. */
const limit = { share: 0.5, minutes: 15 };

/** The service may set others. */
export async function askForOverScreenLimit(): Promise<void> {
  try {
    const wish = await liveConfigApi.fetchVideoSourceLimitConfig();
    limit.share = Number(wish["videoSourceExceedLimitPercent"]) || limit.share;
    limit.minutes = Number(wish["videoSourceExceedLimitTime"]) || limit.minutes;
  } catch (error) {
    rendererLogger.info("[Preview]no limit for videos", error);
  }
}

/** Others are not watched. */
const OUTPUTS: readonly number[] = [
  Resolution.RESOLUTION_1080X1920,
  Resolution.RESOLUTION_720X1280,
];
const REMOVED_AFTER = 60_000;

/** What one live has had of it; by the sources' ids. */
const countFor = (liveId: string | undefined) => ({
  liveId,
  seconds: new Map<string, number>(),
  warned: new Set<string>(),
  /** One video has had all the minutes. */
  isUsedUp: false,
  removals: [] as ReturnType<typeof setTimeout>[],
});
let count = countFor(undefined);

/** While the host drags a source nothing is counted. */
export const hand = { isDragging: false };

/** Looks once a second while the engine runs. */
export function watchOverScreen(streamSdk: StreamSdk): () => void {
  return streamSdk.onRoomStatusChange(() => look(streamSdk));
}

function look(streamSdk: StreamSdk): void {
  const { streaming } = rootStore();
  const live = streaming.currentLiveDetail;
  if (live?.id !== count.liveId) {
    // another live has minutes of its own
    for (const removal of count.removals) clearTimeout(removal);
    count = countFor(live?.id);
  }
  const isWatched =
    !hand.isDragging &&
    !live?.onlyPrivacy &&
    streaming.globalSetting.hasVideoSourceExceedLimit &&
    streamSdk.getIsVideoSourceExceedLimit() &&
    onAir.isSeen;
  if (isWatched) videosOverCamera(streamSdk).filter(covers).forEach(countSecond);
}

function countSecond(source: Source): void {
  const { id } = source;
  const [percent, minutes] = [`${100 * limit.share}%`, `${limit.minutes}分钟`];
  if (count.isUsedUp && !count.warned.has(id)) {
    warn(
      id,
      `系统检测到您添加的视频已经超过消费者屏幕的${percent}，且本场此类视频累计最长使用时间超过${minutes}。上传后一分钟内将自动移除此视频，请您知晓~`,
    );
    count.removals.push(setTimeout(() => removeSourceFromScene(source), REMOVED_AFTER));
    return;
  }
  const seconds = (count.seconds.get(id) ?? 0) + 1;
  count.seconds.set(id, seconds);
  if (seconds >= 60 * limit.minutes) {
    count.isUsedUp = true;
    removeSourceFromScene(source);
  }
  if (!count.warned.has(id))
    warn(
      id,
      `系统检测到您添加的视频已经超过消费者屏幕的${percent}，本场此类视频累计最长使用时间为${minutes}。超出${minutes}后将自动移除视频，且本场不得再设置超过屏占比${percent}的视频，请您知晓~`,
    );
}

function warn(id: string, content: string): void {
  count.warned.add(id);
  void confirm({ title: "温馨提示：", content, okText: "我知道了" });
}

/** Whether the selected source is as large as nothing may become any more in this live. */
export function isTooLarge(source: Source): boolean {
  const { currentLiveDetail: live } = rootStore().streaming;
  return count.isUsedUp && !live?.onlyPrivacy && onAir.isSeen && covers(source);
}

function videosOverCamera(streamSdk: StreamSdk): readonly Source[] {
  const sources = streamSdk.getCurrentScene()?.getSourceListFlat() ?? [];
  const camera = findFirstCameraIndex(sources);
  return sources
    .slice(0, camera < 0 ? undefined : camera)
    .filter((source) => isValidMediaSource(source) && !source.isCleared);
}

function covers(source: Source): boolean {
  // as it is sent: for a small camera that is less than the host has set
  const sent = startedEngine().getStreamSettings();
  const box = boxInPicture(source);
  if (!box || !OUTPUTS.includes(Number(sent["ResolutionType"]))) return false;
  const output = { width: Number(sent["base_width"]), height: Number(sent["base_height"]) };
  return shareCovered(box, output) >= limit.share;
}

/** In pixels of the viewers' picture. */
export function boxInPicture(source: Source): DisplayBox | undefined {
  const transform = rootStore().streaming.displayPreview?.getSourceTransformInfo(source);
  if (!transform) return undefined;
  const { 位置: position, 大小: size } = transform;
  return {
    x: position.x.value,
    y: position.y.value,
    width: size.width.value,
    height: size.height.value,
  };
}
