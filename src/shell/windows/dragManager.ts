/*
 * Keeps, for each overlay, how it wants to treat the mouse, and overrides that during a drag.
 * Moves of registered windows start the override and prolong it; once they pause, the wishes last
 * stored are applied again.
 */
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";

interface Wish {
  ignore: boolean;
  forward: boolean;
}

/**
 * In milliseconds since the last move.
 */
const DRAG_ENDED = 100;

/** While the host drags a window, the overlays above it let every click through. */
export class WindowDragManager {
  readonly #overlays = new Map<DesktopWindow, Wish>();
  /**
   * Set exactly while a drag is going on, so it also serves as the flag for it.
   */
  #ending: NodeJS.Timeout | undefined;

  registerDraggable(window: DesktopWindow): void {
    window.on("move", () => this.#dragged());
  }

  updateOverlayState(
    window: DesktopWindow,
    ignore: boolean,
    { forward = false }: { forward?: boolean } = {},
  ): void {
    // Only at the first wish, or every update would add another listener.
    if (!this.#overlays.has(window))
      window.once("closed", () => {
        this.#overlays.delete(window);
      });
    this.#overlays.set(window, { ignore, forward });
    // During a drag the wish is only stored; the timer applies it.
    if (!this.#ending) window.setIgnoreMouse(ignore, { forward });
  }

  #dragged(): void {
    if (!this.#ending) for (const overlay of this.#overlays.keys()) overlay.setIgnoreMouse(true);
    clearTimeout(this.#ending);
    this.#ending = setTimeout(() => {
      this.#ending = undefined;
      for (const [overlay, { ignore, forward }] of this.#overlays)
        overlay.setIgnoreMouse(ignore, { forward });
    }, DRAG_ENDED);
  }
}
