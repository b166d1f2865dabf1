import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";

export interface Size {
  width: number;
  height: number;
}

/** Added on each side of a window that names its size and its smallest size. */
export const WINDOW_BORDER_MARGIN = 5;
/** Hosted pages and the filter editor open at this size. */
export const DEFAULT_TOOL_SIZE: Readonly<Size> = { width: 800, height: 600 };

/** Size and smallest size of the workbench on a screen with that work area. */
export function getMainWindowSize(screen: Size): Size & { minWidth: number; minHeight: number } {
  const size = isWithin(screen, 1462, 956)
    ? { width: 1462, height: 956 }
    : isWithin(screen, 1200, 820)
      ? { width: Math.min(1350, screen.width), height: 820 }
      : screen;
  const smallest = isWithin(size, 1440, 900)
    ? { width: 1440, height: 900 }
    : isWithin(size, 1200, 820)
      ? { width: 1200, height: 820 }
      : size;
  return { ...size, minWidth: smallest.width, minHeight: smallest.height };
}

function isWithin(room: Size, width: number, height: number): boolean {
  return room.width > width && room.height > height;
}

/**
 * Whether the workbench lies in a container window that shows through it. The service wishes it for
 * graphics adapters with which it has had trouble; it is followed only where such a window can be had.
 */
export function usesContainerWindow(localStore: LocalStore): boolean {
  return (
    settings.containerWindow !== "" &&
    (localStore.isOn(StoreKey.USE_STREAMING_CONTAINER_WINDOW) ||
      localStore.isOn(StoreKey.NATIVE_RENDER_DEGRADE))
  );
}
