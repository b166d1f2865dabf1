import { settings } from "#common/config/settings.ts";

/** Whether a host name or a cookie's domain is the marketplace's or lies beneath it. */
export function isMarketplaceDomain(domain: string): boolean {
  return `.${domain.replace(/^\./, "")}`.endsWith(`.${settings.domain}`);
}
