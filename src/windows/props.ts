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

/** A prop's folder; empty for none. The workbench answers what the camera wears then. */
const prop = { mediaAIPath: text };
const propNews = { mediaAIPath: maybe(text) };

const effects = {
  says: {
    [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: {
      cameraEffect: maybe(record<CameraEffect>()),
      /** Goes at the same time. */
      needRemoveEffect: maybe(record<CameraEffect>()),
      param: maybe(record<EffectParam>()),
      value: maybe(value<number | undefined>()),
    },
  },
  hears: {
    [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: { currentFilters: maybe(list<CameraFilter>()) },
  },
} as const;

/** Props and effects for the camera of the current scene. */
export const effectMaterial = {
  type: WindowType.EFFECT_MATERIAL,
  opened: { filters: maybe(list<CameraFilter>()) },
  says: {
    ...effects.says,
    [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: prop,
    ...notices.says,
  },
  hears: { ...effects.hears, [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: propNews },
} as const satisfies WindowContract;

/** The same with props alone, for hosts without effects. */
export const interactMaterial = {
  type: WindowType.INTERACT_MATERIAL,
  opened: {},
  says: { [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: prop },
  hears: { [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: propNews },
} as const satisfies WindowContract;
