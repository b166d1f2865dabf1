import { StoreKey } from "#common/storeKey.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/**
 * For what the workbench asks before it is known whether the last login still holds. Without one
 * everything fails, which is no error: the login window is on its way.
 */
export function logStartFailure(...what: readonly unknown[]): void {
  if (localStore.isOn(StoreKey.LOGIN_SUCCESS)) rendererLogger.error(...what);
  else rendererLogger.info(...what);
}
