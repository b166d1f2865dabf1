import { settings } from "#common/settings.ts";
import { getInstance, InstanceMode } from "#gateway/client/cookieBridge/cookieApi.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";

/** Of the host who is signed in; empty without one. */
export function readFormToken(): string {
  const cookies = getInstance(InstanceMode.Remote).defaultSessionCookiesGet({
    urls: [settings.pageAddress],
  });
  return cookies.find(({ name }) => name === LoginCookie.FORM_TOKEN)?.value ?? "";
}
