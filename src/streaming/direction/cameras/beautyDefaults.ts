import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";

/** What the service's template gives faces and bodies, by the beauty filter's settings. */
export const beautyDefaults = () =>
  localStore.get(StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING) ?? {};
