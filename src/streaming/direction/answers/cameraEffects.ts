import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingOf } from "#common/stores.ts";
import { fieldsOf, textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import {
  type CameraEffect,
  type CameraFilter,
  effectMaterial,
  type EffectParam,
  interactMaterial,
} from "#windows/props.ts";

/** Effects and props of the camera that the host means. */
export const cameraEffects = [
  ...answersTo(effectMaterial, {
    says: {
      [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]({ cameraEffect, needRemoveEffect, param, value }) {
        const camera = meantCamera();
        if (!camera) return;
        if (needRemoveEffect) camera.removeFilter(needRemoveEffect.icon_name);
        if (cameraEffect) apply(camera, cameraEffect, param, value);
      },
      [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: ({ mediaAIPath }) =>
        wear(StoreKey.EFFECT_MATERIAL_PATH, mediaAIPath),
    },
  }),
  ...answersTo(interactMaterial, {
    says: {
      [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: ({ mediaAIPath }) =>
        wear(StoreKey.INTERACT_MATERIAL_PATH, mediaAIPath),
    },
  }),
];

export const wornByCamera = [
  ...shownIn(effectMaterial, {
    [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: () => ({ currentFilters: filtersOf(meantCamera()) }),
    [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: () => wornProp(),
  }),
  ...shownIn(interactMaterial, {
    [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: () => wornProp(),
  }),
];

/** As their window shows them. */
export const filtersOf = (camera: Source | undefined): CameraFilter[] =>
  (camera?.filters ?? []).map(({ id, name, type, properties }) => ({
    id,
    name,
    type,
    property: properties,
  }));

const wornProp = () => {
  const camera = meantCamera();
  return {
    mediaAIPath: textOf(camera?.filterOf(BEAUTY_FILTER)?.settings["mediaAIPath"]),
    camera: camera?.name ?? "",
  };
};

/** Each effect keeps what the host has set, for the next time that he chooses it. */
function apply(
  camera: Source,
  { effect_id: type, icon_name: name }: CameraEffect,
  param: EffectParam | undefined,
  value: number | undefined,
): void {
  const kept = fieldsOf(localStore.get(StoreKey.CAMERA_EFFECT_PARAMS));
  const known = camera.filters.find((each) => each.type === type);
  const filter = known ?? camera.createFilter(type, name);
  const change = { ...(!known && fieldsOf(kept[type])), ...(param && { [param.param_id]: value }) };
  filter.adopt(change);
  if (param) localStore.set(StoreKey.CAMERA_EFFECT_PARAMS, { ...kept, [type]: filter.settings });
}

/** Puts a prop on the camera, or takes it off. */
function wear(key: SettingOf<string>, folder: string): void {
  const camera = meantCamera();
  if (!camera) return;
  localStore.deleteList([StoreKey.EFFECT_MATERIAL_PATH, StoreKey.INTERACT_MATERIAL_PATH]); // it wears one
  if (folder) localStore.set(key, folder);
  camera.filterOf(BEAUTY_FILTER)?.change({ mediaAIPath: folder });
}
