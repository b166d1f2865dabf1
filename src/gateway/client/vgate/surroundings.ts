import type { GatewayHost, VgateConfig } from "#gateway/client/vgate/record.ts";

/**
 * What a page can tell about the place it runs in. A window of ours is no container and none of the
 * marketplace's own pages, so its gateway is the one of the settings.
 */

/** The three parts of a gateway's host: `h5api.m.example.com`. */
export function gatewayHostIn(address: string): GatewayHost {
  const [prefix = "", subDomain = "", ...mainDomain] = new URL(address).host.split(".");
  return { prefix, subDomain, mainDomain: mainDomain.join(".") };
}

/** A container names itself in the user agent; each text is empty when it does not. */
export function containerIn(
  userAgent: string,
): Pick<VgateConfig, "ZephrinVersion" | "QstAppName" | "QstAppVersion"> {
  const [, zephrin = ""] = /Zephrin[/ ]([\d.]+)/i.exec(userAgent) ?? [];
  const [, name = "", version = ""] = /QstApp\(([^/)]+)\/([\d.]+)\)/.exec(userAgent) ?? [];
  return { ZephrinVersion: zephrin, QstAppName: name, QstAppVersion: version };
}

/** The domain for which a page may set cookies: `a.b.example.com` gives `example.com`. */
export function pageDomainOf(hostName: string): string {
  const labels = hostName.split(".");
  if (labels.at(-1) === "com") return labels.slice(-2).join(".");
  return labels.length <= 3 ? hostName : labels.slice(1).join(".");
}

const phone = /iPhone|iPad|Android|iOS|Symbian|Windows Phone/i;
export const isPhone = (userAgent: string) => phone.test(userAgent);

/** Safari itself, not one of the browsers that name it too. */
export function isSafari(userAgent: string): boolean {
  return /safari/i.test(userAgent) && !/chrome|qqbrowser/i.test(userAgent);
}
