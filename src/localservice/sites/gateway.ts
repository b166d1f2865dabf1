import { type HttpBindings } from "@hono/node-server";
import { Hono, type Context } from "hono";
import { bodyLimit } from "hono/body-limit";
import { getCookie, setCookie } from "hono/cookie";
import { nanoid } from "nanoid";

import { settings } from "#common/settings.ts";
import type { GatewayAnswer, VerificationDemand } from "#gateway/protocol/answer.ts";
import { GatewayCookie, LoginCookie, tokenIn } from "#gateway/protocol/cookies.ts";
import { callAt, type GatewayCallName, gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { RetText } from "#gateway/protocol/ret.ts";
import { signCall } from "#gateway/protocol/sign.ts";
import type { Account, Accounts } from "#localservice/accounts.ts";
import { type Answers, Refusal } from "#localservice/answer.ts";
import { type Faults, retOf, suffer } from "#localservice/faults.ts";
import type { GatewayTokens } from "#localservice/gatewayToken.ts";
import verificationPage from "#localservice/pages/verification.html?raw";
import type { Seals } from "#localservice/seals.ts";
import { forProgramPages } from "#localservice/sites/programPages.ts";

interface Parts {
  accounts: Accounts;
  answers: Answers;
  faults: Faults;
  seals: Seals;
  tokens: GatewayTokens;
  flood: { callsPerSecond: number };
}
/** What the log of calls is told beside what it sees itself. */
export interface GatewayNotes {
  call?: string;
  ret?: string;
  account?: string;
}
interface Surroundings {
  Bindings: HttpBindings & { notes: GatewayNotes };
}
type AnyAnswer = ((data: object, account: Account | undefined) => unknown) | object;
type Here = Context<Surroundings>;

const LARGEST_CALL = 8 * 1024 * 1024;
const VERIFIED_SECONDS = 60;
const ours = { domain: settings.domain, path: "/", secure: true, sameSite: "None" } as const;

/** The gateway: signed calls by script inclusion or XHR, checked in the order of the steps below. */
export function gatewaySite({ accounts, answers, faults, seals, tokens, flood }: Parts) {
  const site = new Hono<Surroundings>();
  /** Calls of each caller in the present second. */
  let calls = { second: 0, by: new Map<string, number>() };

  site.use("/h5/*", forProgramPages(), bodyLimit({ maxSize: LARGEST_CALL }));
  site.get("/verification", (c) => c.html(verificationPage));
  site.on(["GET", "POST"], ["/h5/:api/:v", "/h5/:api/:v/5.0"], handle);
  site.on(["GET", "POST"], ["/h5/:api/:v/", "/h5/:api/:v/5.0/"], handle);
  return site;

  async function handle(c: Here): Promise<Response> {
    const path = `/h5/${c.req.param("api")}/${c.req.param("v")}/`;
    const name = callAt(path, recordIn(await dataText(c)));
    const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
    if (name) c.env.notes.call = name;
    if (account) c.env.notes.account = account.name;

    const verified = Boolean(seals.open("verified", c.req.query("verified")));
    const fault = faults.take(name, verified);
    const suffered = fault && (await suffer(fault, c.env.outgoing));
    if (suffered) return suffered;
    return answerWith(
      c,
      fault?.answer ? { ret: retOf(fault.answer) } : await work(c, name, account),
    );
  }

  async function work(
    c: Here,
    name: GatewayCallName | undefined,
    account: Account | undefined,
  ): Promise<{ ret: string; data?: unknown }> {
    // typed by its own call where it stands; here it may be any of them
    const answer = name && (answers[name] as AnyAnswer | undefined);
    if (!answer) return { ret: RetText.CALL_UNKNOWN };
    const call: { open?: true; needs?: readonly string[] } = gatewayCalls[name];
    const text = await dataText(c);

    // the token, then what it signed
    const crossing = c.req.query("c");
    const [value, seal] = crossing?.split(";") ?? [
      getCookie(c, GatewayCookie.TOKEN),
      getCookie(c, GatewayCookie.TOKEN_SEAL),
    ];
    const state = tokens.check(value, seal);
    if (state === "missing") return { ret: RetText.TOKEN_EMPTY };
    if (state === "expired") return { ret: RetText.TOKEN_EXPIRED };
    const { t: time = "", appKey = "", sign } = c.req.query();
    if (
      state === "foreign" ||
      sign !== signCall({ token: tokenIn(value), time, appKey, data: text })
    )
      return { ret: RetText.ILLEGAL_ACCESS };

    // who calls, and how often
    if (!call.open && !account) return { ret: RetText.SESSION_EXPIRED };
    if (floodsNow(account?.id ?? tokenIn(value))) return { ret: RetText.FLOODED };

    // what is asked
    const data = recordIn(text);
    if (!data || call.needs?.some((field) => (data[field] ?? "") === ""))
      return { ret: RetText.FIELD_MISSING };
    try {
      return {
        ret: RetText.SUCCESS,
        data: typeof answer === "function" ? await answer(data, account) : answer,
      };
    } catch (error) {
      if (error instanceof Refusal) return { ret: error.ret };
      console.error(`${name} failed:`, error);
      return { ret: RetText.FAILED };
    }
  }

  function answerWith(c: Here, { ret, data = {} }: { ret: string; data?: unknown }): Response {
    const { api = "", v = "" } = c.req.query();
    const answer: GatewayAnswer = { api, v, ret: [ret], data, traceId: nanoid() };
    if (
      ret === RetText.TOKEN_EMPTY ||
      ret === RetText.TOKEN_EXPIRED ||
      ret === RetText.ILLEGAL_ACCESS
    ) {
      const token = tokens.issue();
      setCookie(c, GatewayCookie.TOKEN, token.value, ours);
      setCookie(c, GatewayCookie.TOKEN_SEAL, token.seal, ours);
      answer.c = `${token.value};${token.seal}`;
    }
    if (ret === RetText.CHECK_SCRIPT) Object.assign(answer, { uuid: nanoid(), serid: nanoid() });
    if (ret === RetText.VERIFICATION || ret === RetText.USER_VALIDATE) {
      const pass = seals.ticket("verified", {}, VERIFIED_SECONDS);
      answer.data = {
        url: `${new URL(c.req.url).origin}/verification?pass=${pass}`,
      } satisfies VerificationDemand;
    }
    c.env.notes.ret = ret;

    const callback = c.req.query("callback");
    if (callback === undefined) return c.json(answer);
    if (!/^[\w$.]+$/.test(callback)) return c.text("", 400);
    return c.body(`${callback}(${JSON.stringify(answer)})`, 200, {
      "Content-Type": "application/javascript; charset=utf-8",
    });
  }

  function floodsNow(caller: string): boolean {
    const second = Math.floor(Date.now() / 1000);
    if (calls.second !== second) calls = { second, by: new Map() };
    const count = (calls.by.get(caller) ?? 0) + 1;
    calls.by.set(caller, count);
    return count > flood.callsPerSecond;
  }
}

/** The very text that was signed. */
async function dataText(c: Here): Promise<string> {
  if (c.req.method === "GET") return c.req.query("data") ?? "";
  return new URLSearchParams(await c.req.text()).get("data") ?? "";
}

function recordIn(text: string): Record<string, unknown> | undefined {
  try {
    const data: unknown = JSON.parse(text);
    return typeof data === "object" && data ? (data as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}
