/** Texts by which parts of the program find each other. */

/** Where a count goes in a label. */
export const PLACE_HOLDER = "{PLACE_HOLDER}";
/** Path of the page to which the login form goes when it is done. */
export const LOGIN_REDIRECT_PATH = "zdv-login/redirect";
export const DialogStyle = { TINY: "tiny", SHOW: "show", STOP: "stop" } as const;
export type DialogStyle = (typeof DialogStyle)[keyof typeof DialogStyle];
/** Marks of things used for the first time. */
export const UsageKey = {
  MOBILE_CAMERA_BEFORE_USAGE: "mobileCameraBeforeUsage",
  RAPID_MODE_SETTING_USAGE: "rapidModeSettingUsage",
} as const;

/** Opposite a popover's side sits its arrow. */
export const OPPOSITE_SIDE = {
  top: "bottom",
  bottom: "top",
  left: "right",
  right: "left",
} as const;
export type Side = keyof typeof OPPOSITE_SIDE;
