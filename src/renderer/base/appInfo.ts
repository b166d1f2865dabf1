import { isPreEnvironment } from "#common/environment.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Whether the program talks to the pre environment now. */
export const isPre = () => isPreEnvironment(localStore);
/** The same as it was when this page loaded, for what must not change while it is open. */
export const isPreAtLoad = isPre();

/** The program and its host as they were when this page loaded. */
export const appInfo = {
  version: text(StoreKey.APP_VERSION),
  name: text(StoreKey.APP_NAME) || "brivo",
  home: text(StoreKey.APP_HOME),
  userDataFolder: text(StoreKey.APP_USER_DATA_HOME),
  downloadFolder: text(StoreKey.APP_DOWNLOAD_HOME),
  tempFolder: text(StoreKey.APP_TEMP_FILE_HOME),
  loginId: text(StoreKey.LOGIN_ID),
} as const;

function text(key: SettingKey): string {
  return textOf(localStore.get(key));
}
