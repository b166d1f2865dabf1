import { isMarketplaceDomain, settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { InstanceMode } from "#gateway/client/cookieBridge/cookieApi.ts";
import { getVgateInstanceInRenderer } from "#gateway/client/cookieBridge/rendererBridge.ts";
import { secretFree } from "#gateway/client/secretFree.ts";
import { askForNewLogin, SESSION_EXPIRED } from "#gateway/client/sessionExpiry.ts";
import {
  type AnswerRecord,
  type FailureRecord,
  FailureText,
  messageOf,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";
import { gatewayHostIn } from "#gateway/client/vgate/surroundings.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rendererMonitor } from "#renderer/base/rendererMonitor.ts";
import { localStore } from "#renderer/base/stores.ts";
import { TrackerPluginType } from "#telemetry/tracker/oqmTracker.ts";

/** The page's bridge object: gateway and login library with the session's cookies in sight. */
export const vgateBridge = getVgateInstanceInRenderer(InstanceMode.PageGlobal);

vgateBridge.setConfig({
  urlFilters: { urls: [`*://*.${settings.domain}/*`] },
  domainFilterFn: isMarketplaceDomain,
  saveHttpOnlyCookie: true,
  mockHost: new URL(isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress).host,
});
vgateBridge.config.subDomain = subDomain();

/** The gateway's sub-domain in the environment that the store names now. */
export function subDomain(): string {
  return gatewayHostIn(isPre() ? settings.gatewayPreAddress : settings.gatewayAddress).subDomain;
}

const send = (params: VgateParams) => vgateBridge.request(params);
const hook = rendererMonitor.getPluginInstance(TrackerPluginType.API)?.hookVgateRequest;
const watchedSend = hook ? hook(send) : send;

export interface TraceRecord {
  traceId?: string | undefined;
  /** Milliseconds until a call without an answer fails, where that is not the gateway's usual time. */
  timeout?: number;
}

/**
 * The way of our pages to the service's gateway. A call completes with the answer's data or fails
 * with a text for the host's eyes, never with an error object.
 */
export const vgateClient = {
  /** `trace` says how long the call may take, and receives the gateway's id of it. */
  async request<Data = unknown>(params: VgateParams, trace?: TraceRecord): Promise<Data> {
    let answer: AnswerRecord;
    try {
      answer = await sendCall(params);
    } catch (failure) {
      throw await explain(params, failure as FailureRecord);
    }
    if (trace) trace.traceId = answer.traceId;
    return answer.data as Data;
  },
  /** Whether a login's cookies are there. */
  isLogin: () => vgateBridge.getOriginLogin().isLogin() ?? false,
  /** Asks the gateway; fails with its answer when nobody is signed in. */
  isLoginAsync: () => vgateBridge.getOriginLogin().isLoginAsync(),
};

/** As `request`, with the whole answer or the whole failure. */
export async function sendCall(params: VgateParams): Promise<AnswerRecord> {
  params.appKey = settings.clientAppKey;
  params["appVersion"] = localStore.get(StoreKey.APP_VERSION) ?? "";
  params.needLogin ??= true;
  return (await watchedSend(params)) as AnswerRecord;
}

/** The text for the caller; a lost session leads to the login first. */
async function explain(params: VgateParams, failure: FailureRecord): Promise<string> {
  const secrets = params.api === gatewayCalls.checkClientUser.api ? ["uuid"] : [];
  rendererLogger.info(
    "[Vgate]vgate request",
    `${JSON.stringify(secretFree(params, secrets))}, ${JSON.stringify(secretFree(failure, secrets))}`,
  );
  const [first = ""] = failure.ret ?? [];
  const message = messageOf(first);
  if (String(params.needLogin) !== "true" || !isExpiry(first, message)) return message;
  await askForNewLogin();
  return SESSION_EXPIRED;
}

function isExpiry(ret: string, message: string): boolean {
  if (message.includes("Session过期") || message.includes("Session失效")) return true;
  // how the library ends a call without a session; before the first login it is no expiry
  return ret === FailureText.LOGIN_NOT_FOUND && localStore.isOn(StoreKey.LOGIN_SUCCESS);
}
