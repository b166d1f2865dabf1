import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/**
 * The engine tells how it can draw into this window. If only with trouble, the program starts again, once,
 * and draws in the container window from then on.
 */
export function noteRenderDegrade(value?: unknown): void {
  rendererLogger.info("[Preview]onNativeRenderDegradeCallback", value);
  const isDegraded = !isSameString(value, false) && !isSameString(value, 0);
  const wasKnown = localStore.isOn(StoreKey.NATIVE_RENDER_DEGRADE);
  localStore.set(StoreKey.CURRENT_NATIVE_RENDER_DEGRADE, isDegraded);
  if (!isDegraded || wasKnown) return;
  localStore.set(StoreKey.NATIVE_RENDER_DEGRADE, true);
  tellMain(IpcChannel.APP_RELAUNCH);
}
