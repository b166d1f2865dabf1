import { settings } from "#common/settings.ts";
import { addressWith, type LoginConfig } from "#gateway/client/login/loginAddress.ts";
import { cookieIn, writeCookie } from "#gateway/client/vgate/cookieText.ts";

/** Logins through the official account of an outside messenger, for pages that it shows. */

export const isInMessenger = () => /MicroMessenger/i.test(navigator.userAgent);

/** Asking for the open id goes on for a while only; then the ordinary login takes its place. */
const SKIP_COOKIE = "skipOpenId";
const SKIP_SECONDS = 300;
const MOST_SKIPS = 3;

export type OpenIdCode =
  | "login_redirecting"
  | "fatigue"
  | "notWechatEnv"
  | "inIframe"
  | "auth_redirecting";

const kinds = {
  login: {
    page: "oauth_sign.htm",
    type: "weixin_official_accounts",
    scope: "snsapi_userinfo",
  },
  openId: {
    page: "oauth_compensate_open_id.htm",
    type: "weixin_official_accounts_open_id",
    scope: "snsapi_base",
  },
};

export function messengerAddress(
  kind: keyof typeof kinds,
  { oauthName, WOAOauthConfig = {} }: LoginConfig,
  loginHost: string,
): string {
  const { page, type, scope } = kinds[kind];
  const { appid = settings.messengerApplicationId, appName, appEntrance, ...rest } = WOAOauthConfig;
  const signPage = addressWith(`${loginHost}/${oauthName ?? page}`, {
    appName: appName ?? "orvessa",
    appEntrance: appEntrance ?? "wechat_h5",
    type,
    responseAction: "redirect",
    mobile: true,
    lang: "zh_CN",
    connect_redirect: 1,
    return_url: location.href,
    ...rest,
  });
  return addressWith(
    `${settings.messengerAddress}/connect/oauth2/authorize`,
    {
      appid,
      scope,
      response_type: "code",
      redirect_uri: signPage,
      connect_redirect: 1,
    },
    "wechat_redirect",
  );
}

/** What asking for the open id leads to now; "login_redirecting" and "auth_redirecting" leave the page. */
export function nextOpenIdStep(force: boolean): OpenIdCode {
  const skips = Number(cookieIn(document.cookie, SKIP_COOKIE) ?? 0);
  const remember = (count: number) =>
    writeCookie(SKIP_COOKIE, String(count), {
      domain: `.${location.hostname.split(".").slice(-2).join(".")}`,
      path: "/",
      expires: new Date(Date.now() + SKIP_SECONDS * 1000),
    });
  if (!force) {
    const isTired = skips >= MOST_SKIPS;
    remember(isTired ? 1 : skips + 1);
    if (isTired) return "login_redirecting";
    if (skips > 0) return "fatigue";
  }
  if (!isInMessenger()) return "notWechatEnv";
  return globalThis.top === globalThis.self ? "auth_redirecting" : "inIframe";
}
