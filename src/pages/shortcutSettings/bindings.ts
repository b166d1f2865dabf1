import { omit } from "lodash-es";

import { DEFAULT_SHORTCUTS, effectiveShortcuts, type ShortcutActionId } from "#common/shortcuts.ts";

/** The host's own keys over the default ones, as they are stored. */
export type OwnKeys = Readonly<Record<string, unknown>>;

/** The stored keys after a wish, "taken" when another action has the key, nothing when it is set so already. */
export function bindKey(own: OwnKeys, id: ShortcutActionId, key: string) {
  const holder = Object.entries(effectiveShortcuts(own)).find(
    ([, { shortcut }]) => shortcut === key,
  );
  if (holder?.[0] === id) return undefined;
  return holder ? "taken" : { ...own, [id]: key };
}

/** The default key may be another action's by now. */
export function restoreKey(own: OwnKeys, id: ShortcutActionId) {
  const { shortcut } = DEFAULT_SHORTCUTS[id];
  const isTaken = shortcut !== "" && bindKey(own, id, shortcut) === "taken";
  return isTaken ? "taken" : omit(own, id);
}
