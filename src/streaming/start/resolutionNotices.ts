import { DialogResult } from "#common/dialogResult.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { Resolution } from "#common/streamSettings.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { StreamAbilities } from "#streaming/start/streamAbilities.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

const TITLE = "高清直播";
const DIALOGS = "/orvessalive-ZDV.1080Ptanchuang";

/** Tells the host once whether he can stream in full size, and how. */
export async function confirm1080Inspect(
  { isFixed, has1080, cpuEnableFor1080, gpuEnableFor1080 }: StreamAbilities,
  isHeldAt25: boolean,
): Promise<void> {
  if (isFixed || isHeldAt25 || isInLive()) return;
  if (!cpuEnableFor1080 && !gpuEnableFor1080) {
    const answer = await confirm({
      title: TITLE,
      content: "当前直播设备不符合1080P推流要求，本场直播无法使用高清推流，请尽快检查您的设备。",
      okText: "我知道了",
      showCancel: true,
      cancelText: "查看详情",
    });
    recordAnalytics(`${DIALOGS}.baimingdan_shebeibumanzu`, {}, false);
    if (answer === DialogResult.cancel) openDocument("/qzrh/help/yhn2bhg0mhkcwmxc");
    return;
  }
  const isNews =
    has1080 &&
    !localStore.has(StoreKey.STREAM_RESOLUTION_1080_TIPS_SHOWN) &&
    localStore.get(StoreKey.LAST_STREAM_RESOLUTION) === Resolution.RESOLUTION_720X1280;
  if (!isNews) return;
  void confirm({
    title: TITLE,
    content: "您已开通1080P高清开播能力",
    subContent: "点击下方 直播设置-输出分辨率 切换分辨率",
    okText: "我知道了",
  });
  localStore.set(StoreKey.STREAM_RESOLUTION_1080_TIPS_SHOWN, true);
  recordAnalytics(`${DIALOGS}.720_1080`, {}, false);
}

/** The program or its page comes back in the middle of a live: nothing else may stand in his way. */
const isInLive = () => localStore.has(StoreKey.INTERRUPTED_LIVE) || onAir.isWanted;

/** A page of the program's documents, in the system's browser. */
export const openDocument = (path: string) => openExternal(`${settings.documentsAddress}${path}`);
