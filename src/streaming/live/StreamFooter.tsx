import { BagIcon, GearSixIcon, UploadSimpleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { StoreKey } from "#common/storeKey.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { VolumeStrip } from "#streaming/audio/VolumeStrip.tsx";
import {
  openCommodityListWindow,
  openCommoditySelectWindow,
} from "#streaming/direction/goods/commodityWindows.ts";
import { StreamActionButton } from "#streaming/live/StreamActionButton.tsx";
import { isHeldAt25 } from "#streaming/sdk/heldRate.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { liveSettings } from "#windows/liveSettings.ts";

import css from "#streaming/live/StreamFooter.module.css";

/** What a host uses while talking: his sound, the stream's settings, and the live's next step. */
export const StreamFooter = observer(function StreamFooter() {
  const { streaming } = useStore();
  const offersCommodity =
    !localStore.isOn(StoreKey.ENABLE_HIDE_OPERATE_COMMODITY) &&
    !featureSwitchStore.isOn("enableNewCommodityList");
  return (
    <footer className={css.footer} data-guide-target="stream-footer">
      <VolumeStrip />
      <IconButton
        icon={GearSixIcon}
        label="直播设置"
        size="lg"
        onClick={() =>
          openWindow(liveSettings, {
            settings: streaming.globalSetting,
            isHeldAt25: isHeldAt25(streaming.nodeSdkConfig),
          })
        }
      />
      {streaming.currentLiveDetail && (
        <>
          <IconButton
            icon={BagIcon}
            label="直播商品"
            size="lg"
            onClick={() => openCommodityListWindow(streaming)}
          />
          {offersCommodity && (
            <IconButton
              icon={UploadSimpleIcon}
              label="商品上架"
              size="lg"
              onClick={() => openCommoditySelectWindow(streaming)}
            />
          )}
        </>
      )}
      <div className="grow" />
      <StreamActionButton />
    </footer>
  );
});
