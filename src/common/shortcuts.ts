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
/**
 * The union is made of the values, not the member names, so sliderPrev is typed as "sliderPerv".
 * Changing a value makes effectiveShortcuts ignore bindings saved under the former one.
 */
export type ShortcutActionId = (typeof ShortcutActionId)[keyof typeof ShortcutActionId];

/**
 * A host's binding replaces only `shortcut`; `name` and `type` stay those of the default.
 */
export interface Shortcut {
  name: string;
  /** Lower-case key names joined by "+", the modifier first; empty = no key. */
  shortcut: string;
  /** Acts while the key is held. */
  type?: "switch";
}
/**
 * Every action needs an entry, so a new id without a default fails the type check below.
 */
export type Shortcuts = Record<ShortcutActionId, Shortcut>;

/**
 * Scene 3, for example, becomes selectScene3 with "ctrl+3". Object.fromEntries loses the exact
 * keys, hence the cast; the compiler therefore does not notice when this list and the scene ids
 * above differ.
 */
const sceneShortcuts = Object.fromEntries(
  [1, 2, 3, 4, 5, 6, 7, 8, 9].map((scene) => [
    `selectScene${scene}`,
    { name: `切换场景${scene}`, shortcut: `ctrl+${scene}` },
  ]),
) as Record<Extract<ShortcutActionId, `selectScene${number}`>, Shortcut>;

/**
 * Readonly covers the table but not the entries in it, so an entry must be copied before it is
 * changed.
 */
export const DEFAULT_SHORTCUTS: Readonly<Shortcuts> = {
  [ShortcutActionId.executeDirectorTransition]: { name: "导播模式切换画面", shortcut: "ctrl+t" },
  [ShortcutActionId.deleteSource]: { name: "删除元素", shortcut: "del" },
  [ShortcutActionId.freeCropSwitch]: {
    name: "开启自由裁剪(按住)",
    shortcut: "alt",
    type: "switch",
  },
  [ShortcutActionId.freeClampAspectSwitch]: {
    name: "开启自由拉伸(按住)",
    shortcut: "shift",
    type: "switch",
  },
  [ShortcutActionId.edgeAdsorbSwitch]: {
    name: "关闭边缘吸附(按住)",
    shortcut: "ctrl",
    type: "switch",
  },
  [ShortcutActionId.moveSourceUp]: { name: "移动元素-上", shortcut: "up" },
  [ShortcutActionId.moveSourceDown]: { name: "移动元素-下", shortcut: "down" },
  [ShortcutActionId.moveSourceLeft]: { name: "移动元素-左", shortcut: "left" },
  [ShortcutActionId.moveSourceRight]: { name: "移动元素-右", shortcut: "right" },
  [ShortcutActionId.createSource]: { name: "添加元素", shortcut: "" },
  [ShortcutActionId.openVolControl]: { name: "打开混音器", shortcut: "" },
  [ShortcutActionId.sliderNext]: { name: "幻灯片-下一张", shortcut: "" },
  [ShortcutActionId.sliderPrev]: { name: "幻灯片-上一张", shortcut: "" },
  [ShortcutActionId.sliderRestart]: { name: "幻灯片-重新开始", shortcut: "" },
  [ShortcutActionId.openCommodityList]: { name: "打开商品口袋", shortcut: "" },
  [ShortcutActionId.openCommoditySelector]: { name: "商品上架", shortcut: "" },
  ...sceneShortcuts,
};

/** The default table with the host's own keys laid over it; an empty text takes a key away. */
export function effectiveShortcuts(custom: Readonly<Record<string, unknown>> = {}): Shortcuts {
  // Walks the defaults rather than the host's bindings, so every action is present in the result
  // and unknown ids are dropped. Keys are neither normalised nor compared, so two actions may end
  // up with the same one.
  return Object.fromEntries(
    Object.entries(DEFAULT_SHORTCUTS).map(([id, action]) => {
      // Only own members count, so nothing inherited from a prototype is taken for a binding.
      const own = Object.hasOwn(custom, id) ? custom[id] : undefined;
      // An empty text is still a string and so replaces "del" for deleteSource, while null or a
      // number leaves the default. Both branches copy, which keeps a caller's later changes out of
      // DEFAULT_SHORTCUTS.
      return [id, typeof own === "string" ? { ...action, shortcut: own } : { ...action }];
    }),
  ) as Shortcuts;
}
