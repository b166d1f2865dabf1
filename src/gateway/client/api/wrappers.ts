import { type TraceRecord, vgateClient } from "#gateway/client/vgateClient.ts";
import type { AnswerOf, CallRow, GatewayCall, RequestOf } from "#gateway/protocol/call.ts";

/** A function that makes one call of the gateway; its failure is a text. */
export type Wrapper<Call> =
  object extends RequestOf<Call>
    ? (request?: RequestOf<Call>, trace?: TraceRecord) => Promise<AnswerOf<Call>>
    : (request: RequestOf<Call>, trace?: TraceRecord) => Promise<AnswerOf<Call>>;

/** Makes a call of the table: the caller's fields, the fixed ones over them. */
export function send<Call extends CallRow>(
  { api, v, type, needLogin, fixed }: Call,
  request: RequestOf<Call>,
  trace?: TraceRecord,
): Promise<AnswerOf<Call>> {
  return vgateClient.request(
    {
      api,
      v,
      data: { ...(request as object), ...fixed },
      ...(type && { type }),
      ...(needLogin !== undefined && { needLogin }),
      ...(trace?.timeout !== undefined && { timeout: trace.timeout }),
    },
    trace,
  );
}

/** One wrapper for each call, under the call's name. */
export function wrap<Calls extends Record<string, CallRow>>(
  calls: Calls,
): { [Name in keyof Calls]: Wrapper<Calls[Name]> } {
  return Object.fromEntries(
    Object.entries(calls).map(([name, call]) => [
      name,
      (request: object = {}, trace?: TraceRecord) => send(call as GatewayCall, request, trace),
    ]),
  ) as { [Name in keyof Calls]: Wrapper<Calls[Name]> };
}
