import type { DesktopWindow } from "#platform/desktop/main/contract.ts";

type KeyHandler = (repeated: boolean) => void;

/** Keys that main takes from a window's page. The page does not see them while they are bound. */
export class KeyBindings {
  readonly #bindings = new Map<DesktopWindow, Map<string, KeyHandler>>();

  /** `accelerator`: "Ctrl+Shift+I" in any order and case. Returns what ends the binding. */
  bind(window: DesktopWindow, accelerator: string, handler: KeyHandler): () => void {
    const key = normalizeAccelerator(accelerator);
    const keys = this.#bindings.get(window) ?? this.#listen(window);
    keys.set(key, handler);
    window.setStoppedKeys([...keys.keys()]);
    return () => {
      if (keys.get(key) !== handler) return;
      keys.delete(key);
      if (!window.isDestroyed) window.setStoppedKeys([...keys.keys()]);
    };
  }

  #listen(window: DesktopWindow): Map<string, KeyHandler> {
    const keys = new Map<string, KeyHandler>();
    this.#bindings.set(window, keys);
    window.on("key", (key, repeated) => keys.get(key)?.(repeated));
    window.once("closed", () => this.#bindings.delete(window));
    return keys;
  }
}

const MODIFIERS = ["ctrl", "alt", "shift"];

/** As windows name their keys: "ctrl+shift+i". */
export function normalizeAccelerator(accelerator: string): string {
  const parts = accelerator.toLowerCase().split("+");
  const key = parts.find((part) => !MODIFIERS.includes(part));
  const modifiers = MODIFIERS.filter((modifier) => parts.includes(modifier));
  return [...modifiers, ...(key === undefined ? [] : [key === "space" ? " " : key])].join("+");
}
