import { StoreKey } from "#common/storeKey.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** True, with a word to the host, while he has said that goods keep their colours. */
export function refuseColours(tab: string): boolean {
  if (!localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT)) return false;
  toast.error("您已开启商品无滤镜，滤镜功能暂不可用，可去直播设置关闭后再调整");
  sendUsage("mlBeautyEffectGoodShowToast", { tab });
  return true;
}
