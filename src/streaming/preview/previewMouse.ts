import { RightPressTarget } from "#common/sceneEditing.ts";
import type { OpenMenu } from "#streaming/direction/layers/ContextMenu.tsx";
import { boxInPicture, hand, isTooLarge } from "#streaming/preview/overScreen.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { directorStore } from "#streaming/state/directorStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Held while the press begins, one of them changes what the drag does, wherever the keyboard's focus is. */
const heldKeys = [
  ["altKey", "freeCropSwitch"],
  ["shiftKey", "freeClampAspectSwitch"],
  ["ctrlKey", "edgeAdsorbSwitch"],
] as const;

const selected = () => startedEngine().getSelectedSource();

/** There the mouse is no hand on the preview: what lies over it, and each control below. */
const OTHERS = "[data-over-preview], #preview-control-container > *";

/**
 * The host's mouse on the preview and on the ground around it, where handles of large sources stand.
 */
export function followPreviewMouse(
  ground: HTMLElement,
  display: Display,
  onMenu: (menu: OpenMenu) => void,
): () => void {
  const { streaming, dialog } = rootStore();
  const isFree = ({ target }: Event) =>
    !dialog.hasConfirm() &&
    !dialog.hasOriginModal &&
    streaming.shouldShowPreview &&
    !directorStore.stopBoxEvent &&
    target instanceof Element &&
    !target.closest(OTHERS);

  let pressed = { x: -1, y: -1 };
  let area = 0;
  let held: (typeof heldKeys)[number] | undefined;
  const move = (event: PointerEvent) => {
    hand.isDragging = true;
    const source = selected();
    const { width = 0, height = 0 } = (source && boxInPicture(source)) ?? {};
    const hasGrown = width * height > area;
    area = width * height;
    if (source && hasGrown && isTooLarge(source)) ground.releasePointerCapture(event.pointerId);
    else display.onMouseMove(event);
  };
  const press = (event: PointerEvent) => {
    if (event.button !== 0 || !isFree(event)) return;
    ground.setPointerCapture(event.pointerId);
    pressed = { x: event.clientX, y: event.clientY };
    area = Infinity; // nothing grows before the first move
    held = heldKeys.find(([key]) => event[key]);
    if (held) display[held[1]](true);
    display.onMouseLeftDown(event);
    ground.addEventListener("pointermove", move);
  };
  const release = (event: PointerEvent) => {
    ground.removeEventListener("pointermove", move);
    hand.isDragging = false;
    display.onMouseUp(event);
    if (held) display[held[1]](false);
    if (selected() && event.clientX !== pressed.x && event.clientY !== pressed.y)
      startedEngine().collectSourceInfoToReport();
  };
  const openMenu = (event: MouseEvent) => {
    event.preventDefault();
    if (!isFree(event)) return;
    const source = selected();
    if (source?.uneditable) return;
    const { SOURCE_RIGHT_PRESS, SCENE_RIGHT_PRESS } = RightPressTarget;
    const target = source ? SOURCE_RIGHT_PRESS : SCENE_RIGHT_PRESS;
    const offered = display.onMouseRightDown(event, target, source?.uuid) ?? [];
    const { clientX: x, clientY: y } = event;
    // the press selects what lies under it, which is told only now
    queueMicrotask(() => {
      if (offered.length > 0) onMenu({ x, y, entries: offered });
    });
  };

  ground.addEventListener("pointerdown", press);
  ground.addEventListener("lostpointercapture", release);
  ground.addEventListener("contextmenu", openMenu);
  return () => {
    hand.isDragging = false;
    ground.removeEventListener("pointerdown", press);
    ground.removeEventListener("pointermove", move);
    ground.removeEventListener("lostpointercapture", release);
    ground.removeEventListener("contextmenu", openMenu);
  };
}
