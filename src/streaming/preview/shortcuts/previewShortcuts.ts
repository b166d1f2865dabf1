import type { ShortcutActionId } from "#common/shortcuts.ts";
import { keyName, pressedShortcut } from "#renderer/base/keyNames.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { hiddenSequences } from "#streaming/preview/shortcuts/hiddenSequences.ts";
import {
  holdActions,
  pressActions,
  repeatedActions,
} from "#streaming/preview/shortcuts/shortcutActions.ts";
import { takeKeys } from "#streaming/state/boundKeys.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** There a key belongs to what it stands in: text, a slider, a menu, a question to the host. */
const OWN_KEYS =
  "input, textarea, select, [contenteditable], [role=slider], [role=menu], [role=listbox], [role=dialog]";

type HeldSwitch = (typeof holdActions)[keyof typeof holdActions];
type ByAction<Value> = Partial<Record<ShortcutActionId, Value>>;
const acts: ByAction<() => void> = { ...pressActions, ...repeatedActions };
const switches: ByAction<HeldSwitch> = holdActions;

/** Milliseconds without a further letter after which a sequence begins anew. */
const LETTERS_WITHIN = 1000;

/** The host's keys, as he had set them when the window opened. Returns what ends them. */
export function bindPreviewShortcuts(): () => void {
  const actions = new Map(
    Object.entries(takeKeys()).map(([id, { shortcut }]) => [shortcut, id as ShortcutActionId]),
  );
  const held = new Map<HeldSwitch, string>();
  const letGo = (isMeant: (shortcut: string) => boolean) => {
    for (const [name, shortcut] of held)
      if (isMeant(shortcut)) {
        held.delete(name);
        hold(name, false);
      }
  };
  const type = followLetters();

  const press = (event: KeyboardEvent) => {
    const shortcut = pressedShortcut(event);
    if (!shortcut || (event.target as Element).closest(OWN_KEYS)) return;
    if (!event.repeat) type(shortcut);
    const id = actions.get(shortcut);
    if (id === undefined) return;
    const act = acts[id];
    if (act) {
      if (!event.repeat || Object.hasOwn(repeatedActions, id)) act();
      event.preventDefault(); // or the browser finds a meaning of its own
    }
    const name = switches[id];
    if (!name || held.has(name)) return;
    held.set(name, shortcut);
    hold(name, true);
  };
  // wherever the host is by then
  const release = (event: KeyboardEvent) => {
    const key = keyName(event);
    letGo((shortcut) => shortcut.split("+").includes(key));
  };
  /** Whoever leaves the window with a key down lets it go elsewhere, unheard. */
  const leave = () => letGo(() => true);

  document.addEventListener("keydown", press);
  document.addEventListener("keyup", release);
  addEventListener("blur", leave);
  return () => {
    document.removeEventListener("keydown", press);
    document.removeEventListener("keyup", release);
    removeEventListener("blur", leave);
    leave();
  };
}

function hold(name: HeldSwitch, isHeld: boolean): void {
  rootStore().streaming.displayPreview?.[name](isHeld);
}

/** Hears one letter after another. */
function followLetters(): (letter: string) => void {
  let typed = "";
  let pause: ReturnType<typeof setTimeout> | undefined;
  return (letter) => {
    typed += ` ${letter}`;
    clearTimeout(pause);
    pause = setTimeout(() => {
      typed = "";
    }, LETTERS_WITHIN);
    const known = Object.keys(hiddenSequences).find((letters) => typed.endsWith(` ${letters}`));
    if (known === undefined) return;
    const [name, act] = hiddenSequences[known]!;
    act();
    toast.success(name);
  };
}
