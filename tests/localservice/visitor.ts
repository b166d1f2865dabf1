import type { GatewayAnswer } from "#gateway/protocol/answer.ts";
import type { CallRow } from "#gateway/protocol/call.ts";
import { GatewayCookie, tokenIn } from "#gateway/protocol/cookies.ts";
import {
  callPath,
  type GatewayCallName,
  gatewayCalls,
  type GatewayData,
} from "#gateway/protocol/gatewayCalls.ts";
import { signCall } from "#gateway/protocol/sign.ts";

import type { RunningService } from "../serviceControl.ts";

/** A caller with cookies of his own, who knows the protocol and nothing else of the service. */
export class Visitor {
  readonly cookies = new Map<string, string>();
  readonly #service: RunningService;

  constructor(service: RunningService) {
    this.#service = service;
  }

  async ask(address: string, { headers, ...rest }: RequestInit = {}): Promise<Response> {
    const cookie = [...this.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
    const answer = await fetch(address, {
      ...rest,
      headers: { ...(headers as Record<string, string>), cookie },
      redirect: "manual",
    });
    for (const line of answer.headers.getSetCookie()) {
      const [, name = "", value = ""] = /^([^=]+)=([^;]*)/.exec(line) ?? [];
      if (/Max-Age=0/i.test(line)) this.cookies.delete(name);
      else this.cookies.set(name, value);
    }
    return answer;
  }

  send(address: string, body: object, method = "POST"): Promise<Response> {
    const headers = { "Content-Type": "application/json" };
    return this.ask(address, { method, headers, body: JSON.stringify(body) });
  }

  async signIn(
    name = this.#service.name,
    password = this.#service.password,
  ): Promise<{ next?: string; message?: string }> {
    const { loginAddress, pageAddress } = this.#service.settings;
    const redirectURL = `${pageAddress}/app/brivo/zdv-login/redirect?uuid=7`;
    const login = { name, password, redirectURL };
    return (await this.send(`${loginAddress}/sign-in`, login)).json() as Promise<object>;
  }

  /** One request, signed with the token at hand; a page would come by script inclusion. */
  async callOnce<Name extends GatewayCallName>(
    name: Name,
    data: object = {},
    query: Record<string, string> = {},
  ): Promise<GatewayAnswer<GatewayData<Name>>> {
    const { api, v, type, fixed }: CallRow = gatewayCalls[name];
    const crossing = this.cookies.get(GatewayCookie.CROSS_DOMAIN_TOKEN);
    const token = tokenIn(type ? crossing : this.cookies.get(GatewayCookie.TOKEN));
    const signed = {
      token,
      time: String(Date.now()),
      appKey: this.#service.settings.clientAppKey,
      data: JSON.stringify({ ...fixed, ...data }),
    };
    const fields = new URLSearchParams({
      appKey: signed.appKey,
      t: signed.time,
      sign: signCall(signed),
      api,
      v,
      ...(type ? crossing && { c: crossing } : { callback: "vgatejsonp1", data: signed.data }),
      ...query,
    });
    const address = `${this.#service.settings.gatewayAddress}${callPath({ api, v })}?${fields.toString()}`;
    const body = new URLSearchParams({ data: signed.data });
    const answer = await this.ask(address, type ? { method: "POST", body } : {});
    const text = await answer.text();
    const record = JSON.parse(type ? text : (/^vgatejsonp1\((.*)\)$/s.exec(text)?.[1] ?? text));
    if (type && record.c) this.cookies.set(GatewayCookie.CROSS_DOMAIN_TOKEN, record.c);
    return record;
  }

  /** As often as a new token is offered, at most twice. */
  async call<Name extends GatewayCallName>(name: Name, data: object = {}, query = {}) {
    const answer = await this.callOnce(name, data, query);
    return /TOKEN_|ILLEGAL/.test(answer.ret.join()) ? this.callOnce(name, data, query) : answer;
  }
}
