import { isValueOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { windowKey, type WindowSelector } from "#shell/windows/windowKey.ts";

interface Entry {
  type: WindowType;
  key: string | undefined;
  window: DesktopWindow;
}

/** The open windows by type and key. A window is in it from its creation until it is closed. */
export class WindowRegistry {
  /** Oldest first. */
  #entries: readonly Entry[] = [];
  #current: Entry | undefined;

  /** `selector`: what tells it from others of its type. */
  register(type: WindowType, window: DesktopWindow, selector?: WindowSelector): void {
    const entry = { type, key: windowKey(type, selector), window };
    this.#entries = [...this.#entries, entry];
    window.on("focus", () => {
      this.#current = entry;
    });
    window.once("closed", () => {
      this.#entries = this.#entries.filter((each) => each !== entry);
    });
  }

  /** The newest window of that type, or exactly the one that the selector names. */
  getWinByType(type: string, selector?: WindowSelector): DesktopWindow | undefined {
    const key = windowKey(type, selector);
    return this.#live.findLast((each) => each.type === type && (!key || each.key === key))?.window;
  }

  getWinListByType(type: string): readonly DesktopWindow[] {
    return this.#live.filter((each) => each.type === type).map(({ window }) => window);
  }

  getWindows(): readonly DesktopWindow[] {
    return this.#live.map(({ window }) => window);
  }

  typeOf(window: DesktopWindow | undefined): WindowType | undefined {
    return this.#entries.find((each) => each.window === window)?.type;
  }

  /** The window that had the focus last. */
  getCurrentWin(): DesktopWindow | undefined {
    return this.#current?.window.isDestroyed ? undefined : this.#current?.window;
  }

  getCurrentWinType(): WindowType | undefined {
    return this.#current?.type;
  }

  get #live(): readonly Entry[] {
    return this.#entries.filter(({ window }) => !window.isDestroyed);
  }
}

export function isWindowType(value: unknown): value is WindowType {
  return isValueOf(WindowType, value);
}
