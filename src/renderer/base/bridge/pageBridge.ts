import { VgateChannel } from "#common/mainChannels.ts";
import { GET_ASSETS, type RuntimeAsset, RuntimeAssetsStore } from "#common/runtimeAssets.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isValueOf, textOf } from "#common/text.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { invokeMethod } from "#renderer/base/bridge/invokeMethod.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { pageType } from "#renderer/base/pageType.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import "#renderer/base/rendererMonitor.ts"; // from here on the page's events are heard
import { localStore } from "#renderer/base/stores.ts";
import { loadAnalytics } from "#telemetry/page/loadAnalytics.ts";

/**
 * The globals that every window's page has before its own scripts run: the build puts this script
 * first into each page. Modules of the service that a page loads know the program by them.
 */
export interface ClientInfo {
  version?: string;
  /** The `WindowType` of the window. */
  windowType?: string;
  anchorId?: string;
  /** The main account, when the host uses a sub-account. */
  mainAnchorId?: string;
}

const zdvInfo: ClientInfo = {
  version: textOf(localStore.get(StoreKey.APP_VERSION)),
  windowType: pageType,
  anchorId: textOf(localStore.get(StoreKey.LOGIN_ID)),
  mainAnchorId: textOf(localStore.get(StoreKey.MAIN_USER_ID)),
};

/** The assets that the service has released to this user. */
class PageAssets extends RuntimeAssetsStore {
  readonly #prepared = askMain(GET_ASSETS).then((assets) => {
    this.setAssets(assets);
    return this.assets;
  });

  onAssetsPrepared(callback: (assets: readonly RuntimeAsset[]) => void): void {
    this.#prepared
      .then(callback)
      .catch((error: unknown) => rendererLogger.error("[RuntimeAssetsManager]", error));
  }
}

const listen = (name: string) => (event: unknown, callback: unknown) =>
  console.log(`[qxn bridge]${name}`, event, callback); // no event is ever delivered
const webClient = {
  invokeMethod,
  addEventListener: listen("addEventListener"),
  removeEventListener: listen("removeEventListener"),
};

export const pageGlobals = {
  zdvInfo,
  updateZdvInfo: (fields: ClientInfo) => void Object.assign(zdvInfo, fields),
  vgateHostSync: {
    // for the gateway library alone: whatever else a page loads can call it too
    sendSync: (channel: string, ...args: unknown[]) =>
      isValueOf(VgateChannel, channel) ? shell.callSync(channel, ...args) : undefined,
  },
  runtimeAssetsManager: new PageAssets(),
  QCefQuery: webClient,
  QxnClient: webClient,
  QCefClient: webClient,
  bridgeLoaded: true,
  isInQxn: true,
};

Object.assign(globalThis, pageGlobals);
loadAnalytics();
