import { BEAUTY_FILTER } from "#common/filters/filterTypes.ts";
import { SourceType } from "#common/sources/sourceType.ts";
import { isSameString } from "#common/text/textForm.ts";
import type { Filter } from "#engine/models/filter.ts";
import type { Source } from "#engine/models/source.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** What the service and the windows about the machine ask of the host's cameras. */

/** Kind of smoothing. */
const BY_AI = 2;

/** Where the first camera or capture card stands, -1 without one. */
export const findFirstCameraIndex = (sources: readonly Source[]): number =>
  sources.findIndex(({ type }) => isCameraType(type) || type === SourceType.DECKLINK);

const has = (filter: Filter, name: string, value: unknown) =>
  isSameString(filter.getPropertyAndSettingValueByName(name), value);

/** Which of the costly effects any camera of the current scene has on. */
export function getCameraBeautyFlags(): { isOpenBlurAI: boolean; isOpenCameraMeiZhuang: boolean } {
  const sources = rootStore().streaming.streamSdk?.getCurrentScene()?.getSourceListFlat() ?? [];
  const filters = sources
    .filter(({ type }) => type === SourceType.CAMERA)
    .flatMap((c) => c.filters);
  return {
    isOpenBlurAI: filters.some(
      (filter) =>
        filter.type === BEAUTY_FILTER &&
        has(filter, "isOpenSkinBeauty", true) &&
        has(filter, "blurAlphaType", BY_AI),
    ),
    isOpenCameraMeiZhuang: filters.some((filter) => !has(filter, "MakeUpMaterialID", "")),
  };
}

/** A clip of the raw camera for the service's own look at it; none is made yet. */
export function startDiagnoseVideoRecord(_taskId: string, _task: unknown): void {}

/** The web address of a picture of the camera; empty: there is none. */
export async function getCameraSnapshot(_wish: unknown): Promise<string> {
  return "";
}
