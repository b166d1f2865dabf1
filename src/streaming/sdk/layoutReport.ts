/*
 * Builds a description of the current scene's sources and sends it to the live room service as
 * JSON text. A table by source type decides which sources are included and which settings are read
 * from them; position and size come from the preview display. Nothing is built or sent unless the
 * report is switched on, a live is running and the scene is small enough. The caller gets the
 * report back without waiting for the request.
 */
import { GREEN_SCREEN_FILTER } from "#common/filters.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { SourceType, VIDEO_DEVICE_ID_PROPERTY } from "#common/sources.ts";
import type { SourceSetting } from "#common/sourceSettings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { currentLive, pushFeature } from "#streaming/sdk/usageReports.ts";

/**
 * A scene with exactly 20 sources is still reported; with 21 there is no report at all.
 */
const MOST_SOURCES = 20;
/**
 * Indexed by the stream's `ResolutionType`; when that is unset, index 1 gives "720". An index
 * outside the list gives undefined, which `JSON.stringify` leaves out.
 */
const resolutions = ["1080", "720", "360"];

type Detail = (
  setting: (name: SourceSetting) => unknown,
  source: Source,
  isGreenScreenOn: boolean,
) => object;
/** The kinds of which the service hears, and what else it hears of each. */
const details: Partial<Record<SourceType, Detail>> = {
  // A non-empty web address wins over the file setting.
  [SourceType.IMAGE]: (setting, { httpImageUrl }) => ({
    file_url: httpImageUrl || setting("file"),
  }),
  [SourceType.MEDIA]: (setting) => ({
    is_local_file: setting("is_local_file"),
    file_path: setting("input"),
  }),
  [SourceType.CAMERA]: (setting, _, isGreenScreenOn) => ({
    device_id: setting(VIDEO_DEVICE_ID_PROPERTY),
    chroma_vizmo_exit: isGreenScreenOn,
  }),
  [SourceType.WINDOW_CAPTURE]: (setting) => ({ capture_window: setting("window") }),
  // The empty object is needed: without an entry here, desktop captures would be left out of the
  // report.
  [SourceType.DESKTOP_CAPTURE]: () => ({}),
};

/** Tells the service what viewers see where, after each change of the layers. */
export function reportLayout(streamSdk: EngineModel, removed?: Source) {
  const live = currentLive();
  const sources = streamSdk.getCurrentScene()?.getSourceListFlat() ?? [];
  const isWanted = localStore.isOn(StoreKey.ENABLE_SCENE_SOURCE_REPORT);
  if (!isWanted || !live || sources.length > MOST_SOURCES) return undefined;

  const stream = streamSdk.getStreamSettings();
  // Worked out once for the scene, so each camera carries the same flag, even if the filter is
  // open on only one of them.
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
      // Kinds without an entry are skipped, but `order` still counts them: with an unlisted kind
      // between an image and a camera, the two get 0 and 2.
      const detail = source.type === undefined ? undefined : details[source.type];
      if (!detail) return [];
      // A source whose settings cannot be read costs only its own entry; the others are still
      // sent.
      try {
        const setting = (name: SourceSetting) => source.getPropertyAndSettingValueByName(name);
        const own = detail(setting, source, isGreenScreenOn);
        // Only a source still in the scene's list can be marked, so the report has to be made
        // before `removed` leaves it.
        const isRemoved = removed?.id === source.id;
        return [{ ...placeOf(streamSdk, source), ...own, order, remove: isRemoved }];
      } catch (error) {
        rendererLogger.error("[StreamSdk]source not reported", source.name, error);
        return [];
      }
    }),
  };
  // Not awaited: a failed request is logged and does not reach the caller.
  liveRoomApi
    .reportLiveClientInfo({ liveId: live.id, msg: JSON.stringify(report) })
    .catch((error: unknown) => rendererLogger.error("[reportLiveClientInfo fail]", error));
  return report;
}

/**
 * Needs both a camera and an open filter; one that is present but closed does not count.
 */
function hasGreenScreen(source: Source): boolean {
  const filter = source.filterOf(GREEN_SCREEN_FILTER);
  return (
    isCameraType(source.type) &&
    isSameString(filter?.getPropertyAndSettingValueByName("is_open"), true)
  );
}

function placeOf(streamSdk: EngineModel, source: Source) {
  const info = streamSdk.displayPreview?.getSourceTransformInfo(source);
  // Without a preview display or an answer from it, position and size count as 0.
  const [x, y] = [info?.位置.x.value ?? 0, info?.位置.y.value ?? 0];
  const [width, height] = [info?.大小.width.value ?? 0, info?.大小.height.value ?? 0];
  // Corners are written as text: at 100, 50 with a size of 640 by 360, `tl` is "100x50" and `br`
  // is "740x410".
  return {
    type: source.type,
    name: source.name,
    hidden: !source.visible,
    tl: `${x}x${y}`,
    br: `${x + width}x${y + height}`,
    res_x: width,
    res_y: height,
  };
}
