import { ability, isAvailable } from "#gateway/client/ability/abilities.ts";
import { autoLoginSync, refreshLogin } from "#gateway/client/login/autoLogin.ts";
import {
  type ContainerLogin,
  type ContainerOutcome,
  type LoginOutcome,
  nativeLogin,
  siteLogin,
  trustedLogin,
} from "#gateway/client/login/containerLogin.ts";
import {
  type AddressOptions,
  loginAddress,
  type LoginAction,
  type LoginConfig,
  MARKETPLACE,
  type SiteHost,
} from "#gateway/client/login/loginAddress.ts";
import { resultPage, showLoginFrame } from "#gateway/client/login/loginFrame.ts";
import {
  isInMessenger,
  messengerAddress,
  nextOpenIdStep,
  type OpenIdCode,
} from "#gateway/client/login/messengerLogin.ts";
import { nickIn } from "#gateway/client/login/nickCookies.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import {
  type AnswerRecord,
  type FailureRecord,
  RESPONSE_TYPE,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";
import { vgate } from "#gateway/client/vgate/vgate.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";

type LoginAnswer = AnswerRecord | FailureRecord;
type LoginCallback = (loggedIn?: boolean, answer?: LoginAnswer) => void;

interface LeaveOptions extends AddressOptions {
  url?: string;
  /** Leaves no way back to this page. */
  replace?: boolean;
  forceNative?: boolean | undefined;
}

/** Answers for a page who is signed in, and sends it to the marketplace's login. */
export interface LoginLibrary {
  config: LoginConfig;
  version: string;
  /** By the cookies in sight; with a callback the gateway is asked instead. */
  isLogin: (callback?: LoginCallback) => boolean | undefined;
  /** Fails with the answer when nobody is signed in. */
  isLoginAsync: (callback?: LoginCallback) => Promise<LoginAnswer | undefined> | undefined;
  getUserNick: (callback?: (nick?: string) => void) => string | undefined;
  getUserNickAsync: (callback?: (nick?: string) => void) => Promise<string>;
  generateUrl: (action: LoginAction, options?: AddressOptions) => string;
  generateWOAOauthUrl: (options?: { site?: string }) => string;
  goGetWxOpenId: (options?: { force?: boolean }) => { code: OpenIdCode };
  goLogin: (options?: LeaveOptions | string | LoginListener) => void;
  /** Completes only where the page can stay; in a desktop page it leaves for the login. */
  goLoginAsync: (callback?: LeaveCallback, forceNative?: boolean) => Promise<"SUCCESS">;
  goLogout: (options?: LeaveOptions | string | LoginListener) => void;
  goLogoutAsync: (callback?: LeaveCallback, forceNative?: boolean) => Promise<"SUCCESS">;
  autoLoginSync: () => Promise<"SUCCESS">;
  setSiteDomainConfig: (site: string, record: SiteHost) => void;
}
type LeaveCallback = boolean | LoginListener;
/** `reason`: what an app gave for a failure, as JSON text. */
type LoginListener = (result: LoginOutcome, reason?: string) => void;

const desktop = /Windows|Macintosh|X11/i.test(navigator.userAgent);
const [, containerApp] = /QstApp\(([^/)]+)\//.exec(navigator.userAgent) ?? [];
/** Codes of the apps that belong to a site. */
const siteApps: Record<string, readonly string[]> = { [MARKETPLACE]: ["jw"] };
const sites: Record<string, SiteHost> = {};

/** The call that only an account which is signed in gets answered. */
const loginCheck: VgateParams = {
  api: gatewayCalls.getUserSimple.api,
  v: gatewayCalls.getUserSimple.v,
  data: {},
  ecode: 1,
  sessionOption: "AutoLoginOnly",
  jsonpIncPrefix: "liblogin",
};

export const login: LoginLibrary = {
  config: defaultConfig(),
  version: "3.6.4",

  isLogin(callback) {
    if (isLoggedInByApp()) {
      callback?.(true);
      return callback ? undefined : true;
    }
    if (!callback) return login.getUserNick() !== "";
    const other = login.config.loginCheckVgateConf;
    const check = other?.api && other.v ? { ...other, api: other.api } : { ...loginCheck };
    void vgate.request(
      check,
      (answer) => {
        const known = new Map([
          [RESPONSE_TYPE.SUCCESS as number, true],
          [RESPONSE_TYPE.SESSION_EXPIRED, false],
        ]);
        callback(known.get(answer.retType), answer);
      },
      (failure) => callback(false, failure),
    );
    return undefined;
  },

  isLoginAsync: (callback) =>
    new Promise((resolve, reject) => {
      login.isLogin((loggedIn, answer) => {
        callback?.(loggedIn, answer);
        if (loggedIn === true) resolve(answer);
        // oxlint-disable-next-line typescript/prefer-promise-reject-errors -- callers read the answer
        else reject(answer);
      });
    }),

  getUserNick(callback) {
    if (!callback) return nickIn(document.cookie);
    login.isLogin((loggedIn, answer) => {
      const { displayNick, nick } = Object(answer?.data) as { displayNick?: string; nick?: string };
      const name = displayNick || nick;
      if (loggedIn && name) callback(name);
      else callback(loggedIn === false ? "" : undefined);
    });
    return undefined;
  },

  getUserNickAsync: (callback) =>
    new Promise((resolve, reject) => {
      login.getUserNick((nick) => {
        callback?.(nick);
        if (nick) resolve(nick);
        else reject(new Error("nobody is signed in"));
      });
    }),

  generateUrl: (action, options = {}) =>
    loginAddress(
      action,
      options,
      { ...defaultConfig(), ...login.config }, // pages may have put their own in its place
      sites,
      { address: location.href, desktop },
    ),

  generateWOAOauthUrl: ({ site } = {}) =>
    messengerAddress(
      "login",
      login.config,
      new URL(login.generateUrl("login", siteOf(site))).origin,
    ),

  goGetWxOpenId({ force = false } = {}) {
    const code = nextOpenIdStep(force);
    if (code === "login_redirecting") login.goLogin({ compensateOpenIdFatigued: true });
    else if (code === "auth_redirecting") {
      const { origin } = new URL(login.generateUrl("login"));
      location.assign(messengerAddress("openId", login.config, origin));
    }
    return { code };
  },

  goLogin: (options) => leave("login", options),
  goLogout: (options) => leave("logout", options),
  goLoginAsync: (callback, forceNative) =>
    leaveAsync("login", callback, forceNative, login.config.forceNative),
  goLogoutAsync: (callback, forceNative) => leaveAsync("logout", callback, forceNative),

  autoLoginSync,

  setSiteDomainConfig(site, record) {
    if (site && record) sites[site] = record;
  },
};

/** Puts the library on the page's global `lib`, with a fresh configuration. */
export function installLoginLibrary(): LoginLibrary {
  login.config = defaultConfig();
  pageGlobals.lib ??= {};
  pageGlobals.lib.login = login;
  return login;
}

function defaultConfig(): LoginConfig {
  return {
    loginName: "login.htm",
    logoutName: "logout.htm",
    subDomain: "m",
    forceNative: true,
    disableWidgetLogin: true,
    site: "",
    clientSite: "",
    enableWOAOauth: false,
  };
}

const siteOf = (site: string | undefined) => (site === undefined ? {} : { site });

function isLoggedInByApp(): boolean {
  if (!isAvailable(ability.device.getInfo)) return false;
  return (
    ability.device.getInfo()?.platform === "HarmonyOS" &&
    isAvailable(ability.user.isLogin) &&
    ability.user.isLogin() === true
  );
}

function leaveAsync(
  action: LoginAction,
  first: LeaveCallback | undefined,
  forceNative: boolean | undefined,
  standard?: boolean,
): Promise<"SUCCESS"> {
  const native = typeof first === "boolean" ? first : (forceNative ?? standard);
  return new Promise((resolve, reject) => {
    leave(action, { forceNative: native }, (result) => {
      if (typeof first === "function") first(result);
      if (result === "SUCCESS") resolve("SUCCESS");
      // oxlint-disable-next-line typescript/prefer-promise-reject-errors -- callers compare the word
      else reject(result);
    });
  });
}

function leave(
  action: LoginAction,
  given: LeaveOptions | string | LoginListener = {},
  callback: LoginListener | undefined = typeof given === "function" ? given : undefined,
): void {
  const { config } = login;
  const options: LeaveOptions =
    typeof given === "string" ? { redirectUrl: given } : typeof given === "function" ? {} : given;
  if (options.url) options.redirectUrl = options.url;
  const site = config.site || MARKETPLACE;

  if (isInMessenger() && config.enableWOAOauth) {
    config.onCallWOAOauth?.();
    location.assign(login.generateWOAOauthUrl({ site }));
    return;
  }
  const address = login.generateUrl(action, { site, ...options });
  if (containerApp) {
    const container: ContainerLogin = {
      site,
      scene: config.scene ?? "",
      address,
      marketplaceAddress: login.generateUrl(action, { ...options, site: MARKETPLACE }),
    };
    const apps = siteApps[site] ?? [];
    const servesSite =
      config.clientSite === site || apps.some((app) => containerApp.toLowerCase().includes(app));
    const ask = !servesSite
      ? trustedLogin
      : callback && options.forceNative
        ? nativeLogin
        : siteLogin;
    if (ask === nativeLogin && action === "logout") return;
    void ask(container).then((outcome) => end(outcome, action, options, callback));
    return;
  }
  const framed = !(config.disbleWidgetLogin || config.disableWidgetLogin);
  if (callback && action === "login" && framed) void loginInFrame(options, callback);
  else void navigate(address, action, options);
}

function end(
  outcome: ContainerOutcome,
  action: LoginAction,
  options: LeaveOptions,
  callback: LoginListener | undefined,
): void {
  if ("leaveFor" in outcome) void navigate(outcome.leaveFor, action, options);
  else if (callback) callback(outcome.result, outcome.reason);
  else if (outcome.result === "SUCCESS") location.assign(options.redirectUrl ?? location.href);
}

async function loginInFrame(options: LeaveOptions, callback: LoginListener): Promise<void> {
  if (await refreshLogin()) return callback("SUCCESS");
  const address = login.generateUrl("login", {
    redirectUrl: resultPage("login"),
    iframe: true,
    ...options,
  });
  callback(
    await showLoginFrame(address, login.config.widgetConfig ?? {}, () => callback("FAILURE")),
  );
  return undefined;
}

async function navigate(
  address: string,
  action: LoginAction,
  { redirectUrl, replace }: LeaveOptions,
): Promise<void> {
  if (action === "login" && (await refreshLogin())) {
    if (redirectUrl) location.assign(redirectUrl);
    else location.reload();
  } else if (replace) location.replace(address);
  else location.assign(address);
}
