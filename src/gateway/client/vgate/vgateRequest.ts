// oxlint-disable no-underscore-dangle -- modules from the service know the steps by these names
import { settings } from "#common/settings.ts";
import {
  loadSecurityModule,
  waitForSecurityModule,
} from "#gateway/client/middlewares/securityModule.ts";
import { addressCall, formEncoded } from "#gateway/client/vgate/address.ts";
import { config } from "#gateway/client/vgate/config.ts";
import {
  chooseTransport,
  isInZelpay,
  requestZelpay,
  requestZephrin,
  zelpayToken,
} from "#gateway/client/vgate/containerBridges.ts";
import { eraseCookie, readCookie, writeCookie } from "#gateway/client/vgate/cookieText.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import {
  type AnswerRecord,
  dataText,
  type FailureRecord,
  FailureText,
  type GatewayHost,
  RESPONSE_TYPE,
  VgateFailure,
  type VgateOptions,
  type VgateParams,
} from "#gateway/client/vgate/record.ts";
import { runSequence, type Step, type Steps } from "#gateway/client/vgate/sequence.ts";
import { pageDomainOf } from "#gateway/client/vgate/surroundings.ts";
import {
  includeScript,
  nextCallbackName,
  sendRequest,
  type TransportLimits,
} from "#gateway/client/vgate/transports.ts";
import { inTurn } from "#gateway/client/vgate/turns.ts";
import { GatewayCookie, tokenIn } from "#gateway/protocol/cookies.ts";
import { RetMark, retHolds } from "#gateway/protocol/ret.ts";

export type Middleware = Step<VgateRequest>;
type Next = () => Promise<void>;

/** Told of every failed request of the page. */
export type ErrorListener = (
  failed: Pick<VgateParams, "api" | "data" | "v"> & { retJson: FailureRecord },
) => void;

/** Each new request takes a copy. */
export const middlewares: Middleware[] = [];

/** An answer without any `ret` is asked for again this often. */
const EMPTY_ANSWER_REPEATS = 3;
const bridgeFailures = [
  "PARAM_PARSE_ERROR",
  "HY_FAILED",
  "HY_NO_HANDLER",
  "HY_CLOSED",
  "HY_EXCEPTION",
  "HY_NO_PERMISSION",
];

let created = 0;
/** The outcome of the page's first call over the network: the others wait for its fresh token. */
let firstOutcome: Promise<unknown> | undefined;
/** The one request that renews the token in synchronised cookie mode. */
let cookieProcessor: { id: string; outcome: Promise<unknown> } | undefined;
/**
 * The token that the gateway took last. Reading it from the cookies stops the page until main has
 * answered, so that is done only when the gateway refuses this one.
 */
let provenToken: string | undefined;

/**
 * One call of the gateway with all its repeats. It is a sequence of steps around the transport;
 * the ones with underscores may be run again by a middleware.
 */
export class VgateRequest {
  static errorListener: ErrorListener | undefined;

  readonly id: string;
  readonly params: VgateParams;
  options: VgateOptions = {};
  readonly middlewares: Middleware[] = [...middlewares];
  #outcome: Promise<unknown> = Promise.resolve();
  #emptyAnswers = 0;

  constructor(params: VgateParams) {
    this.id = `${Date.now()}${++created}`;
    params.v ??= "*";
    params.type = (params.type ?? "get").toLowerCase();
    params.dataType ??= "jsonp";
    params.data = dataText(params);
    this.params = params;
  }

  use(middleware: Middleware | undefined): this {
    if (!middleware) throw new Error("middleware is undefined");
    this.middlewares.push(middleware);
    return this;
  }

  /** Completes with the answer or fails with the failure record; a callback takes its place. */
  async request(options: VgateOptions = {}): Promise<AnswerRecord | undefined> {
    this.options = options;
    for (const [name, value] of Object.entries(config))
      (options as Record<string, unknown>)[name] ??= value;
    let answer: AnswerRecord;
    try {
      const outcome = this.#run();
      this.#outcome = outcome;
      answer = await outcome;
    } catch (error) {
      const failure = this.#failureOf(error);
      const { api, data = "", v = "*" } = this.params;
      VgateRequest.errorListener?.({ api, data, v, retJson: failure });
      if (!options.failureCallback) throw failure;
      options.failureCallback(failure);
      return undefined;
    }
    if (!options.successCallback) return answer;
    options.successCallback(answer);
    return undefined;
  }

  async #run(): Promise<AnswerRecord> {
    const { params, options } = this;
    chooseTransport(options, config, params);
    if (params.type === "post" || params.dataType === "json") {
      options.pageDomain ??= pageDomainOf(location.hostname);
      if (options.pageDomain !== options.mainDomain) {
        options.maxRetryTimes = 4;
        options.CDR = true;
      }
    }
    const waitsFor = firstOutcome;
    const steps = this.__sequence([
      waitsFor
        ? async (next) => {
            await waitsFor.catch(() => undefined);
            await next();
          }
        : waitForSecurityModule,
      this.__processRequestMethod,
      this.__processRequestType,
      ...this.#sending(),
    ]);
    if (options.H5Request) firstOutcome ??= steps;
    await steps;
    const answer = options.retJson;
    if (answer?.retType !== RESPONSE_TYPE.SUCCESS) throw answer;
    return answer;
  }

  #failureOf(error: unknown): FailureRecord {
    const retType = RESPONSE_TYPE.ERROR;
    if (typeof error === "string") return { ret: [error], retType };
    if (error instanceof VgateFailure) return { ret: [error.message], retType };
    if (error instanceof Error) {
      console.error(error.stack);
      return { ret: [error.message], stack: error.stack, retType };
    }
    return (error ?? this.options.retJson ?? { ret: [], retType }) as FailureRecord;
  }

  __sequence(steps: Steps<VgateRequest>): Promise<void> {
    return runSequence(this, steps);
  }

  /** Signs and sends the call again; the steps around the caller's wait for it. */
  repeat(): Promise<void> {
    return this.__sequence(this.#sending());
  }

  #sending(): Steps<VgateRequest> {
    return [
      this.__processToken,
      this.__processRequestUrl,
      this.__processUnitPrefix,
      this.middlewares,
      this.__processRequest,
    ];
  }

  readonly __processRequestMethod = (next: Next): Promise<void> => {
    const { params, options } = this;
    if (params.type === "post") options.postJSON = true;
    else if (params.type === "get") {
      if (params.dataType === "jsonp") options.getJSONP = true;
      else if (params.dataType === "originaljsonp") options.getOriginalJSONP = true;
      else if (params.dataType === "json") options.getJSON = true;
    }
    return next();
  };

  readonly __processRequestType = async (next: Next): Promise<void> => {
    const { params, options } = this;
    chooseTransport(options, config, params);
    const bridged = !options.H5Request;
    await next();
    const answer = options.retJson;
    if (!answer) return;
    const refusedByApp = bridged && isInZelpay(options) && answer.error !== undefined;
    const empty = answer.ret.join(",") === "";
    if (!refusedByApp && !empty && !retHolds(answer.ret, ...bridgeFailures)) return;
    if (
      !isInZelpay(options) ||
      typeof answer.error === "number" ||
      String(answer.error).includes("FAIL_SYS_ACCESS_DENIED")
    ) {
      if (this.#emptyAnswers++ >= EMPTY_ANSWER_REPEATS) {
        if (empty) answer.ret = [options.abortErrMsg ?? FailureText.ABORT];
        return;
      }
      config.H5Request = true;
      await this.__sequence([this.__processRequestType, ...this.#sending()]);
    } else if (!answer.api && !answer.v) {
      answer.api = params.api;
      answer.v = params.v ?? "*";
      answer.ret = [`${String(answer.error)}::${answer.errorMessage ?? ""}`];
      answer.data = {};
    }
  };

  readonly __getTokenFromZelpay = async (next: Next): Promise<void> => {
    const token = await zelpayToken(this.options);
    if (token) this.options.token = token;
    await next();
  };

  readonly __getTokenFromCookie = (next: Next): Promise<void> => {
    const { options } = this;
    const crossing = options.CDR ? readCookie(GatewayCookie.CROSS_DOMAIN_TOKEN) : undefined;
    options.token = tokenIn(
      crossing ?? options.token ?? provenToken ?? readCookie(GatewayCookie.TOKEN),
    );
    return next();
  };

  readonly __waitWKWebViewCookie = (next: Next): unknown => {
    const { waitWKWebViewCookieFn, H5Request } = this.options;
    const inPhoneView = "webkit" in globalThis;
    return waitWKWebViewCookieFn && H5Request && inPhoneView ? waitWKWebViewCookieFn(next) : next();
  };

  readonly __processToken = async (next: Next): Promise<void> => {
    const { options } = this;
    if (!options.H5Request) return next();
    delete options.token;
    await this.__sequence([this.__getTokenFromZelpay, this.__getTokenFromCookie]);
    await next();

    const answer = options.retJson;
    if (!answer) return undefined;
    // another page may have renewed the token after this call was signed with the old one
    const hasNewerToken = () =>
      options.CDR ||
      options.syncCookieMode ||
      options.token !== tokenIn(readCookie(GatewayCookie.TOKEN));
    const refused =
      retHolds(answer.ret, RetMark.TOKEN_EMPTY, RetMark.TOKEN_EXPIRED) ||
      (retHolds(answer.ret, RetMark.ILLEGAL_ACCESS) && hasNewerToken());
    if (!refused) {
      if (!options.CDR) provenToken = options.token || undefined;
      return undefined;
    }
    provenToken = undefined;
    options.maxRetryTimes ??= options.CDR ? 4 : 5;
    options.failTimes = (options.failTimes ?? 0) + 1;
    if (options.failTimes < options.maxRetryTimes) {
      if (options.syncCookieMode) await this.#takeTurn();
      return this.__sequence([this.__waitWKWebViewCookie, ...this.#sending()]);
    }
    this.#forgetTokens();
    answer.retType = RESPONSE_TYPE.TOKEN_EXPIRED;
    return undefined;
  };

  /** One request at a time renews; the others repeat when it is through. */
  async #takeTurn(): Promise<void> {
    if (cookieProcessor?.id === this.id) return;
    if (!cookieProcessor) {
      cookieProcessor = { id: this.id, outcome: this.#outcome };
      return;
    }
    await cookieProcessor.outcome.catch(() => undefined);
    cookieProcessor = undefined;
  }

  #forgetTokens(): void {
    const { pageDomain, maxRetryTimes = 0, mainDomain = "", subDomain = "" } = this.options;
    if (maxRetryTimes <= 0) return;
    const [domain = ""] = mainDomain.split(":", 1);
    eraseCookie(
      GatewayCookie.CROSS_DOMAIN_TOKEN,
      pageDomain ?? pageDomainOf(location.hostname),
      "*",
    );
    eraseCookie(GatewayCookie.TOKEN, domain, subDomain);
    eraseCookie(GatewayCookie.TOKEN_SEAL, domain, subDomain);
  }

  readonly __processRequestUrl = (next: Next): Promise<void> => {
    if (this.params.SV === "5.0") loadSecurityModule();
    if (this.options.H5Request)
      Object.assign(
        this.options,
        addressCall(this.params, this.options as VgateOptions & GatewayHost, {
          hostName: location.hostname,
          now: Date.now(),
          keys: { standard: settings.gatewayAppKey, test: settings.loginLibraryAppKey },
        }),
      );
    return next();
  };

  readonly __processUnitPrefix = (next: Next): Promise<void> => {
    return next();
  };

  readonly __processRequest = async (next: Next): Promise<void> => {
    const { options } = this;
    let send: Middleware;
    if (!options.H5Request) {
      send = isInZelpay(options) ? this.__requestZelpay : this.__requestZephrin;
    } else if (options.getJSONP || options.getOriginalJSONP) send = this.__requestJSONP;
    else if (options.getJSON || options.postJSON) send = this.__requestJSON;
    else throw new VgateFailure(FailureText.UNEXCEPT_REQUEST);
    const sent = () => this.__sequence([send]);
    await (options.H5Request ? inTurn(this.params.api, sent) : sent());

    const answer = Object(options.results?.[0]) as AnswerRecord;
    answer.ret = Array.isArray(answer.ret) ? answer.ret.map(String) : [];
    if (options.CDR && answer.c)
      writeCookie(GatewayCookie.CROSS_DOMAIN_TOKEN, answer.c, {
        domain: options.pageDomain,
        path: "/",
        secure: options.secure,
        sameSite: options.sameSite,
      });
    answer.retType = retHolds(answer.ret, RetMark.SUCCESS)
      ? RESPONSE_TYPE.SUCCESS
      : RESPONSE_TYPE.ERROR;
    options.retJson = answer;
    await next();
  };

  readonly __requestJSONP = async (next: Next): Promise<void> => {
    const { options, params } = this;
    const callback = nextCallbackName(params.jsonpIncPrefix);
    const query = formEncoded({ ...options.querystring, callback, ...options.postdata });
    const address = this.#signed(`${options.path}?${query}`);
    options.results = await includeScript(address, callback, this.#limits());
    await next();
  };

  readonly __requestJSON = async (next: Next): Promise<void> => {
    const { options, params } = this;
    const c = options.CDR ? readCookie(GatewayCookie.CROSS_DOMAIN_TOKEN) : undefined;
    const query = `${options.path}?${formEncoded({ ...options.querystring, c: c || undefined })}`;
    const data = formEncoded(options.postdata ?? {});
    const headers = params.ext_headers ?? params.headers ?? {};
    const answer = options.postJSON
      ? sendRequest(this.#signed(query), { method: "POST", headers, body: data }, this.#limits())
      : sendRequest(this.#signed(`${query}&${data}`), { method: "GET", headers }, this.#limits());
    options.results = [await answer];
    await next();
  };

  readonly __requestZephrin = async (next: Next): Promise<void> => {
    this.options.results = [await requestZephrin(this.params, this.options)];
    await next();
  };

  readonly __requestZelpay = async (next: Next): Promise<void> => {
    this.options.results = [await requestZelpay(this.params, this.options)];
    await next();
  };

  #signed(address: string): string {
    const sign = this.params.SV === "5.0" ? pageGlobals.etSign : undefined;
    return sign ? `${address}&kr_et=${encodeURIComponent(sign(address))}` : address;
  }

  #limits(): TransportLimits {
    const { timeoutErrMsg, abortErrMsg } = this.options;
    return { timeout: this.params.timeout ?? 20_000, timeoutErrMsg, abortErrMsg };
  }
}
