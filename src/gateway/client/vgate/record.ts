import type { GatewayAnswer } from "#gateway/protocol/answer.ts";

export const RESPONSE_TYPE = {
  ERROR: -1,
  SUCCESS: 0,
  TOKEN_EXPIRED: 1,
  SESSION_EXPIRED: 2,
} as const;
export type ResponseType = (typeof RESPONSE_TYPE)[keyof typeof RESPONSE_TYPE];

/** The gateway's answer and what the library found in it. */
export interface AnswerRecord extends GatewayAnswer {
  retType: ResponseType;
  /** Of calls by HTTP request: the answer's headers as text. */
  responseHeaders?: string;
  /** Of container bridges. */
  error?: unknown;
  errorMessage?: string;
}

/** What a failed call yields; the gateway's own answer when there was one. */
export interface FailureRecord extends Partial<AnswerRecord> {
  ret: string[];
  retType: ResponseType;
  stack?: string | undefined;
}

/** Fills in the parameters that a caller leaves out; the caller's own record is the one used. */
export interface VgateParams {
  api: string;
  v?: string;
  /** An object is replaced by its JSON text. */
  data?: string | object;
  type?: string;
  dataType?: string;
  appKey?: string;
  /** Milliseconds. */
  timeout?: number;
  /** Sent beside the data. */
  ua?: string;
  headers?: Record<string, string>;
  ext_headers?: Record<string, string>;
  /** Written over all other fields of the query. */
  ext_querys?: Record<string, unknown>;
  valueType?: "original" | "string";
  needLogin?: boolean;
  /** "5.0" has the address signed by the page's security script. */
  SV?: string;
  jsonpIncPrefix?: string;
  forceAntiCreep?: boolean;

  // for the bridges of phone apps
  ecode?: string | number;
  isSec?: string | number;
  secType?: string | number;
  sessionOption?: string;
  timer?: string | number;
  ttid?: string;
  customZephrinClassName?: string;
  dangerouslySetZephrinParams?: object;
  customZelpayJSBridgeApi?: string;
  dangerouslySetZelpayParams?: object;

  /** Any other field travels in the query under its own name. */
  [field: string]: unknown;
}

/** The very text that is signed and sent. */
export function dataText({ data = {} }: VgateParams): string {
  return typeof data === "string" ? data : JSON.stringify(data);
}

/** Where the gateway is: `prefix.subDomain.mainDomain`. */
export interface GatewayHost {
  prefix: string;
  subDomain: string;
  mainDomain: string;
}

/** Of the whole page; each request's options start from it. */
export interface VgateConfig extends GatewayHost {
  useJsonpResultType: boolean;
  safariGoLogin: boolean;
  useZelpayJSBridge: boolean;
  /** The container that the page runs in, by its user agent; empty in a desktop page. */
  ZephrinVersion: string;
  QstAppName: string;
  QstAppVersion: string;
  /** "https" or "http"; the page's own protocol when absent. */
  dangerouslySetProtocol?: string;
  /** True for good after the first failure of a container's bridge. */
  H5Request?: boolean;
  ZephrinRequest?: boolean;
  LoginRequest?: boolean;
  AntiFlood?: boolean;
  AntiCreep?: boolean;
  EtRequest?: boolean;
}

export interface VgateOptions extends Partial<VgateConfig> {
  successCallback?: ((answer: AnswerRecord) => void) | undefined;
  failureCallback?: ((failure: FailureRecord) => void) | undefined;
  timeoutErrMsg?: string;
  abortErrMsg?: string;
  /** By the page's host name. */
  hostSetting?: Record<string, Partial<GatewayHost>>;
  pageDomain?: string;
  maxRetryTimes?: number;
  syncCookieMode?: boolean;
  waitWKWebViewCookieFn?: (next: () => Promise<void>) => unknown;
  AntiFloodReferer?: string;
  saveAntiCreepToken?: boolean;
  secure?: boolean;
  sameSite?: string;
  dangerouslySetKXTtid?: boolean;

  // what the steps leave for each other
  getJSONP?: boolean;
  getOriginalJSONP?: boolean;
  getJSON?: boolean;
  postJSON?: boolean;
  token?: string;
  /** The call crosses domains, so its token travels in the query. */
  CDR?: boolean;
  failTimes?: number;
  /** How often the gateway has asked whether a crawler calls. */
  crawlerChecks?: number;
  path?: string;
  querystring?: Record<string, unknown>;
  postdata?: { data: string; ua?: string | undefined };
  /** What the transport gave, raw. */
  results?: unknown[];
  retJson?: AnswerRecord;
}

/** An outcome of the library's own: `CODE::message`. */
export const FailureText = {
  TIMEOUT: "TIMEOUT::接口超时",
  ABORT: "ABORT::接口异常退出",
  PARSE_JSON_ERROR: "PARSE_JSON_ERROR::解析JSON失败",
  UNEXCEPT_REQUEST: "UNEXCEPT_REQUEST::错误的请求类型",
  ZEPHRIN_NOT_FOUND: "ZEPHRIN_NOT_FOUND::缺少Zephrin环境",
  ZELPAY_NOT_READY: "ZELPAY_NOT_READY::Zelpay通道未准备好，Zelpay请见",
  LOGIN_NOT_FOUND: "LOGIN_NOT_FOUND::缺少lib.login",
  LOGIN_CANCEL: "LOGIN_CANCEL::用户取消登录",
  LOGIN_FAILURE: "LOGIN_FAILURE::用户登录失败",
  USER_INPUT_CANCEL: "USER_INPUT_CANCEL::用户取消输入",
  USER_INPUT_FAILURE: "USER_INPUT_FAILURE::用户输入失败",
} as const;

/** What a failure's text says to the host; every one says something. */
export function messageOf(ret = ""): string {
  return ret.split("::").slice(1).join("") || messageOf(FailureText.ABORT);
}

/** Fails a request with a text of the form `CODE::message` as its only `ret`. */
export class VgateFailure extends Error {}
