import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import { subDomain, vgateBridge } from "#gateway/client/vgateClient.ts";

/**
 * Publishes the gateway for modules that the service sends into this page: `lib.vgate` is the bridge
 * object, so their calls have the session too, and nobody can put another in its place.
 */
export function installVgateGlobal(): void {
  Object.defineProperty(pageGlobals.lib, "vgate", {
    value: vgateBridge,
    enumerable: true,
    writable: false,
    configurable: false,
  });
  Object.defineProperty(vgateBridge.config, "subDomain", {
    get: subDomain,
    set: () => {}, // modules may try
    enumerable: true,
    configurable: true,
  });
}
