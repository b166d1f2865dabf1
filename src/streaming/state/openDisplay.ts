import { autoUpdate } from "@floating-ui/react";

import type { RenderMode } from "#common/stream.ts";
import { idOf } from "#renderer/base/otherWindows.ts";
import { Display, type DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";

/** A live picture at an element's place; it follows the element until it is closed. */
export function openDisplay(
  element: HTMLElement,
  mode: RenderMode,
  shown?: Scene,
): [Display, close: () => void] {
  const handle = idOf(ownWindow);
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
  // and where what stands around it comes and goes, without a change of its size
  const endMoves = autoUpdate(element, null, follow, {
    ancestorScroll: false,
    ancestorResize: false,
    elementResize: false,
  });
  return [
    display,
    () => {
      size.disconnect();
      endMoves();
      display.destroy();
    },
  ];
}

function boxOf(element: HTMLElement): DisplayBox {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}
