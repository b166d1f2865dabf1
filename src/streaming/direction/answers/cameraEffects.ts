import { BEAUTY_FILTER } from "#common/filters/filterTypes.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { textOf } from "#common/text/textForm.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import type { Source } from "#engine/models/source.ts";
import { localStore } from "#renderer/base/stores.ts";
import { answer, type Fields, fieldsOf, type Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Effects and props of the scene's first camera. Without a camera nobody hears anything. */
export const cameraEffects: Handlers = {
  [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT](fields, message) {
    const camera = rootStore().streaming.getCurrentDefaultCamera();
    if (!camera) return;
    const { cameraEffect, needRemoveEffect } = fields;
    if (needRemoveEffect) camera.removeFilter(textOf(fieldsOf(needRemoveEffect)["icon_name"]));
    if (cameraEffect) apply(camera, fields);
    const currentFilters = camera.filters.map((filter) => {
      const { name, type, id } = filter;
      return { property: filter.GetProperty(), name, type, id };
    });
    answer(message, { cameraEffect, currentFilters });
  },
  [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: withProp(StoreKey.INTERACT_MATERIAL_PATH),
  [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: withProp(StoreKey.EFFECT_MATERIAL_PATH),
};

/** Each effect keeps what the host has set, for the next time that he chooses it. */
function apply(camera: Source, { cameraEffect, param, value }: Fields): void {
  const { effect_id, icon_name } = fieldsOf(cameraEffect);
  const type = textOf(effect_id);
  const filter =
    camera.filters.find((each) => each.type === type) ??
    camera.createFilter(type, textOf(icon_name));
  const kept = fieldsOf(localStore.get(StoreKey.CAMERA_EFFECT_PARAMS));
  const settings = {
    ...filter.settings,
    ...fieldsOf(kept[type]),
    ...(param ? { [textOf(fieldsOf(param)["param_id"])]: value } : {}),
  };
  if (param) localStore.set(StoreKey.CAMERA_EFFECT_PARAMS, { ...kept, [type]: settings });
  filter.SetSettings(JSON.stringify(settings));
}

function withProp(key: StoreKey): Handlers[string] {
  return ({ mediaAIPath, sourceId }, message) => {
    const { streaming } = rootStore();
    const camera = streaming.getCurrentDefaultCamera();
    if (!camera) return;
    if (mediaAIPath) localStore.set(key, mediaAIPath);
    else localStore.delete(key);
    const beauty = camera.filters.find(({ type }) => type === BEAUTY_FILTER);
    beauty?.SetSettings(JSON.stringify({ mediaAIPath: textOf(mediaAIPath) }));
    answer(message, { sourceId, parentWindowId: streaming.currentWebContentId, mediaAIPath });
  };
}
