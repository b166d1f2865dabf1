import { afterEach, beforeEach, expect, test, vi } from "vitest";

import type { FailureRecord, VgateParams } from "#gateway/client/vgate/record.ts";
import { GatewayCookie, tokenIn } from "#gateway/protocol/cookies.ts";
import { RetText } from "#gateway/protocol/ret.ts";
import { signCall } from "#gateway/protocol/sign.ts";

/**
 * A gateway inside the page: scripts and requests for its address are answered here, by the rules by
 * which the service judges token and signature.
 */
type Answer = Record<string, unknown> | "broken" | "silent";
interface Call {
  query: URLSearchParams;
  data: string;
}

let calls: Call[];
let tokens: number;
/** What the calls are answered with once their signature holds. */
let answer: (call: Call) => Answer;
/** Which call it is that another page's new token overtakes. */
let overtaken: number | undefined;

const setToken = () => {
  // oxlint-disable-next-line unicorn/no-document-cookie
  document.cookie = `${GatewayCookie.TOKEN}=token${++tokens}_x; path=/`;
};

function judge(call: Call): Answer {
  calls.push(call);
  if (calls.length === overtaken) setToken();
  const { query, data } = call;
  const current = document.cookie.match(/_m_h5_tk=([^;]*)/)?.[1];
  const token = tokenIn(query.get("c") ?? current);
  const fresh = () => {
    setToken();
    return { c: `token${tokens}_x;y` };
  };
  if (!token) return { ret: [RetText.TOKEN_EMPTY], ...fresh() };
  if (token !== `token${tokens}`) return { ret: [RetText.TOKEN_EXPIRED], ...fresh() };
  const appKey = query.get("appKey") ?? "";
  if (query.get("sign") !== signCall({ token, time: query.get("t") ?? "", appKey, data }))
    return { ret: [RetText.ILLEGAL_ACCESS] };
  return answer(call);
}

const scriptSource = Object.getOwnPropertyDescriptor(HTMLScriptElement.prototype, "src")!;

beforeEach(() => {
  calls = [];
  tokens = 0;
  overtaken = undefined;
  answer = ({ data }) => ({ ret: [RetText.SUCCESS], data: JSON.parse(data) as unknown });
  Object.defineProperty(HTMLScriptElement.prototype, "src", {
    configurable: true,
    set(this: HTMLScriptElement, address: string) {
      const { searchParams: query } = new URL(address, location.href);
      const given = judge({ query, data: query.get("data") ?? "" });
      const text = given === "silent" ? "" : `${query.get("callback")}(${JSON.stringify(given)})`;
      scriptSource.set?.call(
        this,
        given === "broken"
          ? "http://127.0.0.1:1/"
          : `data:text/javascript,${encodeURIComponent(text)}`,
      );
    },
  });
  vi.stubGlobal("fetch", async (address: string, { body = "" }: RequestInit) => {
    const { searchParams: query } = new URL(address, location.href);
    const data = new URLSearchParams(body as string).get("data") ?? query.get("data") ?? "";
    const given = judge({ query, data });
    if (given === "broken") throw new TypeError("no connection");
    return new Response(given === "silent" ? "<html>" : JSON.stringify(given));
  });
});

afterEach(() => {
  Object.defineProperty(HTMLScriptElement.prototype, "src", scriptSource);
  vi.unstubAllGlobals();
  vi.resetModules();
  Reflect.deleteProperty(globalThis, "lib");
  for (const name of [GatewayCookie.TOKEN, GatewayCookie.CROSS_DOMAIN_TOKEN])
    // oxlint-disable-next-line unicorn/no-document-cookie
    document.cookie = `${name}=; path=/; max-age=0`;
});

/** The library as a page that has just loaded has it. */
const load = async () => (await import("#gateway/client/vgate/vgate.ts")).vgate;
const params = (more: Partial<VgateParams> = {}): VgateParams => ({
  api: "vgate.Some.Thing",
  v: "1.0",
  data: { name: "直播" },
  ...more,
});
const failed = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (failure: FailureRecord) => failure,
  );

test("a page's first call brings the token; the others wait for it and use it", async () => {
  const vgate = await load();
  const answers = await Promise.all([1, 2, 3].map((id) => vgate.request(params({ data: { id } }))));
  expect(answers.map((each) => each?.data)).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }]);
  expect(calls).toHaveLength(4);
});

test.each([
  ["deleted", () => (document.cookie = `${GatewayCookie.TOKEN}=; path=/; max-age=0`)],
  ["renewed by another page", setToken],
])("a token that was %s costs one refused call and no failure", async (_, change) => {
  const vgate = await load();
  await vgate.request(params());
  calls = [];
  change();
  await vgate.request(params());
  await vgate.request(params());
  expect(calls).toHaveLength(3);
});

test("a call that is repeated with a new token may be overtaken by another page's", async () => {
  const vgate = await load();
  overtaken = 2;
  await vgate.request(params());
  expect(calls).toHaveLength(3);
});

test.each([
  ["get", 5],
  ["POST", 4],
])("a gateway that refuses every token is asked by %s %i times", async (type, times) => {
  const vgate = await load();
  answer = () => ({ ret: [RetText.TOKEN_EXPIRED] });
  setToken();
  const failure = await failed(vgate.request(params({ type })));
  expect(failure.retType).toBe(vgate.RESPONSE_TYPE.TOKEN_EXPIRED);
  expect(calls).toHaveLength(times);
});

test("a POST call carries its data in the body and the token across domains", async () => {
  const vgate = await load();
  const rule = "长".repeat(5000);
  await vgate.request(params({ type: "post" }));
  const saved = await vgate.request(params({ type: "post", data: { rule } }));
  expect(saved?.data).toEqual({ rule });
  expect(calls).toHaveLength(3);
  expect(calls[2]?.query.get("c")).toBe("token1_x;y");
  expect(calls[2]?.query.get("type")).toBe("originaljson");
});

test.each<[string, Partial<VgateParams>, Answer, string, number]>([
  ["is down", {}, "broken", "ABORT::接口异常退出", 1],
  ["is down for POST", { type: "post" }, "broken", "ABORT::接口异常退出", 1],
  ["is too slow", { timeout: 50 }, "silent", "TIMEOUT::接口超时", 1],
  ["answers no JSON", { type: "post" }, "silent", "PARSE_JSON_ERROR::解析JSON失败", 1],
  ["answers nothing of use", {}, { hello: 1 }, "ABORT::接口异常退出", 4],
  ["refuses", {}, { ret: [RetText.RIGHT_MISSING] }, RetText.RIGHT_MISSING, 1],
  [
    "doubts for ever",
    {},
    { ret: [RetText.CHECK_SCRIPT], uuid: "u", serid: "s" },
    RetText.CHECK_SCRIPT,
    4,
  ],
  [
    "has lost the session",
    { needLogin: true },
    { ret: [RetText.SESSION_EXPIRED] },
    "LOGIN_NOT_FOUND::缺少lib.login",
    1,
  ],
  [
    "has lost the session of an open call",
    {},
    { ret: [RetText.SESSION_EXPIRED] },
    RetText.SESSION_EXPIRED,
    1,
  ],
])("a gateway that %s ends the call with its text", async (_, more, given, text, times) => {
  const vgate = await load();
  const heard = vi.fn();
  vgate.errorListener = heard;
  setToken();
  answer = () => given;
  expect((await failed(vgate.request(params(more)))).ret).toEqual([text]);
  expect(calls).toHaveLength(times);
  expect(heard).toHaveBeenCalledOnce();
});

test("a call goes on after the login that it asked for", async () => {
  const vgate = await load();
  setToken();
  answer = () => ({ ret: [RetText.SESSION_EXPIRED] });
  const goLoginAsync = vi.fn(() => {
    answer = () => ({ ret: [RetText.SUCCESS], data: "done" });
    return Promise.resolve("SUCCESS");
  });
  Object.assign(globalThis, { lib: { login: { goLoginAsync } } });
  expect((await vgate.request(params({ needLogin: true })))?.data).toBe("done");
  expect(goLoginAsync).toHaveBeenCalledOnce();
});

const VERIFIER = "http://verifier.invalid";
/** Answers with a demand until the call carries the proof. */
const demandProof = ({ query }: Call): Answer =>
  query.get("proof") === "ok"
    ? { ret: [RetText.SUCCESS], data: "done" }
    : { ret: [RetText.VERIFICATION], data: { url: `${VERIFIER}/check` } };
const findDialog = () => document.querySelector<HTMLElement>(".J_MIDDLEWARE_FRAME_WIDGET");
const shownDialog = async (): Promise<HTMLElement> => {
  await expect.poll(findDialog).not.toBeNull();
  return findDialog()!;
};
const post = (source: MessageEventSource | null | undefined, content: string, origin = VERIFIER) =>
  dispatchEvent(
    new MessageEvent("message", {
      source: source ?? null,
      origin,
      data: JSON.stringify({ type: "child", content: encodeURIComponent(content) }),
    }),
  );

test("a verification that the host passes completes all calls that wait; others cannot pass it for him", async () => {
  const vgate = await load();
  setToken();
  let demands = 0;
  answer = (call) => {
    demands++;
    return demandProof(call);
  };
  const waiting = [vgate.request(params()), vgate.request(params())];
  const dialog = await shownDialog();
  await expect.poll(() => demands).toBe(2);
  const frame = dialog.querySelector("iframe")!;
  expect(frame.getBoundingClientRect()).toMatchObject({ width: 420, height: 320 });
  post(window, '{"proof":"ok"}');
  post(frame.contentWindow, '{"proof":"ok"}', "http://elsewhere.invalid");
  expect(dialog.isConnected).toBe(true);
  post(frame.contentWindow, '{"proof":"ok"}');
  expect((await Promise.all(waiting)).map((done) => done?.data)).toEqual(["done", "done"]);
  expect(findDialog()).toBeNull();
});

test("a verification that the host closes or that makes no sense fails the call", async () => {
  const vgate = await load();
  setToken();
  answer = demandProof;
  const closed = failed(vgate.request(params()));
  (await shownDialog()).querySelector("button")?.click();
  expect((await closed).ret).toEqual(["USER_INPUT_CANCEL::用户取消输入"]);

  const senseless = failed(vgate.request(params()));
  post((await shownDialog()).querySelector("iframe")?.contentWindow, "{");
  expect((await senseless).ret).toEqual(["USER_INPUT_FAILURE::用户输入失败"]);
});
