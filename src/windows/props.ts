import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { list, maybe, record, text, value, type WindowContract } from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";

/** A filter of the camera; its properties as JSON text. */
export interface CameraFilter {
  readonly id: string;
  readonly name: string;
  readonly type: string;
  readonly property?: string | undefined;
}

/** An effect that is a filter of its own, as the service describes it. */
export interface CameraEffect {
  /** Type of the filter. */
  readonly effect_id: string;
  /** On its card, and the filter's name. */
  readonly icon_name: string;
  readonly icon_url?: string;
  readonly effect_param?: readonly EffectParam[];
}

export interface EffectParam {
  readonly param_id: string;
  readonly param_name: string;
  readonly param_min: number | string;
  readonly param_max: number | string;
}

/** The folder of the prop that the camera puts on or wears; empty for none. */
const prop = { mediaAIPath: text };
/** With the name of that camera. */
const worn = { ...prop, camera: text };

/** Props and effects for the camera that the host has selected, else for the largest. */
export const effectMaterial = {
  type: WindowType.EFFECT_MATERIAL,
  opened: { filters: maybe(list<CameraFilter>()) },
  says: {
    [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: {
      cameraEffect: maybe(record<CameraEffect>()),
      /** Goes at the same time. */
      needRemoveEffect: maybe(record<CameraEffect>()),
      param: maybe(record<EffectParam>()),
      value: maybe(value<number | undefined>()),
    },
    [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: prop,
    ...notices.says,
  },
  shows: {
    [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: { currentFilters: list<CameraFilter>() },
    [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: worn,
  },
} as const satisfies WindowContract;

/** The same with props alone, for hosts without effects. */
export const interactMaterial = {
  type: WindowType.INTERACT_MATERIAL,
  opened: {},
  says: { [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: prop },
  shows: { [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: worn },
} as const satisfies WindowContract;
