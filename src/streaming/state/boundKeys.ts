import { effectiveShortcuts, type ShortcutActionId, type Shortcuts } from "#common/shortcuts.ts";
import { StoreKey } from "#common/storeKey.ts";
import { shortcutStore } from "#renderer/base/stores.ts";

let bound: Shortcuts | undefined;

/** The host's keys from now on: others that he sets meanwhile hold from the next start. */
export function takeKeys(): Shortcuts {
  bound = effectiveShortcuts(shortcutStore.get(StoreKey.CUSTOM_SHORTCUTS));
  return bound;
}

/** As it stands on the keyboard: "Ctrl+T". Empty where the host has taken the key away. */
export function keyOf(action: ShortcutActionId): string {
  const { shortcut } = (bound ?? takeKeys())[action];
  return shortcut.replaceAll(/(?<=^|\+)[a-z]/g, (letter) => letter.toUpperCase());
}
