import { reaction } from "mobx";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf } from "#common/text.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import {
  type CameraEffect,
  type CameraFilter,
  effectMaterial,
  type EffectParam,
  interactMaterial,
} from "#windows/props.ts";

const currentCamera = () => rootStore().streaming.getCurrentDefaultCamera();

/** Effects and props of the scene's first camera. Without a camera nobody hears anything. */
export const cameraEffects = [
  ...answersTo(effectMaterial, {
    says: {
      [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT](
        { cameraEffect, needRemoveEffect, param, value },
        asker,
      ) {
        const camera = currentCamera();
        if (!camera) return;
        if (needRemoveEffect) camera.removeFilter(needRemoveEffect.icon_name);
        if (cameraEffect) apply(camera, cameraEffect, param, value);
        asker.tell(IpcChannel.EVENT_UPDATE_CAMERA_EFFECT, { currentFilters: filtersOf(camera) });
      },
      [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]({ mediaAIPath }, asker) {
        if (wear(StoreKey.EFFECT_MATERIAL_PATH, mediaAIPath))
          asker.tell(IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL, { mediaAIPath });
      },
    },
  }),
  ...answersTo(interactMaterial, {
    says: {
      [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]({ mediaAIPath }, asker) {
        if (wear(StoreKey.INTERACT_MATERIAL_PATH, mediaAIPath))
          asker.tell(IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL, { mediaAIPath });
      },
    },
  }),
];

/** Another scene or camera wears other effects: an open window shows those. Returns what ends it. */
export const followCameraEffects = (): (() => void) =>
  reaction(currentCamera, (camera) => {
    const currentFilters = filtersOf(camera);
    tellWindow(effectMaterial, IpcChannel.EVENT_UPDATE_CAMERA_EFFECT, { currentFilters });
  });

/** As their window shows them. */
export const filtersOf = (camera: Source | undefined): CameraFilter[] =>
  (camera?.filters ?? []).map((filter) => {
    const { id, name, type } = filter;
    return { id, name, type, property: filter.GetProperty() };
  });

/** Each effect keeps what the host has set, for the next time that he chooses it. */
function apply(
  camera: Source,
  { effect_id: type, icon_name: name }: CameraEffect,
  param: EffectParam | undefined,
  value: number | undefined,
): void {
  const filter =
    camera.filters.find((each) => each.type === type) ?? camera.createFilter(type, name);
  const kept = fieldsOf(localStore.get(StoreKey.CAMERA_EFFECT_PARAMS));
  const settings = {
    ...filter.settings,
    ...fieldsOf(kept[type]),
    ...(param && { [param.param_id]: value }),
  };
  if (param) localStore.set(StoreKey.CAMERA_EFFECT_PARAMS, { ...kept, [type]: settings });
  filter.SetSettings(JSON.stringify(settings));
}

/** Puts a prop on the camera, or takes it off; false without a camera. */
function wear(key: StoreKey, folder: string): boolean {
  const camera = currentCamera();
  if (!camera) return false;
  localStore.deleteList([StoreKey.EFFECT_MATERIAL_PATH, StoreKey.INTERACT_MATERIAL_PATH]); // it wears one
  if (folder) localStore.set(key, folder);
  const beauty = camera.filters.find(({ type }) => type === BEAUTY_FILTER);
  beauty?.SetSettings(JSON.stringify({ mediaAIPath: folder }));
  return true;
}
