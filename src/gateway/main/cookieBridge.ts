import { VgateChannel } from "#common/mainChannels.ts";
import { isMarketplaceDomain, settings } from "#common/settings.ts";
import type {
  Cookie,
  Cookies,
  Messages,
  Requests,
  Sender,
} from "#platform/desktop/main/contract.ts";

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

/** Turns the marketplace's session cookies into lasting ones, so that a login outlives the program. */
export function keepLogin(cookies: Cookies, reportProblem: ReportProblem): void {
  cookies.on("changed", (all) => {
    for (const cookie of all) {
      if (!cookie.session || !isMarketplaceDomain(cookie.domain)) continue;
      const { session: _, sameSite: __, ...kept } = cookie;
      cookies
        .set({
          ...kept,
          expirationDate: Math.floor(Date.now() / 1000) + KEPT_SECONDS,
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
