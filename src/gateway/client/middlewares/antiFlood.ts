import { config } from "#gateway/client/vgate/config.ts";
import type { Middleware } from "#gateway/client/vgate/vgateRequest.ts";
import { RetMark, retHolds } from "#gateway/protocol/ret.ts";

/** Leaves the page for the gateway's check of a visitor who calls too much, where that is wanted. */
export const antiFloodMiddleware: Middleware = async function antiFloodMiddleware(next) {
  await next();
  const { H5Request, AntiFlood, AntiFloodReferer, retJson } = this.options;
  if (!H5Request || !(config.AntiFlood || AntiFlood)) return;
  const { url } = Object(retJson?.data) as { url?: string };
  if (!url || !retHolds(retJson?.ret, RetMark.USER_VALIDATE)) return;
  location.assign(
    AntiFloodReferer ? url.replace(/(http_referer=).*/s, `$1${AntiFloodReferer}`) : url,
  );
};
