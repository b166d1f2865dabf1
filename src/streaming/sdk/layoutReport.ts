import { GREEN_SCREEN_FILTER } from "#common/filters.ts";
import { SourceType, VIDEO_DEVICE_ID_PROPERTY } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { SdkState } from "#streaming/sdk/sdkState.ts";
import { currentLive, pushFeature } from "#streaming/sdk/usageReports.ts";

const MOST_SOURCES = 20;
const resolutions = ["1080", "720", "360"];
const reported: ReadonlySet<unknown> = new Set([
  SourceType.IMAGE,
  SourceType.MEDIA,
  SourceType.CAMERA,
  SourceType.DESKTOP_CAPTURE,
  SourceType.WINDOW_CAPTURE,
]);

/** Tells the service what viewers see where, after each change of the layers. */
export function reportLayout(streamSdk: SdkState, removed?: Source) {
  const live = currentLive();
  const sources = streamSdk.getCurrentScene()?.getSourceListFlat() ?? [];
  const isWanted = localStore.isOn(StoreKey.ENABLE_SCENE_SOURCE_REPORT);
  if (!isWanted || !live || sources.length > MOST_SOURCES) return undefined;

  const stream = streamSdk.getStreamSettings();
  const isGreenScreenOn = sources.some(hasGreenScreen);
  const report = {
    liveid: live.id,
    platform: pushFeature(streamSdk),
    resolution: resolutions[Number(stream["ResolutionType"] ?? 1)],
    resolution_x: stream["base_width"],
    video_baseCX: stream["base_width"],
    resolution_y: stream["base_height"],
    video_baseCY: stream["base_height"],
    timeStamp: Date.now(),
    version: appInfo.version,
    preview_program_mode: streamSdk.isInProgramMode,
    items: sources.flatMap((source, order) => {
      if (!reported.has(source.type)) return [];
      try {
        const isRemoved = removed?.id === source.id;
        return [{ ...describe(streamSdk, source, isGreenScreenOn), order, remove: isRemoved }];
      } catch (error) {
        rendererLogger.error("[StreamSdk]source not reported", source.name, error);
        return [];
      }
    }),
  };
  liveRoomApi
    .reportLiveClientInfo({ liveId: live.id, msg: JSON.stringify(report) })
    .catch((error: unknown) => rendererLogger.error("[reportLiveClientInfo fail]", error));
  return report;
}

function hasGreenScreen(source: Source): boolean {
  const filter = source.filters.find(({ type }) => type === GREEN_SCREEN_FILTER);
  return (
    isCameraType(source.type) &&
    isSameString(filter?.getPropertyAndSettingValueByName("is_open"), true)
  );
}

function describe(streamSdk: SdkState, source: Source, isGreenScreenOn: boolean) {
  const setting = (name: string) => source.getPropertyAndSettingValueByName(name);
  const info = streamSdk.displayPreview?.getSourceTransformInfo(source);
  const [x, y] = [info?.位置.x.value ?? 0, info?.位置.y.value ?? 0];
  const [width, height] = [info?.大小.width.value ?? 0, info?.大小.height.value ?? 0];
  return {
    type: source.type,
    name: source.name,
    hidden: !source.visible,
    tl: `${x}x${y}`,
    br: `${x + width}x${y + height}`,
    res_x: width,
    res_y: height,
    ...(source.type === SourceType.IMAGE && { file_url: source.httpImageUrl || setting("file") }),
    ...(source.type === SourceType.MEDIA && {
      is_local_file: setting("is_local_file"),
      file_path: setting("input"),
    }),
    ...(source.type === SourceType.WINDOW_CAPTURE && { capture_window: setting("window") }),
    ...(source.type === SourceType.CAMERA && {
      device_id: setting(VIDEO_DEVICE_ID_PROPERTY),
      chroma_vizmo_exit: isGreenScreenOn,
    }),
  };
}
