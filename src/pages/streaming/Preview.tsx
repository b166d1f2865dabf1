import { useEffect, useRef } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { RenderMode } from "#common/renderMode.ts";
import { WindowType } from "#common/windowType.ts";
import { showLivePictures } from "#engine/livePictures.ts";
import { Display } from "#engine/models/display.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { host } from "#platform/desktop/page/host.ts";

import css from "#pages/streaming/Workbench.module.css";

/** The edited scene, and the host's mouse in it. */
export function Preview({ engine }: { engine: StreamSdk }) {
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => (place.current ? openPreview(engine, place.current) : undefined), [engine]);

  return <div ref={place} className={css.preview} id="previewContainer" />;
}

function openPreview(engine: StreamSdk, element: HTMLElement): () => void {
  const handle = host.callSync(IpcChannel.GET_WINDOW_HANDLE, { type: WindowType.STREAMING });
  const { x, y, width, height } = element.getBoundingClientRect();
  const box = { x, y, width, height };
  const display = new Display(handle, RenderMode.PREVIEW_RENDERING, devicePixelRatio, box);
  engine.displayPreview = display;
  const endPictures = showLivePictures();
  const size = new ResizeObserver(() => {
    const now = element.getBoundingClientRect();
    display.setPosition(now.x, now.y);
    display.resize(now.width, now.height);
  });
  size.observe(element);
  const endMouse = followMouse(element, display);
  return () => {
    endMouse();
    size.disconnect();
    endPictures();
    display.destroy();
    engine.displayPreview = undefined;
  };
}

/** Held keys: alt crops, shift frees the proportions, ctrl lets edges go. */
function followMouse(element: HTMLElement, display: Display): () => void {
  const move = (event: PointerEvent) => display.onMouseMove(event);
  const press = (event: PointerEvent) => {
    if (event.button !== 0) return;
    element.setPointerCapture(event.pointerId);
    display.freeCropSwitch(event.altKey);
    display.freeClampAspectSwitch(event.shiftKey);
    display.edgeAdsorbSwitch(event.ctrlKey);
    display.onMouseLeftDown(event);
    element.addEventListener("pointermove", move);
  };
  const release = (event: PointerEvent) => {
    element.removeEventListener("pointermove", move);
    display.onMouseUp(event);
  };
  element.addEventListener("pointerdown", press);
  element.addEventListener("lostpointercapture", release);
  return () => {
    element.removeEventListener("pointerdown", press);
    element.removeEventListener("pointermove", move);
    element.removeEventListener("lostpointercapture", release);
  };
}
