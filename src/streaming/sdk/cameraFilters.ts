import { BEAUTY_FILTER, CLUT_FILTER, GREEN_SCREEN_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { StoreKey } from "#common/storeKey.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import { passOnGreenScreenStill } from "#streaming/sdk/greenScreenStill.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

/** What a new camera begins with, in this order. A camera that was kept brings its own. */
export function addCameraFilters(source: Source): void {
  const engine = source.sdkInstance;
  const beautyConfig = localStore.get<Record<string, unknown>>(StoreKey.BEAUTY_CONFIG) ?? {};
  const { enabled, config } = engine.imageEnhanceConfig;
  if (enabled && offersImageEnhancement(source)) {
    const enhancement = source.createFilter(PUHUI_FILTER, "画质增强");
    enhancement.SetSettings(config);
    const enableLocalBuffing = Boolean(beautyConfig["isEnableSkinBlurAlpha"]);
    enhancement.SetSettings(JSON.stringify({ isOpenVideoEnhance: enabled, enableLocalBuffing }));
  }
  source.createFilter(CLUT_FILTER, "通用滤镜").SetSettings('{"is_open_clut":false}');
  const beauty = source.createFilter(BEAUTY_FILTER, "美颜美型");
  const greenScreen = source.createFilter(GREEN_SCREEN_FILTER, "绿幕");
  greenScreen.SetSettings('{"is_open":false}');
  passOnGreenScreenStill(greenScreen);

  if (localStore.get(StoreKey.NO_FILTER_ON_PRODUCT)) {
    const canSpareProducts =
      beautyConfig["isEnableSkinUniAlpha"] || beautyConfig["isEnableSkinBlurAlpha"];
    beauty.SetSettings(
      JSON.stringify(
        canSpareProducts
          ? { uniAlphaType: 1, blurAlphaType: 1, lutFactor: 0 }
          : { isOpenSkinBeauty: false },
      ),
    );
  }
  const version = beauty.getPropertyAndSettingValueByName("mediaAIVersion");
  if (version) localStore.set(StoreKey.INTERACT_MATERIAL_PYXO_VERSION, version);
}

function offersImageEnhancement(source: Source): boolean {
  const offered = safeJsonParse(source.sdkInstance.getAvailableSourceFilters(source)) ?? {};
  return Object.values(offered as Record<string, { type: string }[]>)
    .flat()
    .some(({ type }) => type === PUHUI_FILTER);
}
