import { BEAUTY_FILTER, CLUT_FILTER, LUT_FILTER } from "#common/filters.ts";
import type { FilterSetting } from "#common/filterSettings.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, isSameString } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { answersTo, type Asker } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { liveSettings } from "#windows/liveSettings.ts";

/** Goods are shown in their own colours: the host can take beauty and looks off all cameras at once. */
export const productFilters = answersTo(liveSettings, {
  says: { [IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]: toggle },
  meanwhile: { [IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT]: "kept" },
});

function toggle(isWished: boolean, asker: Asker<typeof liveSettings>): void {
  const enabled = isSameString(isWished, true);
  const hasChanged = localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT) !== enabled;
  const outcome = hasChanged ? { success: true, enabled } : { enabled };
  asker.tell(IpcChannel.EVENT_TOGGLE_FILTER_ON_PRODUCT, outcome);
  if (!hasChanged) return;
  localStore.set(StoreKey.NO_FILTER_ON_PRODUCT, enabled);
  const { streaming, user } = rootStore();
  const sources = startedEngine().scenes.flatMap((scene) => scene.getSourceListFlat());
  for (const camera of sources.filter(({ type }) => isCameraType(type))) {
    for (const filter of camera.filters)
      if (enabled) takeOff(filter);
      else putBack(filter);
  }
  streaming.reportNoFilterOnProduct(2);
  const ids = { user_id: user.userId, live_id: streaming.currentLiveDetail?.id };
  sendTrace(startedEngine(), "mlBeautyEffectGood", { ...ids, switch: `'${enabled}'` });
}

/**
 * Under this name a filter keeps what it was like, so that the host gets it back after a restart too. A
 * camera that stands in several scenes has the same filters there: the first look counts.
 */
const KEPT = "beforeProducts";
/** The kind of whitening and smoothing that leaves all else alone. */
const SKIN = 1;

function takeOff(filter: Filter): void {
  const now = filter.settings;
  if (now[KEPT]) return;
  if (filter.type === LUT_FILTER) {
    filter.adopt({ [KEPT]: { visible: filter.visible } });
    filter.SetVisible(false);
    return;
  }
  const plain = plainFor(filter.type, now);
  if (!plain) return;
  const names = Object.keys(plain) as FilterSetting[];
  const kept = Object.fromEntries(
    names.map((name) => [name, filter.getPropertyAndSettingValueByName(name)]),
  );
  filter.adopt({ ...plain, [KEPT]: kept });
}

type Looks = Readonly<Record<string, unknown>>;

function plainFor(type: string, now: Looks): Looks | undefined {
  if (type === CLUT_FILTER)
    return isSameString(now["is_open_clut"], true) ? { is_open_clut: false } : undefined;
  if (type !== BEAUTY_FILTER) return undefined;
  const config = fieldsOf(localStore.get(StoreKey.BEAUTY_CONFIG));
  const tellsSkin = config["isEnableSkinUniAlpha"] || config["isEnableSkinBlurAlpha"];
  // the usual kinds change the whole picture, and he may switch his beauty on later
  return tellsSkin
    ? { lutFactor: 0, uniAlphaType: SKIN, blurAlphaType: SKIN }
    : { lutFactor: 0, isOpenSkinBeauty: false };
}

function putBack(filter: Filter): void {
  const kept = filter.settings[KEPT];
  if (!kept) return;
  const { visible, ...looks } = fieldsOf(kept);
  filter.adopt({ ...looks, [KEPT]: null });
  if (filter.type === LUT_FILTER) filter.SetVisible(isSameString(visible, true));
}
