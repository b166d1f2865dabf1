import { isPreEnvironment } from "#common/environment.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { setMarketplaceOrigin } from "#gateway/main/cookieBridge.ts";
import type { Cookies, Requests } from "#platform/desktop/main/contract.ts";

/** Requests to the marketplace as it expects them, in the environment that the store names. */
export function prepareRequests(requests: Requests, localStore: LocalStore): void {
  const follow = () => {
    const isPre = isPreEnvironment(localStore);
    setMarketplaceOrigin(
      requests,
      isPre ? settings.livePlatformPreAddress : settings.livePlatformAddress,
    );
    const online = new URL(settings.gatewayAddress).hostname;
    const pre = new URL(settings.gatewayPreAddress).hostname;
    requests.setRule("pre gateway", isPre ? { hosts: [online], redirectTo: pre } : undefined);
  };
  follow();
  localStore.onDidChange(StoreKey.LIVE_ANCHOR_ENV, follow);
}

/** The cookies kept at the last login, where the browser has lost them. */
export async function restoreLoginCookies(cookies: Cookies, localStore: LocalStore): Promise<void> {
  const kept = localStore.get(StoreKey.LOGIN_COOKIE) ?? [];
  if (kept.length === 0) return;
  const present = new Set((await cookies.get({ domain: settings.domain })).map(({ name }) => name));
  const lost = kept.filter(({ name }) => !present.has(name));
  // one that cannot be set is left out; the login then shows what is missing
  await Promise.allSettled(
    lost.map((cookie) =>
      cookies.set({
        ...cookie,
        domain: `.${settings.domain}`,
        secure: cookie.secure || cookie.sameSite === "none", // else Chromium refuses it
      }),
    ),
  );
}
