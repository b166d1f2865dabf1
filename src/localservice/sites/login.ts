import { randomInt } from "node:crypto";

import { Hono, type Context } from "hono";
import { deleteCookie, getCookie, setCookie } from "hono/cookie";

import { settings } from "#common/settings.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Account, Accounts } from "#localservice/accounts.ts";
import loginPage from "#localservice/pages/login.html?raw";
import type { Seals } from "#localservice/seals.ts";

const KEPT_HOURS = 24 * 14;
const HOURS = 12;

/** Without `SameSite=None; Secure` Chromium keeps them from the program's pages, which have another host. */
const ours = { domain: settings.domain, path: "/", secure: true, sameSite: "None" } as const;

/** The login form, its second step for accounts that have one, and the way out. */
export function loginSite(accounts: Accounts, seals: Seals) {
  const site = new Hono();
  /** Codes of second steps, by ticket: in real life they come by telephone, here the control page has them. */
  const codes = new Map<string, { code: string; account: string; tries: number }>();

  function enter(c: Context, account: Account, hours: number): void {
    const session = accounts.signIn(account, hours);
    const main = account.mainAccountId && accounts.byId(account.mainAccountId);
    const lasting = hours === KEPT_HOURS ? { ...ours, maxAge: hours * 3600 } : ours;
    setCookie(c, LoginCookie.SESSION, session, { ...lasting, httpOnly: true });
    setCookie(c, LoginCookie.NICK, account.nick, lasting);
    setCookie(c, LoginCookie.FORM_TOKEN, seals.of("form", account.id), lasting);
    if (main) setCookie(c, LoginCookie.SUB_ACCOUNT_NICK, `${main.nick}:${account.nick}`, lasting);
  }

  for (const path of ["/", "/second-step"]) site.get(path, (c) => c.html(loginPage));

  site.post("/sign-in", async (c) => {
    const { name, password, keep, redirectURL } = await c.req.json<Record<string, unknown>>();
    const account = accounts.check(String(name), String(password));
    if (!account) return c.json({ message: "账号名或登录密码不正确" });
    const hours = keep ? KEPT_HOURS : HOURS;
    const next = ownAddress(String(redirectURL));
    if (!account.secondStep) {
      enter(c, account, hours);
      return c.json({ next });
    }
    const ticket = seals.ticket("login", { accountId: account.id, hours, next }, 300);
    const code = String(randomInt(100_000, 999_999));
    codes.set(ticket, { code, account: account.name, tries: 0 });
    setTimeout(() => codes.delete(ticket), 300_000).unref();
    return c.json({ next: `${settings.loginAddress}/second-step?ticket=${ticket}` });
  });

  site.post("/second-step", async (c) => {
    const { code, ticket } = await c.req.json<{ code?: string; ticket?: string }>();
    const login = seals.open("login", ticket);
    const account = login && accounts.byId(login.accountId);
    const sent = codes.get(ticket ?? "");
    if (!login || !account || !sent || ++sent.tries > 5)
      return c.json({ message: "验证已失效，请重新登录" });
    if (code !== sent.code) return c.json({ message: "验证码不正确" });
    codes.delete(ticket ?? "");
    enter(c, account, login.hours);
    return c.json({ next: login.next });
  });

  // The window that opens this is closed at once: everything is done by the answer's own header.
  site.get("/member/logout.html", (c) => {
    accounts.signOut(getCookie(c, LoginCookie.SESSION) ?? "");
    for (const name of Object.values(LoginCookie)) deleteCookie(c, name, ours);
    return c.html("<!doctype html><title>已退出登录</title>");
  });

  return {
    site,
    /** The codes that wait to be typed. */
    codes: () => [...codes.values()].map(({ code, account }) => ({ code, account })),
  };
}

/** Where a login may lead: only to the marketplace's own pages. */
function ownAddress(address: string): string {
  if (URL.canParse(address)) {
    const { protocol, hostname } = new URL(address);
    if (/^https?:$/.test(protocol) && `.${hostname}`.endsWith(`.${settings.domain}`))
      return address;
  }
  return `${settings.pageAddress}/app/brivo/zdv-login/redirect`;
}
