import type { Cookie } from "#common/cookie.ts";
import { VgateChannel } from "#common/mainChannels.ts";
import { isMarketplaceDomain, settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Cookies, Messages, Requests, Sender } from "#platform/desktop/main/contract.ts";

/** Tells of what failed; the program goes on. */
export type ReportProblem = (...what: unknown[]) => void;

/** So long does a login last after the marketplace wrote its cookies last. */
const KEPT_SECONDS = 1_209_600;

/**
 * Answers our own windows' pages when they ask for the marketplace's cookies, and nobody else. A page
 * waits for the answer, so there always is one.
 */
export function answerCookieCalls(
  desktop: { messages: Messages; cookies: Cookies; requests: Requests },
  reportProblem: ReportProblem,
): void {
  const operate = async ({ window }: Sender, operation: unknown, cookie: unknown) => {
    const empty = operation === "get" ? [] : false;
    if (!window) return empty;
    try {
      if (operation === "get") return await desktop.cookies.get({ domain: settings.domain });
      if (operation !== "set" || !isMarketplaceCookie(cookie)) return empty;
      await desktop.cookies.set(cookie);
      return undefined;
    } catch (error) {
      reportProblem("[VgateHostBridge] a cookie operation failed", operation, error);
      return empty;
    }
  };
  // all windows and guests share one jar
  desktop.messages.handle(VgateChannel.CurrentSessionCookiesOpr, operate);
  desktop.messages.handle(VgateChannel.DefaultSessionCookiesOpr, operate);
  desktop.messages.handle(VgateChannel.AddRequestOriginHeader, (_, __, host) => {
    const origin = `${new URL(settings.livePlatformAddress).protocol}//${String(host)}`;
    if (!URL.canParse(origin) || !isMarketplaceDomain(new URL(origin).hostname)) return false;
    setMarketplaceOrigin(desktop.requests, origin);
    return true;
  });
}

function isMarketplaceCookie(value: unknown): value is Cookie {
  const { name, value: content, domain } = Object(value) as Partial<Cookie>;
  return (
    typeof name === "string" &&
    typeof content === "string" &&
    typeof domain === "string" &&
    isMarketplaceDomain(domain)
  );
}

/** The gateway and the live platform take our pages' requests for those of the live platform. */
export function setMarketplaceOrigin(requests: Requests, origin: string): void {
  const { gatewayAddress, gatewayPreAddress, livePlatformAddress, livePlatformPreAddress } =
    settings;
  requests.setRule("marketplace origin", {
    hosts: [gatewayAddress, gatewayPreAddress, livePlatformAddress, livePlatformPreAddress].map(
      (address) => new URL(address).hostname,
    ),
    // this one checks who really asks
    except: ["vgate.orvessa.oright.benefit.async.purchase"],
    headers: { Origin: origin, Referer: `${origin}/` },
  });
}

/**
 * Turns the marketplace's session cookies into lasting ones: the login of a host who did not ask to be kept
 * signed in outlives the browser and a restart of the program all the same. `endSession` ends them.
 */
export function keepLogin(
  cookies: Cookies,
  localStore: LocalStore,
  reportProblem: ReportProblem,
): void {
  cookies.on("changed", (all) => {
    const ours = all.filter(({ session, domain }) => session && isMarketplaceDomain(domain));
    if (ours.length === 0) return;
    const expirationDate = Math.floor(Date.now() / 1000) + KEPT_SECONDS;
    localStore.set(StoreKey.SESSION_COOKIES, {
      ...keptCookies(localStore),
      ...Object.fromEntries(ours.map(({ name }) => [name, expirationDate])),
    });
    for (const cookie of ours) {
      const { session: _, sameSite: __, ...kept } = cookie;
      cookies
        .set({
          ...kept,
          expirationDate,
          // other sites' pages, ours among them, may send only secure ones
          ...(cookie.secure && { sameSite: "none" }),
        })
        .catch((error: unknown) => {
          const where = `${cookie.domain}${cookie.path}`;
          reportProblem(
            `[VgateHostBridge] MainPersistSessionCookies Error trying to persist cookie url: ${where} `,
            error,
            cookie.name,
          );
        });
    }
  });
}

/** The host ends the program: what would have ended with a browser goes, and the next one signs in himself. */
export async function endSession(cookies: Cookies, localStore: LocalStore): Promise<void> {
  const kept = keptCookies(localStore);
  // one that the marketplace has written since then with an end of its own is to last
  const ends = ({ name, session, expirationDate }: Cookie) =>
    session || expirationDate === kept[name];
  const ended = (await cookies.get({ domain: settings.domain })).filter(ends);
  const names = new Set(ended.map(({ name }) => name));
  const atLogin = localStore.get(StoreKey.LOGIN_COOKIE) ?? [];
  if (names.has(LoginCookie.SESSION)) localStore.delete(StoreKey.LOGIN_COOKIE);
  else if (atLogin.some(({ name }) => names.has(name)))
    localStore.set(
      StoreKey.LOGIN_COOKIE,
      atLogin.filter(({ name }) => !names.has(name)),
    );
  localStore.delete(StoreKey.SESSION_COOKIES);
  await Promise.all(ended.map((cookie) => cookies.set({ ...cookie, expirationDate: 1 })));
}

/** What `keepLogin` has written, by name: until when. */
const keptCookies = (localStore: LocalStore) => localStore.get(StoreKey.SESSION_COOKIES) ?? {};
