/*
 * Passes the mouse on the preview element to the display, and hands the caller the menu to open on
 * a right click. A left press captures the pointer and starts listening for moves; losing the
 * capture ends both, so moves reach the display only during a press. Presses and menus are held
 * back while a dialog is open, the preview is hidden or the store blocks box events.
 */
import { RightPressTarget } from "#common/rightPressTarget.ts";
import type { Display } from "#engine/models/display.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { withoutProjections } from "#streaming/direction/menuActions.tsx";

export interface OpenMenu {
  x: number;
  y: number;
  entries: readonly MenuEntry[];
}

/** The host's mouse on the preview. What it does beside held keys is the shortcuts' matter. */
export function followPreviewMouse(
  element: HTMLElement,
  display: Display,
  onMenu: (menu: OpenMenu) => void,
): () => void {
  const { streaming, dialog } = rootStore();
  const isFree = () =>
    !dialog.hasConfirm() &&
    !dialog.hasOriginModal &&
    streaming.shouldShowPreview &&
    !streaming.stopBoxEvent;

  const move = (event: PointerEvent) => display.onMouseMove(event);
  const press = (event: PointerEvent) => {
    // Elements laid over the preview, such as the source chooser, mark themselves with
    // data-over-preview and keep their own clicks.
    const isOwn = event.target instanceof Element && !event.target.closest("[data-over-preview]");
    if (event.button !== 0 || !isFree() || !isOwn) return;
    // With the capture, moves and the release arrive here even when the pointer leaves the
    // element.
    element.setPointerCapture(event.pointerId);
    display.onMouseLeftDown(event);
    element.addEventListener("pointermove", move);
  };
  // Bound to lostpointercapture and not to pointerup, so a press that the system cancels is ended
  // in the same way.
  const release = (event: PointerEvent) => {
    element.removeEventListener("pointermove", move);
    display.onMouseUp(event);
    streaming.streamSdk?.collectSourceInfoToReport();
  };
  const openMenu = (event: MouseEvent) => {
    // Stands before the checks, so the browser's own menu stays away even when no menu of ours
    // opens.
    event.preventDefault();
    if (!isFree()) return;
    const selected = streaming.streamSdk?.getSelectedSource();
    if (selected?.uneditable) return;
    const { SOURCE_RIGHT_PRESS, SCENE_RIGHT_PRESS } = RightPressTarget;
    // The menu is for the selected source, or for the scene when nothing is selected.
    const target = selected ? SOURCE_RIGHT_PRESS : SCENE_RIGHT_PRESS;
    const offered = display.onMouseRightDown(event, target, selected?.uuid) ?? [];
    const entries = withoutProjections(offered, selected !== undefined);
    if (entries.length > 0) onMenu({ x: event.clientX, y: event.clientY, entries });
  };

  element.addEventListener("pointerdown", press);
  element.addEventListener("lostpointercapture", release);
  element.addEventListener("contextmenu", openMenu);
  return () => {
    element.removeEventListener("pointerdown", press);
    // The page may go away in the middle of a press, when the move listener is still attached.
    element.removeEventListener("pointermove", move);
    element.removeEventListener("lostpointercapture", release);
    element.removeEventListener("contextmenu", openMenu);
  };
}
