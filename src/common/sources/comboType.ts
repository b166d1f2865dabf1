/** How a property's list of choices is offered. */
export const ComboType = {
  OBS_COMBO_TYPE_INVALID: 0,
  OBS_COMBO_TYPE_EDITABLE: 1,
  OBS_COMBO_TYPE_LIST: 2,
  OBS_COMBO_TYPE_RADIO: 3,
  OBS_COMBO_TYPE_MOBILE_CAMERA: 4,
} as const;
export type ComboType = (typeof ComboType)[keyof typeof ComboType];
