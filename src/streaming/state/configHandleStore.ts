import { makeAutoObservable } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { configLocalStore } from "#renderer/base/stores.ts";
import { getFilterKeyMaps } from "#renderer/remote/beauty/beautyConfig.ts";
import type { BeautyTables } from "#renderer/remote/beauty/beautyTables.ts";

/** What the camera's beauty panel shows, by the remote configuration of its filter. */
export class ConfigHandleStore {
  sortCameraTabs: BeautyTables["sortCameraTabs"] = [];
  /** Beauty. */
  meiyanInitConfig: BeautyTables["myCameraShowConfig"] = {};
  /** Body shaping. */
  meitiInitConfig: BeautyTables["mtCameraShowConfig"] = {};

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Reads the document, or asks for it. A malformed one changes nothing. */
  async getConfigurableConfigByQv(document?: unknown): Promise<void> {
    rendererLogger.info("[createConfigHandleStore] getConfigurableConfigByQv start");
    try {
      const tables = getFilterKeyMaps(document ?? (await liveConfigApi.fetchBeautyFilterConfig()));
      configLocalStore.set(StoreKey.CONFIG_LOCAL_CAMERA_PYXO, tables.keyMap);
      this.meiyanInitConfig = tables.myCameraShowConfig;
      this.meitiInitConfig = tables.mtCameraShowConfig;
      this.sortCameraTabs = tables.sortCameraTabs;
    } catch (error) {
      rendererLogger.error("[createConfigHandleStore] getConfigurableConfigByQv error", error);
    }
  }
}
