import { IpcChannel } from "#common/ipcChannel.ts";
import type { RenderMode } from "#common/stream.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { Display, type DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";

/** A live picture at an element's place; it follows the element until it is closed. */
export function openDisplay(
  element: HTMLElement,
  mode: RenderMode,
  shown?: Scene,
): [Display, close: () => void] {
  const handle = shell.callSync(IpcChannel.GET_WINDOW_HANDLE, { type: ownWindow });
  const display = new Display(handle, mode, devicePixelRatio, boxOf(element), shown);
  const follow = () => {
    const { x, y, width, height } = boxOf(element);
    if (width === 0 || height === 0) return;
    display.setPosition(x, y);
    display.resize(width, height);
    display.setDisplayDpi(devicePixelRatio);
  };
  const size = new ResizeObserver(follow);
  size.observe(element, { box: "device-pixel-content-box" }); // also on a screen of another scale
  size.observe(document.body); // its place changes with the columns'
  return [
    display,
    () => {
      size.disconnect();
      display.destroy();
    },
  ];
}

function boxOf(element: HTMLElement): DisplayBox {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}
