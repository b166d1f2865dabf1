import Mousetrap from "mousetrap";

import { effectiveShortcuts, type Shortcuts, type ShortcutActionId } from "#common/shortcuts.ts";
import { StoreKey } from "#common/storeKey.ts";
import { shortcutStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { hiddenSequences } from "#streaming/preview/shortcuts/hiddenSequences.ts";
import {
  holdActions,
  pressActions,
  repeatedActions,
} from "#streaming/preview/shortcuts/shortcutActions.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** There a key belongs to what it stands in: text, a slider, a menu, a question to the host. */
const OWN_KEYS =
  "input, textarea, select, [contenteditable], [role=slider], [role=menu], [role=listbox], [role=dialog]";

/** The host's keys, as he had set them when the window opened. Returns what ends them. */
export function bindPreviewShortcuts(): () => void {
  const custom = shortcutStore.get<Record<string, unknown>>(StoreKey.CUSTOM_SHORTCUTS);
  const shortcuts = effectiveShortcuts(custom);
  const keys = new Mousetrap();
  // a held key is let go wherever the host is by then
  keys.stopCallback = ({ type }, element) => type !== "keyup" && element.closest(OWN_KEYS) !== null;

  for (const [id, act] of Object.entries({ ...pressActions, ...repeatedActions })) {
    const repeats = Object.hasOwn(repeatedActions, id);
    const key = shortcuts[id as ShortcutActionId].shortcut;
    if (!key) continue;
    keys.bind(key, (event) => {
      if (repeats || !event.repeat) act();
      return false; // or the browser finds a meaning of its own
    });
  }
  const letGo = bindHeldKeys(keys, shortcuts);
  for (const [letters, [name, act]] of Object.entries(hiddenSequences))
    keys.bind(letters, () => {
      act();
      toast.success(name);
    });
  return () => {
    letGo();
    keys.reset();
  };
}

type HeldSwitch = (typeof holdActions)[keyof typeof holdActions];

/** Whoever leaves the window with a key down lets it go elsewhere, unheard. */
function bindHeldKeys(keys: Mousetrap.MousetrapInstance, shortcuts: Shortcuts): () => void {
  const held = new Set<HeldSwitch>();
  const hold = (name: HeldSwitch, isHeld: boolean) => {
    if (held.has(name) === isHeld) return;
    if (isHeld) held.add(name);
    else held.delete(name);
    rootStore().streaming.displayPreview?.[name](isHeld);
  };
  for (const [id, name] of Object.entries(holdActions)) {
    const key = shortcuts[id as ShortcutActionId].shortcut;
    if (!key) continue;
    keys.bind(key, () => hold(name, true), "keydown");
    keys.bind(key, () => hold(name, false), "keyup");
  }
  const letGo = () => {
    for (const name of held) hold(name, false);
  };
  addEventListener("blur", letGo);
  return () => {
    removeEventListener("blur", letGo);
    letGo();
  };
}
