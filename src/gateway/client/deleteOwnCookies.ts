import { writeCookie } from "#gateway/client/vgate/cookieText.ts";

/** Forgets what the last account left in this page. The marketplace's own cookies are main's. */
export function deleteOwnCookies(): void {
  for (const cookie of document.cookie.split(/;\s*/).filter(Boolean))
    writeCookie(cookie.split("=", 1)[0] ?? "", "", { path: "/", expires: new Date(0) });
}
