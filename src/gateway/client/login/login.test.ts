import { expect, test } from "vitest";

import { loginAddress, type LoginConfig } from "#gateway/client/login/loginAddress.ts";
import { nickIn } from "#gateway/client/login/nickCookies.ts";
import { cookieIn, cookieText } from "#gateway/client/vgate/cookieText.ts";
import { gatewayHostIn, pageDomainOf } from "#gateway/client/vgate/surroundings.ts";

test.each([
  ["_nk_=a; _w_jw_nick=%E9%98%BF%E7%A6%BE", "阿禾"],
  ["a_w_jw_nick=x; _w_jw_nick=null; _nk_=\\u963f<b>", "阿&lt;b&gt;"],
  ["_nk_=null; snk=\\u79be; sn=z", "禾"],
  ["sn=shop%3Ahelper", "shop:helper"],
  ["_m_h5_tk=abc", ""],
])("the cookies %j name %j", (text, nick) => {
  expect(nickIn(text)).toBe(nick);
});

test("a desktop page signs in at the login host's root and comes back to where it was", () => {
  const config = {
    loginName: "login.htm",
    logoutName: "logout.htm",
    subDomain: "m",
  } as LoginConfig;
  const address = (more: Partial<LoginConfig>, desktop = true) =>
    loginAddress(
      "login",
      {},
      { ...config, ...more },
      {},
      { address: "http://localhost/a?b", desktop },
    );
  expect(address({})).toBe(
    "http://login.orvlive.localhost:18900/?ttid=&redirectURL=http%3A%2F%2Flocalhost%2Fa%3Fb",
  );
  expect(address({ loginUrlParams: { redirectURL: "x", ttid: null } })).toMatch(
    /\/\?redirectURL=x$/,
  );
  expect(address({}, false)).toMatch("http://login.m.orvlive.localhost:18900/login.htm?");
});

test("a cookie keeps its value on the way through the page's text", () => {
  const value = 'abc_1;{"名":"(a, b)%"}';
  const text = cookieText("_m_(c)", value, { path: "/", secure: true });
  expect(text).toMatch(/^_m_%28c%29=[^;\s,"]*;path=\/;secure$/);
  expect(cookieIn(`other=1; ${text.replace("%28c%29", "c")}`, "_m_c")).toBe(value);
});

test.each([
  ["localhost", "localhost"],
  ["a.b.example.com", "example.com"],
  ["a.example.net", "a.example.net"],
  ["a.b.example.net", "b.example.net"],
])("a page at %s sets cookies for %s", (host, domain) => {
  expect(pageDomainOf(host)).toBe(domain);
});

test("the gateway's host keeps its port", () => {
  expect(gatewayHostIn("http://h5api.m.orvlive.localhost:18900")).toEqual({
    prefix: "h5api",
    subDomain: "m",
    mainDomain: "orvlive.localhost:18900",
  });
});
