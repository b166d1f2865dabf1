import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import {
  dataText,
  FailureText,
  VgateFailure,
  type VgateConfig,
  type VgateOptions,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";

/**
 * Calls that a phone app's container carries for its pages. A page in a window of ours has neither
 * container and takes the network instead.
 */

/** Apps whose own bridge carries the calls, from that version on. */
const zelpayApps: Record<string, string> = { ZP: "10.1.2" };
const OLDEST_ZEPHRIN = "5.4";
const ZELPAY_DOCUMENTS = "https://www.npmjs.com/";

const { compare } = new Intl.Collator("en", { numeric: true });

export function isInZelpay({ QstAppName, QstAppVersion }: Partial<VgateConfig>): boolean {
  const since = zelpayApps[QstAppName ?? ""];
  return since !== undefined && compare(QstAppVersion ?? "", since) >= 0;
}

function hasZephrin({ ZephrinVersion }: VgateOptions): boolean {
  return !!pageGlobals.lib?.zephrin && compare(ZephrinVersion ?? "", OLDEST_ZEPHRIN) >= 0;
}

/** Settles `H5Request` and `ZephrinRequest`, of which exactly one is true afterwards. */
export function chooseTransport(
  options: VgateOptions,
  config: VgateConfig,
  params: VgateParams,
): void {
  if (config.H5Request) options.H5Request = true;
  if (config.ZephrinRequest) options.ZephrinRequest = true;
  if (options.ZephrinRequest && !options.H5Request) {
    if (!isInZelpay(options) && !hasZephrin(options))
      throw new VgateFailure(FailureText.ZEPHRIN_NOT_FOUND);
    if (isInZelpay(options) && !pageGlobals.ZelpayJSBridge)
      throw new VgateFailure(`${FailureText.ZELPAY_NOT_READY} ${ZELPAY_DOCUMENTS}`);
  } else if (!options.H5Request) {
    const bridged = isInZelpay(options)
      ? !!pageGlobals.ZelpayJSBridge && dataText(params).trimStart().startsWith("{")
      : hasZephrin(options);
    options.ZephrinRequest = bridged && globalThis.top === globalThis.self;
  }
  if (options.H5Request) options.ZephrinRequest = false;
  options.H5Request = !options.ZephrinRequest;
}

/** Answers with the container's answer, of a failure too. */
export function requestZephrin(params: VgateParams, options: VgateOptions): Promise<unknown> {
  const timer = Math.trunc(Number(params.timer ?? params.timeout ?? 20_000));
  const payload = {
    api: params.api,
    v: params.v,
    post: options.postJSON ? "1" : "0",
    type: bridgeResultType(params, options),
    isHttps: location.protocol === "https:" ? "1" : "0",
    ecode: String(params.ecode ?? 0),
    isSec: String(params.isSec ?? params.secType ?? 0),
    param: JSON.parse(dataText(params)) as unknown,
    timer,
    needLogin: params.needLogin === true,
    sessionOption:
      params.sessionOption ??
      (params.needLogin === true ? "AutoLoginAndManualLogin" : "AutoLoginOnly"),
    ext_headers: params.ext_headers ?? {},
    ext_querys: params.ext_querys ?? {},
    ...ttidOf(params, options),
    ...params.dangerouslySetZephrinParams,
  };
  const plugin = params.customZephrinClassName ?? "VgateKXPlugin";
  return new Promise((resolve) => {
    pageGlobals.lib?.zephrin?.call(plugin, "send", payload, resolve, resolve, 2 * timer);
  });
}

export function requestZelpay(params: VgateParams, options: VgateOptions): Promise<unknown> {
  const payload = {
    apiName: params.api,
    apiVersion: params.v,
    needEcodeSign: String(params.ecode) === "1",
    headers: params.ext_headers ?? {},
    usePost: !!options.postJSON,
    data: JSON.parse(dataText(params)) as unknown,
    type: bridgeResultType(params, options),
    ...ttidOf(params, options),
    ...params.dangerouslySetZelpayParams,
  };
  const api = params.customZelpayJSBridgeApi ?? "vgate";
  return new Promise((resolve) => {
    pageGlobals.ZelpayJSBridge?.call(api, payload, resolve);
  });
}

/** The payment app may know the page's token where its pages have no cookies. */
export async function zelpayToken(options: VgateOptions): Promise<string | undefined> {
  const bridge = pageGlobals.ZelpayJSBridge;
  const served = /^https?:$/.test(location.protocol);
  if (!options.useZelpayJSBridge || !isInZelpay(options) || served || !bridge) return undefined;
  const answer = await new Promise<unknown>((resolve) => {
    bridge.call("getVgateToken", {}, resolve);
  });
  return (answer as { token?: string } | undefined)?.token;
}

function bridgeResultType(params: VgateParams, options: VgateOptions): string {
  if (params.valueType === "string" || options.useJsonpResultType) return "";
  return params.valueType === "original" || !options.getJSONP ? "originaljson" : "";
}

function ttidOf(params: VgateParams, options: VgateOptions): object {
  return params.ttid && options.dangerouslySetKXTtid ? { ttid: params.ttid } : {};
}
