import { StoreKey } from "#common/storeKey.ts";
import type { SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** True, with a word to the host, while he has said that goods keep their colours. */
export function refuseColours(store: SourceEditStore, tab: string): boolean {
  if (!localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT)) return false;
  toast.error("您已开启商品无滤镜，滤镜功能暂不可用，可去直播设置关闭后再调整");
  store.sendYqLog("mlBeautyEffectGoodShowToast", { tab });
  return true;
}
