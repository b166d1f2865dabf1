/*
 * Calls the local service's gateway as a client would and checks how it answers: sessions, logins,
 * tokens, signatures, rights, origins and faults made to order. The service lives as long as the
 * file, but each test starts with no faults and a newly signed-in visitor. callOnce shows a single
 * answer, refusals included, while call also gets past the refusal that a first call without a
 * token meets. Tests about tokens and faults therefore use callOnce, and there the order of the
 * calls counts.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";

import type { GatewayAnswer } from "#gateway/protocol/answer.ts";
import type { CallRow } from "#gateway/protocol/call.ts";
import { GatewayCookie, LoginCookie } from "#gateway/protocol/cookies.ts";
import { callPath, gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { RetText } from "#gateway/protocol/ret.ts";

import { type RunningService, startService } from "../serviceControl.ts";
import { Visitor } from "./visitor.ts";

/**
 * Replaced in the first test, which stops the service and starts it again on the same folder.
 * Hooks and later tests read the variable when they run and so reach the new one.
 */
let service: RunningService;
let host: Visitor;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());
beforeEach(async () => {
  // Faults go first, since one left over from the test before could hit the sign-in.
  await service.control("clearFaults");
  host = new Visitor(service);
  await host.signIn();
});

test("a wrong password opens nothing, the right one a session that outlives the service", async () => {
  const stranger = new Visitor(service);
  expect(await stranger.signIn(service.name, "guess")).toEqual({
    message: "账号名或登录密码不正确",
  });
  expect(stranger.cookies.size).toBe(0);
  expect((await stranger.call("getUserSimple")).ret).toEqual([RetText.SESSION_EXPIRED]);

  const { next } = await stranger.signIn();
  expect(next).toContain("zdv-login/redirect?uuid=7");
  expect((await stranger.call("getUserSimple")).data.nick).toBe("阿禾的青瓷铺");

  const { id: liveId } = await service.control("createLive", { name: service.name });
  const say = () => service.control("comment", { liveId, nick: "观众", content: "在吗" });
  const { commentId } = await say();
  // keep leaves the folder in place, and the next start takes up the accounts and sessions in it.
  await service.stop({ keep: true });
  service = await startService(service.folder);
  expect((await say()).commentId).not.toBe(commentId); // a page that is open shows both
  // A visitor without cookies is still refused, so it is the kept session that opens the service
  // below.
  expect((await new Visitor(service).call("getUserSimple")).ret).toEqual([RetText.SESSION_EXPIRED]);
  const again = new Visitor(service);
  // The cookies are copied to another visitor so that stranger still holds the session after this
  // one logs out.
  for (const [name, value] of stranger.cookies) again.cookies.set(name, value);
  expect((await again.call("getUserSimple")).data.nick).toBe("阿禾的青瓷铺");

  await again.ask(`${service.settings.loginAddress}/member/logout.html`);
  expect(again.cookies.has(LoginCookie.SESSION)).toBe(false);
  // The old cookie is put back by hand: logging out has to end the session in the service, not
  // just take the cookie away.
  again.cookies.set(LoginCookie.SESSION, stranger.cookies.get(LoginCookie.SESSION)!);
  expect((await again.call("getUserSimple")).ret).toEqual([RetText.SESSION_EXPIRED]);
});

test("the service knows every call that the program makes", async () => {
  // Names are gathered instead of failing at the first, so that one run shows every call that is
  // missing.
  const unknown: string[] = [];
  for (const [name, call] of Object.entries<CallRow>(gatewayCalls)) {
    const data = encodeURIComponent(JSON.stringify(call.fixed ?? {}));
    const answer = await fetch(`${service.settings.gatewayAddress}${callPath(call)}?data=${data}`);
    const { ret } = (await answer.json()) as GatewayAnswer;
    // The requests carry no cookies, so a call that the service knows is refused for its missing
    // token. Any other answer puts the call on the list.
    if (ret[0] !== RetText.TOKEN_EMPTY) unknown.push(`${name}: ${ret[0]}`);
  }
  expect(unknown).toEqual([]);
});

test("a login never leads to another site", async () => {
  const { loginAddress } = service.settings;
  // Each would pass a looser check: the first has the expected path, the second a fitting host
  // under another scheme, and the third a name that ends like the right one but without the dot
  // before it.
  for (const redirectURL of [
    "https://example.com/zdv-login/redirect",
    "javascript://login.orvlive.localhost/%0aalert(1)",
    "http://evilorvlive.localhost/",
  ]) {
    const login = { name: service.name, password: service.password, redirectURL };
    const answer = await host.send(`${loginAddress}/sign-in`, login);
    // The sign-in itself succeeds; the unwanted address is replaced by the usual one.
    expect(await answer.json()).toEqual({
      next: `${service.settings.pageAddress}/app/brivo/zdv-login/redirect`,
    });
  }
});

test("an account with a second step is signed in by the code, once", async () => {
  await service.control("putAccount", { name: "careful", password: "p", secondStep: true });
  const visitor = new Visitor(service);
  const { next = "" } = await visitor.signIn("careful", "p");
  expect(next).toContain("/second-step?ticket=");
  // The password alone gives no session; the cookies come with the code.
  expect(visitor.cookies.size).toBe(0);

  const ticket = new URL(next).searchParams.get("ticket");
  const step = (code: string) =>
    visitor.send(`${service.settings.loginAddress}/second-step`, { code, ticket });
  // A wrong code does not use up the ticket, as the right one is accepted with it afterwards.
  expect(await (await step("000000")).json()).toEqual({ message: "验证码不正确" });
  const { codes } = await service.control("state");
  const { code } = codes.find(({ account }) => account === "careful")!;
  expect(await (await step(code)).json()).toMatchObject({ next: expect.any(String) });
  expect((await visitor.call("getUserSimple")).data.nick).toBe("careful");
  // Code and ticket are the same as before, but the success has used them up.
  expect(await (await step(code)).json()).toEqual({ message: "验证已失效，请重新登录" });
});

test("the gateway checks token, signature, fields and rights, and gives new tokens", async () => {
  // no token, then the one that came with the refusal
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.TOKEN_EMPTY]);
  // The refusal before has left a token in the visitor's cookies, which is why the same call now
  // succeeds.
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.SUCCESS]);

  await service.control("expireTokens");
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.TOKEN_EXPIRED]);
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.SUCCESS]);

  // The token is valid at this point, so the refusal is due to the replaced signature.
  expect((await host.callOnce("getUserSimple", {}, { sign: "0" })).ret).toEqual([
    RetText.ILLEGAL_ACCESS,
  ]);
  // The made-up token bears the present time, and the answer is ILLEGAL_ACCESS rather than
  // TOKEN_EXPIRED.
  host.cookies.set(GatewayCookie.TOKEN, `made-up_${Date.now()}`);
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.ILLEGAL_ACCESS]);

  // This call gets as far as the check of its fields, so the made-up token has been replaced by a
  // valid one.
  expect((await host.callOnce("fetchLiveDetail")).ret).toEqual([RetText.FIELD_MISSING]);
  const other = await service.control("putAccount", { name: "other", password: "p" });
  expect(other.id).toMatch(/^\d+$/);
  const live = await service.control("createLive", { name: "other" });
  expect((await host.callOnce("fetchLiveDetail", { liveId: live.id })).ret[0]).toContain(
    "没有权限",
  );
});

test("a call across domains carries its token in the address", async () => {
  const rule = JSON.stringify({ smooth: 0.5 });
  const template = { type: 1, name: "柔和", rule };
  // The first try is refused and brings the token; the second, with the same data, creates the
  // template.
  expect((await host.callOnce("createTemplate", template)).ret).toEqual([RetText.TOKEN_EMPTY]);
  const { data } = await host.callOnce("createTemplate", template);
  expect((await host.call("getTemplate", { id: data.id })).data).toMatchObject({ rule });
  await host.call("deleteTemplate", { id: data.id });
  expect((await host.call("getTemplate", { id: data.id })).ret[0]).toContain("模板不存在");
});

test("a page of another window's address may read the answers, any other site may not", async () => {
  // get gives null when the header is missing, which is how a refused origin shows.
  const ask = async (origin: string) =>
    (
      await host.ask(`${service.settings.gatewayAddress}/h5/vgate.user.getusersimple/1.0/`, {
        headers: { origin },
      })
    ).headers.get("Access-Control-Allow-Origin");
  // The origin is named in full because browsers do not accept a * for requests that carry
  // cookies.
  expect(await ask("http://localhost:18890")).toBe("http://localhost:18890");
  expect(await ask(service.settings.livePlatformAddress)).toBe(
    service.settings.livePlatformAddress,
  );
  expect(await ask("https://example.com")).toBeNull();
});

test("what rarely happens can be asked for", async () => {
  // Gets the token, so that the single calls below are not answered with TOKEN_EMPTY.
  await host.call("getUserSimple");
  const { control } = service;

  // The fault is bound to one call and to two answers: getUserSimple does not use it up, and the
  // third fetchAccountInfo succeeds.
  await control("addFault", { call: "fetchAccountInfo", answer: "FAILED", times: 2 });
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.SUCCESS]);
  for (const ret of [RetText.FAILED, RetText.FAILED, RetText.SUCCESS])
    expect((await host.callOnce("fetchAccountInfo")).ret).toEqual([ret]);

  // Without a call named, the fault meets whichever call comes next.
  await control("addFault", { delay: 300 });
  const start = Date.now();
  await host.callOnce("getUserSimple");
  // Ten milliseconds less than the delay leave room for the rounding of timers and clock.
  expect(Date.now() - start).toBeGreaterThan(290);

  await control("addFault", { answer: "CUT" });
  // The connection breaks off before there is an answer, so fetch rejects and there is no ret to
  // compare.
  await expect(host.callOnce("getUserSimple")).rejects.toThrow("fetch failed");

  // a verification stays until it is passed
  await control("addFault", { answer: "VERIFICATION" });
  await host.callOnce("getUserSimple");
  const demand = await host.callOnce("getUserSimple");
  expect(demand.ret).toEqual([RetText.VERIFICATION]);
  // The answer is typed as the call's usual data, but a demand for verification carries an address
  // instead, hence the cast.
  const { url } = demand.data as unknown as { url: string };
  const verified = new URL(url).searchParams.get("pass")!;
  expect((await host.callOnce("getUserSimple", {}, { verified })).ret).toEqual([RetText.SUCCESS]);
  // Once passed, the verification is no longer asked for, even without the pass.
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.SUCCESS]);

  await control("limitCalls", { perSecond: 3 });
  const answers = await Promise.all(
    Array.from({ length: 9 }, () => host.callOnce("getUserSimple")),
  );
  // Nine calls at once exceed three a second, but which of them are refused is not fixed, so one
  // FLOODED among them is enough.
  expect(answers.map(({ ret }) => ret[0])).toContain(RetText.FLOODED);
  // Raised again so that the last call is judged by its session and not refused as one too many.
  await control("limitCalls", { perSecond: 500 });

  await control("revokeSessions", { name: service.name });
  // The visitor still has his cookies; the session behind them is gone.
  expect((await host.callOnce("getUserSimple")).ret).toEqual([RetText.SESSION_EXPIRED]);
});
