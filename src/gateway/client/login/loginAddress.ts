import { settings } from "#common/settings.ts";

export type LoginAction = "login" | "logout";

/** The marketplace's own accounts; other sites have theirs. */
export const MARKETPLACE = "orvessa";

export interface LoginConfig {
  loginName: string;
  logoutName: string;
  subDomain: string;
  forceNative: boolean;
  /** False lets a login open in a frame over the page instead of leaving it. */
  disableWidgetLogin: boolean;
  /** The same, as some pages spell it. */
  disbleWidgetLogin?: boolean;
  /** Empty means the marketplace. */
  site: string;
  clientSite: string;
  enableWOAOauth: boolean;
  oauthName?: string;
  /** Fields laid over the query of every login and logout address. */
  loginUrlParams?: Record<string, unknown>;
  widgetConfig?: { title?: string; useSemiLayer?: boolean };
  /** Takes the place of the login check's own call. */
  loginCheckVgateConf?: { api?: string; v?: string; [field: string]: unknown };
  scene?: string;
  onCallWOAOauth?: () => void;
  WOAOauthConfig?: {
    appid?: string;
    appName?: string;
    appEntrance?: string;
    [field: string]: string | undefined;
  };
}

/** Where another site's login lives. */
export interface SiteHost {
  loginPrefix?: string;
  bizDomainPrefix?: string;
  bizSubDomain?: string;
  mainDomain?: string;
}

export interface AddressOptions {
  site?: string;
  iframe?: boolean;
  redirectUrl?: string;
  compensateOpenIdFatigued?: boolean;
}

export interface Surroundings {
  /** The page's own address. */
  address: string;
  desktop: boolean;
}

/** Fields without a value are left out, empty ones stay. */
export function addressWith(
  base: string,
  fields: Readonly<Record<string, unknown>>,
  fragment = "",
): string {
  const query = Object.entries(fields)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join("&");
  const joint = base.includes("?") ? "&" : "?";
  return `${base}${query && joint}${query}${fragment && "#"}${fragment}`;
}

/** Where the host signs in or out, and how he comes back. */
export function loginAddress(
  action: LoginAction,
  options: AddressOptions,
  config: LoginConfig,
  sites: Readonly<Record<string, SiteHost>>,
  { address, desktop }: Surroundings,
): string {
  const { site = MARKETPLACE, iframe, redirectUrl = address } = options;
  const { loginName, logoutName, subDomain } = config;
  const base = new URL(settings.loginAddress);
  let path = action === "logout" ? `/${logoutName}` : `/${loginName}`;
  let fields: Record<string, unknown>;

  if (site === MARKETPLACE) {
    if (!desktop) base.hostname = `login.${subDomain}.${settings.domain}`;
    else if (action === "login") path = "/";
    fields = {
      compensateOpenIdFatigued: options.compensateOpenIdFatigued,
      ttid: iframe ? "h5@iframe" : "",
      redirectURL: redirectUrl,
    };
  } else {
    const known = sites[site];
    if (!known)
      console.warn(
        `[lib-login] site:${site} config is not defined, use lib.login.setSiteDomainConfig to set config`,
      );
    const host = [known?.loginPrefix, known?.mainDomain].filter(Boolean).join(".");
    if (action === "login" && loginName === "login.htm") path = `/mini_${loginName}`;
    fields =
      action === "logout"
        ? { toUrl: redirectUrl }
        : {
            ttid: iframe ? "h5@iframe" : "",
            redirectType: iframe ? "iframeRedirect" : "Redirect",
            returnUrl: redirectUrl,
            appName: site,
            appEntrance: "web",
            isMobile: "true",
          };
    return addressWith(`${base.protocol}//${host}${path}`, { ...fields, ...config.loginUrlParams });
  }
  return addressWith(`${base.origin}${path}`, { ...fields, ...config.loginUrlParams });
}
