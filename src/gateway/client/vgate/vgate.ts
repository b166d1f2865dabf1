import { antiCreepMiddleware } from "#gateway/client/middlewares/antiCreep.ts";
import { antiFloodMiddleware } from "#gateway/client/middlewares/antiFlood.ts";
import { loginMiddleware } from "#gateway/client/middlewares/login.ts";
import { VERSION } from "#gateway/client/vgate/address.ts";
import { config } from "#gateway/client/vgate/config.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import {
  type AnswerRecord,
  type FailureRecord,
  RESPONSE_TYPE,
  type VgateOptions,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";
import {
  type ErrorListener,
  type Middleware,
  middlewares,
  VgateRequest,
} from "#gateway/client/vgate/vgateRequest.ts";

/**
 * The gateway library of a page: signs a call, sends it, renews the token when it is refused, and
 * completes with the gateway's answer. It stands on the page's global `lib` for modules that the
 * service sends into our pages.
 */
export interface Vgate {
  (params: VgateParams): VgateRequest;
  readonly version: string;
  request: Send;
  H5Request: Send;
  loginRequest: Send;
  antiFloodRequest: Send;
  antiCreepRequest: Send;
  readonly middlewares: Middleware[];
  readonly config: typeof config;
  readonly RESPONSE_TYPE: typeof RESPONSE_TYPE;
  readonly CLASS: typeof VgateRequest;
  errorListener?: ErrorListener | undefined;
}

/** Without a failure callback the success callback gets the failure too; without any, a promise. */
type Send = (
  params: VgateParams,
  success?: (answer: AnswerRecord | FailureRecord) => void,
  failure?: (failure: FailureRecord) => void,
) => Promise<AnswerRecord | undefined>;

const switches = ["H5Request", "ZephrinRequest", "LoginRequest", "AntiCreep", "AntiFlood"] as const;

function sender(forced: VgateOptions = {}): Send {
  return (params, success, failure = success) => {
    const chosen = Object.fromEntries(
      switches.filter((name) => params[name] !== undefined).map((name) => [name, params[name]]),
    );
    return new VgateRequest(params).request({
      ...chosen,
      ...forced,
      successCallback: success,
      failureCallback: failure,
    });
  };
}

middlewares.push(loginMiddleware, antiFloodMiddleware, antiCreepMiddleware);

export const vgate: Vgate = Object.defineProperty(
  Object.assign((params: VgateParams) => new VgateRequest(params), {
    version: VERSION,
    request: sender(),
    H5Request: sender({ H5Request: true }),
    loginRequest: sender({ LoginRequest: true, H5Request: true }),
    antiFloodRequest: sender({ AntiFlood: true }),
    antiCreepRequest: sender({ AntiCreep: true }),
    middlewares,
    config,
    RESPONSE_TYPE,
    CLASS: VgateRequest,
  }),
  "errorListener",
  {
    get: () => VgateRequest.errorListener,
    set: (listener: ErrorListener | undefined) => {
      VgateRequest.errorListener = listener;
    },
  },
);

pageGlobals.lib ??= {};
pageGlobals.ctrl ??= {};
pageGlobals.lib.vgate = vgate;
