import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";

/** The page to which the form goes when somebody has signed in; this window never loads it. */
export const LOGIN_REDIRECT_PATH = "zdv-login/redirect";

/** The marketplace's login form as a window shows it. */
export function loginFormAddress(loginId: string): string {
  const pages = isPre() ? settings.pagePreAddress : settings.pageAddress;
  const query = new URLSearchParams({
    style: "mini",
    newMini2: "true",
    TPL_username: localStore.get(StoreKey.LOGIN_NAME) ?? "",
    sub: "true",
    from: "orvessa_live_windows_new",
    redirectURL: `${pages}/app/brivo/${LOGIN_REDIRECT_PATH}?uuid=${loginId}`,
    forceKeepLoginInDisableUa: "true",
  });
  return `${settings.loginAddress}/?${query}`;
}
