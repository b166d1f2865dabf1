import { isPreEnvironment } from "#common/environment.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore, SettingKey } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import type { OqmTracker } from "#telemetry/tracker/oqmTracker.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

/** Who sends: program, account and environment. */
export function trackerIdentity(localStore: LocalStore, isDevelopment = false): Fields {
  const text = (key: SettingKey) => textOf(localStore.get(key));
  const released = isPreEnvironment(localStore) ? "pre" : "prod";
  return {
    env: isDevelopment ? "dev" : released,
    uid: text(StoreKey.LOGIN_ID),
    version: text(StoreKey.APP_VERSION),
    dim1: text(StoreKey.HOT_STREAM_IS_MAIN_STR),
  };
}

/** Main and the workbench run before the host has signed in or joined another's stream. */
export function followAccount(tracker: OqmTracker, localStore: LocalStore): void {
  const follow = (key: SettingKey, field: string) =>
    localStore.onDidChange(key, (value) => tracker.setConfig({ [field]: textOf(value) }));
  follow(StoreKey.LOGIN_ID, "uid");
  follow(StoreKey.HOT_STREAM_IS_MAIN_STR, "dim1");
}
