/*
 * Gives a foreign page a script that offers the web client's methods, and turns what that script
 * tells back into calls of the program. A call travels as a JSON pair of name and payload; hear
 * unpacks it and answers with a channel and its arguments, or with undefined when nothing is to be
 * done.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { isMarketplaceDomain, settings } from "#common/settings.ts";
import type { ForeignPage } from "#platform/desktop/main/contract.ts";
import { CLOSE_ASKED, CLOSE_ON_HOVER, TELL_CLOSE } from "#shell/windows/closeOnHover.ts";
import { EMPTY_PAGE } from "#shell/windows/sketch.ts";
import { webClientMethod } from "#windows/webClientMethods.ts";

/**
 * A page of the service that fills a window drives the program by the same methods as the service's
 * modules inside our pages. A window shows other sites too: those find nothing.
 */
export const servicePage: ForeignPage = {
  script: `
    if (location.hostname !== "localhost" || location.pathname === "${EMPTY_PAGE}") {${CLOSE_ON_HOVER}}
    addEventListener("message", ({ data }) => data?.type === "${CLOSE_ASKED}" && ${TELL_CLOSE});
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
    // The payload is JSON text within JSON, so it is parsed a second time below.
    const [name, payload] = JSON.parse(text) as [name: string, payload?: string];
    // Stands before the check of the domain because pages of other sites ask for closing too.
    if (name === CLOSE_ASKED) return [IpcChannel.CLOSE_WINDOW, {}];
    if (!isMarketplaceDomain(new URL(address).hostname)) return undefined;
    // An unknown name yields undefined, and a missing or empty payload reaches the method as
    // undefined instead of failing in JSON.parse.
    return webClientMethod(name)?.(payload ? JSON.parse(payload) : undefined);
  },
};
