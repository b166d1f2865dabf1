import { EventEmitter } from "node:events";

import type { Protocol } from "devtools-protocol";
import { xor } from "lodash-es";

import type { Cookie } from "#common/cookie.ts";
import type { Chromium, Session } from "#platform/desktop/main/chromium.ts";
import type { CookieFilter, Cookies } from "#platform/desktop/main/contract.ts";
import { CONTROLLER } from "#platform/desktop/main/extension.ts";

const SAME_SITE = { Strict: "strict", Lax: "lax", None: "none" } as const;
const FROM_SAME_SITE = { strict: "Strict", lax: "Lax", none: "None" } as const;

/** Chromium stores a cookie a moment after the answer that brought it. */
const STORED = 100;
/** For as long as it reports on a page it keeps some kilobytes about each answer, in that page's memory. */
const MOST_REPORTS = 200;

/** The cookies of all windows and guests. Chromium tells no changes, so answers are watched. */
export class CookieJar
  extends EventEmitter<{ changed: [cookies: readonly Cookie[]] }>
  implements Cookies
{
  readonly #chromium: () => Chromium;
  #look: NodeJS.Timeout | undefined;
  /** As they were last: Chromium writes them to the disk only now and then, and may be ended before. */
  #known: readonly Cookie[] = [];

  constructor(chromium: () => Chromium) {
    super();
    this.#chromium = chromium;
  }

  /** A page or guest whose answers may set cookies. */
  async watch(session: Session): Promise<void> {
    const report = () =>
      session.send("Network.enable", { maxTotalBufferSize: 0, maxResourceBufferSize: 0 });
    let reports = 0;
    session.on("Network.responseReceivedExtraInfo", ({ headers }) => {
      const isLetGo = ++reports % MOST_REPORTS === 0;
      if (isLetGo) {
        session.tell("Network.disable");
        report().catch(() => {}); // the page has gone
      }
      // an answer in between is not told
      if (isLetGo || Object.keys(headers).some((name) => name.toLowerCase() === "set-cookie"))
        this.#lookSoon();
    });
    await report();
  }

  #lookSoon(): void {
    clearTimeout(this.#look);
    this.#look = setTimeout(() => {
      this.get().then(
        (cookies) => {
          this.#known = cookies;
          this.emit("changed", cookies);
        },
        () => {}, // Chromium has ended
      );
    }, STORED);
  }

  async get(filter: CookieFilter = {}): Promise<Cookie[]> {
    const { cookies } = await this.#chromium().browser.send("Storage.getCookies", {});
    return cookies.filter((cookie) => matches(cookie, filter)).map(fromChromium);
  }

  async set(
    cookie: Partial<Cookie> & { name: string; value: string; url?: string },
  ): Promise<void> {
    const { expirationDate, sameSite, session: _, ...same } = cookie;
    await this.#chromium().browser.send("Storage.setCookies", {
      cookies: [
        {
          ...same,
          ...(expirationDate !== undefined && { expires: expirationDate }),
          ...(sameSite && { sameSite: FROM_SAME_SITE[sameSite] }),
        },
      ],
    });
    const before = this.#known;
    this.#known = await this.get();
    // not when only their time has changed: who makes them last hears of it by this
    if (xor(before.map(inWords), this.#known.map(inWords)).length > 0)
      this.emit("changed", this.#known);
  }

  /** Into a Chromium that takes a lost one's place, before it loads a page. */
  async bringBack(): Promise<void> {
    const kept = new Set((await this.get()).map(inWords));
    const lost = this.#known.filter((cookie) => !kept.has(inWords(cookie)));
    // one that Chromium refuses is left out
    await Promise.allSettled(lost.map((cookie) => this.set(cookie)));
  }

  async remove(filter: CookieFilter): Promise<void> {
    for (const cookie of await this.get(filter)) await this.set({ ...cookie, expirationDate: 1 });
  }

  async clearStorage(): Promise<void> {
    const chromium = this.#chromium();
    const { targetInfos } = await chromium.browser.send("Target.getTargets", {});
    const origins = new Set(
      targetInfos.filter(({ url }) => /^https?:/.test(url)).map(({ url }) => new URL(url).origin),
    );
    await chromium.browser.send("Storage.clearCookies", {});
    this.#known = [];
    this.emit("changed", []);
    // the browser itself has no storage, and the windows may be closing
    const controller = targetInfos.find(({ url }) => url.endsWith(`/${CONTROLLER}`));
    if (!controller) throw new Error("Chromium is not ready");
    const page = await chromium.attach(controller.targetId);
    for (const origin of origins)
      await page.send("Storage.clearDataForOrigin", { origin, storageTypes: "all" });
    await chromium.browser.send("Target.detachFromTarget", { sessionId: page.id! });
  }
}

const inWords = ({ domain, path, name, value }: Cookie) => `${domain}${path} ${name}=${value}`;

function fromChromium(cookie: Protocol.Network.Cookie): Cookie {
  return {
    name: cookie.name,
    value: cookie.value,
    domain: cookie.domain,
    path: cookie.path,
    secure: cookie.secure,
    httpOnly: cookie.httpOnly,
    session: cookie.session,
    ...(!cookie.session && { expirationDate: cookie.expires }),
    ...(cookie.sameSite && { sameSite: SAME_SITE[cookie.sameSite] }),
  };
}

function matches(cookie: Protocol.Network.Cookie, { url, name, domain }: CookieFilter): boolean {
  if (name !== undefined && cookie.name !== name) return false;
  if (domain !== undefined && !isWithin(bare(cookie.domain), bare(domain))) return false;
  if (url === undefined) return true;
  const { hostname, pathname } = new URL(url);
  const hosts = cookie.domain.startsWith(".")
    ? isWithin(hostname, bare(cookie.domain))
    : hostname === cookie.domain;
  return hosts && pathname.startsWith(cookie.path);
}

const bare = (domain: string) => domain.replace(/^\./, "");
const isWithin = (host: string, domain: string) => host === domain || host.endsWith(`.${domain}`);
