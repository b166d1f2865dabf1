import { isMarketplaceDomain } from "#common/config/marketplaceDomain.ts";
import { settings } from "#common/config/settings.ts";
import { webClientMethod } from "#common/windows/webClientMethods.ts";
import type { ForeignPage } from "#platform/desktop/main/contract.ts";

/**
 * A page of the service that fills a window drives the program by the same methods as the service's
 * modules inside our pages. A window shows other sites too: those find nothing.
 */
export const servicePage: ForeignPage = {
  script: `
    if (!("." + location.hostname).endsWith(${JSON.stringify(`.${settings.domain}`)})) return;
    const listen = (name) => (event, callback) => console.log("[qxn bridge]" + name, event, callback);
    const webClient = {
      invokeMethod(name, payload) {
        if (payload) JSON.parse(payload); // what is wrong with it is the caller's to know
        tell(JSON.stringify([String(name), payload]));
      },
      addEventListener: listen("addEventListener"),
      removeEventListener: listen("removeEventListener"),
    };
    Object.assign(globalThis, {
      QCefQuery: webClient, QxnClient: webClient, QCefClient: webClient,
      bridgeLoaded: true, isInQxn: true,
    });`,
  hear(text, address) {
    if (!isMarketplaceDomain(new URL(address).hostname)) return undefined;
    const [name, payload] = JSON.parse(text) as [name: string, payload?: string];
    return webClientMethod(name)?.(payload ? JSON.parse(payload) : undefined);
  },
};
