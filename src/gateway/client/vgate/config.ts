import { settings } from "#common/settings.ts";
import type { VgateConfig } from "#gateway/client/vgate/record.ts";
import { containerIn, gatewayHostIn } from "#gateway/client/vgate/surroundings.ts";

/** Shared by all requests of the page; whoever changes it changes the requests that follow. */
export const config: VgateConfig = {
  useJsonpResultType: false,
  safariGoLogin: true,
  useZelpayJSBridge: false,
  ...gatewayHostIn(settings.gatewayAddress),
  ...containerIn(navigator.userAgent),
};
