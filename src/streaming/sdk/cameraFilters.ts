/*
 * Gives a new camera its starting filters and connects a phone camera's state to the source
 * editing window. `setUpCamera` creates the filters in a fixed order and then adds the phone
 * callback if the type calls for it. What is switched on depends on the stored beauty
 * configuration, the image enhancement settings and what the engine offers for the source.
 */
import { BEAUTY_FILTER, CLUT_FILTER, GREEN_SCREEN_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { EngineModel } from "#streaming/sdk/engineModel.ts";
import { hearGreenScreen } from "#streaming/sdk/greenScreenReports.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

/** What a new camera begins with. One that was kept brings its own filters. */
export function setUpCamera(
  streamSdk: EngineModel,
  source: Source,
  type: SourceType | undefined,
): void {
  addFilters(streamSdk, source);
  if (type === SourceType.MOBILE_CAMERA) setMobileCameraStateCallback(streamSdk, source);
}

/** The phone's state goes to the window in which the camera is set up. */
export function setMobileCameraStateCallback(_streamSdk: EngineModel, source: Source): void {
  source.SetMobileCameraCallBack((report: unknown) => {
    rendererLogger.info("[StreamSdk]mobile camera", report);
    const openedWith = { sourceId: source.id };
    // The camera's id goes along as `openedWith`, tying the report to the editing window of this
    // source.
    tellWindow(sourceEdit, "MOBILE_CAMERA_STATE_CALLBACK", [report], { openedWith });
  });
}

function addFilters(streamSdk: EngineModel, source: Source): void {
  const beautyConfig = localStore.get(StoreKey.BEAUTY_CONFIG) ?? {};
  const { enabled, config } = streamSdk.imageEnhanceConfig;
  // The setting alone is not enough; the engine must also list the filter for this source, or it
  // is not created.
  if (enabled && offersImageEnhancement(streamSdk, source)) {
    const enhancement = source.createFilter(PUHUI_FILTER, "画质增强");
    enhancement.SetSettings(config);
    const enableLocalBuffing = Boolean(beautyConfig["isEnableSkinBlurAlpha"]);
    enhancement.change({ isOpenVideoEnhance: enabled, enableLocalBuffing });
  }
  // Created switched off, like the green screen below, so that both exist for later changes
  // without altering the picture now.
  source.createFilter(CLUT_FILTER, "通用滤镜").change({ is_open_clut: false });
  const beauty = source.createFilter(BEAUTY_FILTER, "美颜美型");
  const greenScreen = source.createFilter(GREEN_SCREEN_FILTER, "绿幕");
  greenScreen.change({ is_open: false });
  hearGreenScreen(streamSdk, greenScreen);

  if (localStore.get(StoreKey.NO_FILTER_ON_PRODUCT)) {
    const canSpareProducts =
      beautyConfig["isEnableSkinUniAlpha"] || beautyConfig["isEnableSkinBlurAlpha"];
    // With either right the skin beauty stays on, using the alpha settings; with neither it is
    // switched off altogether.
    beauty.change(
      canSpareProducts
        ? { uniAlphaType: 1, blurAlphaType: 1, lutFactor: 0 }
        : { isOpenSkinBeauty: false },
    );
  }
  const version = beauty.getPropertyAndSettingValueByName("mediaAIVersion");
  if (version) localStore.set(StoreKey.INTERACT_MATERIAL_PYXO_VERSION, textOf(version));
}

function offersImageEnhancement(streamSdk: EngineModel, source: Source): boolean {
  // The engine answers with lists of filters grouped by key. The groups are merged, since only the
  // type matters; an answer that yields nothing offers nothing.
  const offered = safeJsonParse(streamSdk.getAvailableSourceFilters(source)) ?? {};
  return Object.values(offered as Record<string, { type: string }[]>)
    .flat()
    .some(({ type }) => type === PUHUI_FILTER);
}
