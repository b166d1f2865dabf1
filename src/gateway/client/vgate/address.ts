import {
  dataText,
  type GatewayHost,
  type VgateOptions,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";
import { callPath } from "#gateway/protocol/gatewayCalls.ts";
import { signCall } from "#gateway/protocol/sign.ts";

export const VERSION = "2.7.0";

/** Fields of a call that do not travel in its query. */
const apart = new Set(["data", "ua", "headers", "ext_headers", "ext_querys"]);

export interface Keys {
  /** For callers that name none. */
  standard: string;
  /** For callers that name none, on the test sub-domain. */
  test: string;
}

/** Where a call goes and what its query says, signed for this moment. */
export function addressCall(
  params: VgateParams,
  options: VgateOptions & GatewayHost,
  { hostName, now, keys }: { hostName: string; now: number; keys: Keys },
): Required<Pick<VgateOptions, "path" | "querystring" | "postdata">> {
  const { prefix, subDomain, mainDomain } = {
    ...pick(options),
    ...options.hostSetting?.[hostName],
  };
  const host = [prefix, subDomain, mainDomain].filter(Boolean).join(".");
  const protocol = options.dangerouslySetProtocol ? `${options.dangerouslySetProtocol}:` : "";
  const path = callPath({ api: params.api, v: params.v ?? "*" });
  const appKey = params.appKey ?? (subDomain === "mtest" ? keys.test : keys.standard);
  const data = dataText(params);

  const querystring: Record<string, unknown> = {
    jsv: VERSION,
    appKey,
    t: now,
    sign: signCall({ token: options.token ?? "", time: now, appKey, data }),
  };
  for (const [name, value] of Object.entries(params))
    if (!(name in querystring) && !apart.has(name) && value !== undefined)
      querystring[name] = value;
  const type = resultType(params, options);
  if (type) querystring["type"] = type;
  Object.assign(querystring, params.ext_querys);

  return {
    path: `${protocol}//${host}${path}${params.SV === "5.0" ? "5.0/" : ""}`,
    querystring,
    postdata: { data, ua: params.ua },
  };
}

function pick({ prefix, subDomain, mainDomain }: GatewayHost): GatewayHost {
  return { prefix, subDomain, mainDomain };
}

function resultType(params: VgateParams, options: VgateOptions): string | undefined {
  const byRequest = !!options.getJSON || !!options.postJSON;
  const original = options.useJsonpResultType ? undefined : "originaljson";
  if (params.valueType === "original") return byRequest ? original : "originaljsonp";
  if (params.valueType === "string") return byRequest ? "json" : "jsonp";
  if (byRequest) return original;
  return options.getOriginalJSONP ? "originaljsonp" : "jsonp";
}

/** `a=1&b=%20`; fields without a value are left out. */
export function formEncoded(fields: object): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join("&");
}
