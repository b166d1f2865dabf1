/**
 * What a keyboard shortcut does in the workbench. The values are the keys of the host's own
 * bindings.
 */
export const ShortcutActionId = {
  selectScene1: "selectScene1",
  selectScene2: "selectScene2",
  selectScene3: "selectScene3",
  selectScene4: "selectScene4",
  selectScene5: "selectScene5",
  selectScene6: "selectScene6",
  selectScene7: "selectScene7",
  selectScene8: "selectScene8",
  selectScene9: "selectScene9",
  executeDirectorTransition: "executeDirectorTransition",
  deleteSource: "deleteSource",
  freeCropSwitch: "freeCropSwitch",
  freeClampAspectSwitch: "freeClampAspectSwitch",
  edgeAdsorbSwitch: "edgeAdsorbSwitch",
  moveSourceUp: "moveSourceUp",
  moveSourceDown: "moveSourceDown",
  moveSourceLeft: "moveSourceLeft",
  moveSourceRight: "moveSourceRight",
  createSource: "createSource",
  openVolControl: "openVolControl",
  openCommodityList: "openCommodityList",
  openCommoditySelector: "openCommoditySelector",
  sliderNext: "sliderNext",
  sliderPrev: "sliderPerv",
  sliderRestart: "sliderRestart",
} as const;
export type ShortcutActionId = (typeof ShortcutActionId)[keyof typeof ShortcutActionId];
