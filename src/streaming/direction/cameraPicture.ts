import { RenderMode } from "#common/stream/renderMode.ts";
import { Display } from "#engine/models/display.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { PageSize } from "#windows/projection.ts";

/** The live camera beneath the page on which the host draws what a green screen leaves alone. */

/** Where that page leaves room for it. */
const PLACE = { x: 57, y: 150, width: 213, height: 426 };

/** By contents id of the window. */
const shown = new Map<number, Display>();

export function placeCamera(
  window: number,
  sourceId: string,
  {
    pageSize,
    dpi,
  }: { readonly pageSize?: PageSize | undefined; readonly dpi?: number | undefined },
): void {
  const camera = rootStore().streaming.streamSdk?.getSourceById(sourceId, true);
  if (!camera) return;
  let display = shown.get(window);
  if (!display) {
    display = new Display(
      window,
      RenderMode.SOURCE_PROJECTION,
      devicePixelRatio,
      { ...PLACE },
      camera,
    );
    display.setBackgroundColor(26, 26, 26);
    shown.set(window, display);
  }
  if (pageSize) display.resize(pageSize.width, pageSize.height);
  if (dpi) display.setDisplayDpi(dpi);
}

export function endCamera(window: number): void {
  shown.get(window)?.destroy();
  shown.delete(window);
}
