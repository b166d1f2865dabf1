/** One call of the service's gateway, as data. */
export interface CallRow {
  readonly api: string;
  readonly v: string;
  /** Default "get". */
  readonly type?: "post";
  /** Default true: a lost session leads to the login. */
  readonly needLogin?: false;
  /** Answered to everyone; all others only to an account that is signed in. */
  readonly open?: true;
  /** Without one of these fields the service refuses the call. */
  readonly needs?: readonly string[];
  /** Waits behind no other: a host on the air, or on his way there or back, rests on it. */
  readonly urgent?: true;
  /** Laid over the caller's fields. */
  readonly fixed?: Readonly<Record<string, unknown>>;
}

/**
 * `Request` is what travels as `data` besides the fixed fields, `Answer` what the callers read of the
 * answer's `data`.
 */
export interface GatewayCall<Request extends object = object, Answer = unknown> extends CallRow {
  readonly needs?: readonly (keyof Request & string)[];
  /** For the compiler alone; never there. */
  readonly types?: { request: Request; answer: Answer };
}

export type RequestOf<Call> = Call extends GatewayCall<infer Request> ? Request : never;
export type AnswerOf<Call> =
  Call extends GatewayCall<infer _Request extends object, infer Answer> ? Answer : never;

export function call<Request extends object, Answer = unknown>(
  api: string,
  v: string,
  rest: Omit<GatewayCall<Request, Answer>, "api" | "v" | "types"> = {},
): GatewayCall<Request, Answer> {
  return { api, v, ...rest };
}
