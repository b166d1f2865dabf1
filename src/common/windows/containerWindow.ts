import { settings } from "#common/config/settings.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import type { LocalStore } from "#common/stores/stores.ts";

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
