import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import type { Abilities } from "#pages/createSource/entries.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";

/** As the service has switched them for this host and machine. */
export function readAbilities(): Abilities {
  const tooWeak = safeJsonParse(textOf(localStore.get(StoreKey.HARDWARE_GRAPHICS_LIST)));
  const card = localStore.get(StoreKey.CURRENT_GPU);
  return {
    videoCarousel:
      localStore.isOn(StoreKey.ENABLE_VIDEO_SLIDE) &&
      !(Array.isArray(tooWeak) && tooWeak.includes(card)),
    mobileCamera: featureSwitchStore.isOn("enableMobileCamera"),
    text: !featureSwitchStore.isOn("disableTextElement"),
  };
}
