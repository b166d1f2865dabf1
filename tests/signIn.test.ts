/*
 * Signs hosts in and out through the program's own windows and checks what is left in its stored
 * data, cookies and logs. The tests build on each other: scenes, chat, accounts and sessions carry
 * over from one to the next, so none can run alone or in another order. `program.service` steers
 * the local service, and its faults last until they are cleared or used up. Most steps wait on a
 * window or a poll, since windows come and go on their own time.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { GatewayCookie } from "#gateway/protocol/cookies.ts";

import { type Program, test, write } from "./program.ts";
import { brings, killPage } from "./workbenchHost.ts";

/** One host from his first start until he signs out: the tests follow each other. */
const NICK = "阿禾的青瓷铺";
/** To the assistant, which keeps it. */
const SAID = "这批青瓷的底价是多少";
/**
 * Searches the whole stored text, so it does not matter where in the data the sentence stands.
 */
const isKept = (program: Program) => JSON.stringify(program.stored("live-copilot")).includes(SAID);
const scenesOf = (workbench: Page) =>
  workbench.getByRole("tab", { name: /^新场景/ }).allTextContents();

/** The step that follows the password, in a window of its own. */
async function confirmByCode(program: Program): Promise<void> {
  const step = (await program.window(WindowType.LOGIN_REDIRECT)).frameLocator("iframe");
  // Needs the step to have begun: `codes[0]` is taken for granted, and the window is awaited
  // first.
  const { codes } = await program.service("state");
  await write(step.getByLabel("验证码"), codes[0]!.code);
  await step.getByRole("button", { name: "验证" }).click();
}

/** From the host's own console on the web, which makes the live. */
async function linkToLive(program: Program, workbench: Page, title: string): Promise<string> {
  const platform = `http://live.orvlive.localhost:${program.servicePort}/host`;
  // This process shares no cookies with the browser, so the workbench's session is copied into the
  // header by hand, as "a=1; b=2". It has to be valid still.
  const cookies = await workbench.context().cookies();
  const headers = {
    "Content-Type": "application/json",
    Cookie: cookies.map(({ name, value }) => `${name}=${value}`).join("; "),
  };
  const body = JSON.stringify({ title });
  const made = await fetch(`${platform}/lives`, { method: "POST", headers, body });
  const { id } = (await made.json()) as { id: string };
  const answer = await fetch(`${platform}/lives/${id}/link`, { headers });
  return ((await answer.json()) as { link: string }).link;
}

test("a wrong password stays on the form, the right one opens the workbench, whose start can be tried again", async ({
  program,
}) => {
  const login = await program.window(WindowType.LOGIN);
  // a busy machine shows the form before its script is there
  await program.service("addFault", { path: "/fields.js", delay: 2000 });
  // The fault is set first and the form then loaded anew, so that its script really comes two
  // seconds late.
  await login.reload();
  await program.signIn({ name: "ahe", password: "wrong" });
  await login.frameLocator("iframe").getByText("密码不正确").waitFor();
  expect(program.stored("config")).not.toHaveProperty("login-id");

  // Times 99 outlasts whatever retries the program makes on its own, until the faults are cleared.
  await program.service("addFault", { call: "getUserSimple", answer: "CUT", times: 99 });
  await brings(login, () => program.signIn(), "登录失败，请稍后重试");
  await program.service("clearFaults");

  const path = "/api/front/zdv/checkImpGuaranteeUser"; // the engine's start asks there
  // Signing in succeeds this time and only the engine fails, so the workbench opens with an error
  // that can be retried.
  await program.service("addFault", { path, answer: "RUBBISH", times: 99 });
  await program.signIn();
  await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
  const workbench = await program.window(WindowType.STREAMING);
  await workbench.getByRole("banner").getByText(NICK).waitFor();
  await expect
    .poll(() => program.stored("config"))
    .toMatchObject({
      "login-name": NICK,
      "login-cookie": expect.stringMatching(/^sealed:/),
    });

  await workbench.getByText("启动失败").waitFor();
  // Cleared before the retry, which would otherwise meet the same bad answer.
  await program.service("clearFaults");
  await workbench.getByRole("button", { name: "重试" }).click();
  await workbench.getByRole("button", { name: "添加元素" }).waitFor();
});

test("the next start still knows him, and keeps his session out of the page's sight", async ({
  program,
}) => {
  await program.end();
  const chat = { chatCache: { messages: [SAID], messageInteractionMap: {} } };
  // Written while the program is down, so that the next start finds it. Later tests look for this
  // sentence after a sign-out and after another host's session.
  writeFileSync(join(program.folders.userData, "live-copilot.json"), JSON.stringify(chat));
  await program.start();
  const workbench = await program.window(WindowType.STREAMING);
  await workbench.getByRole("banner").getByText(NICK).waitFor();
  expect(program.isOpen(WindowType.LOGIN)).toBe(false);
  // The browser holds the session cookie, yet `document.cookie` below must not show it to scripts.
  expect(await workbench.context().cookies()).toContainEqual(
    expect.objectContaining({ name: "cookie2" }),
  );
  // but for the machine's own name in telemetry
  await expect.poll(() => workbench.evaluate("document.cookie")).toMatch(/^(vexo_uid=[^;]*)?$/);
  await workbench.getByRole("button", { name: "添加场景" }).click();
  // These two scenes are what a later test expects when this host comes back.
  await expect.poll(() => scenesOf(workbench)).toEqual(["新场景", "新场景1"]);
});

test("when he signs out the login window comes back and nothing of his login stays", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  // a tool window's page that has died meanwhile is none of the next host's business; it comes back
  await expect.poll(() => program.stored("config")[StoreKey.IS_CRASH_RELOAD_PAGE]).toBe(true);
  await workbench.getByRole("button", { name: "直播设置" }).click();
  await killPage(program, await program.window(WindowType.GLOBAL_STREAM_SETTING));
  const tokens: readonly string[] = Object.values(GatewayCookie);
  // Noted before he signs out, to tell his tokens from newly issued ones afterwards.
  const own = (await workbench.context().cookies()).map(({ value }) => value);
  await workbench.getByRole("banner").getByText(NICK).click();
  await workbench.getByText("退出当前账号").click();
  const login = await program.window(WindowType.LOGIN);
  await login.frameLocator("iframe").getByLabel("密码").waitFor();
  await expect.poll(() => program.isOpen(WindowType.STREAMING)).toBe(false);
  const cookies = await login.context().cookies();
  // the machine's own name in telemetry is no part of a login, nor is what the gateway gives whoever calls it:
  // its answer to a last call of the workbench may come late
  const isHis = ({ name, value }: { name: string; value: string }) =>
    name !== "vexo_uid" && (!tokens.includes(name) || own.includes(value));
  expect(cookies.filter(isHis)).toEqual([]);
  for (const key of ["login-id", "login-name", "login-cookie", "login-success"])
    expect(program.stored("config")).not.toHaveProperty(key);
  expect(isKept(program)).toBe(false); // the next host would read it
});

test("a login that needs one more step goes on in a window of its own", async ({ program }) => {
  // A second account beside the usual one, whose password alone does not sign it in.
  await program.service("putAccount", { name: "careful", password: "secret", secondStep: true });
  await program.signIn({ name: "careful", password: "secret" });
  await confirmByCode(program);
  const workbench = await program.window(WindowType.STREAMING);
  await workbench.getByRole("banner").getByText("careful").waitFor();
  await expect.poll(() => scenesOf(workbench)).toEqual(["新场景"]); // the other host's are not his
  for (const type of [WindowType.LOGIN, WindowType.LOGIN_REDIRECT])
    await expect.poll(() => program.isOpen(type)).toBe(false);
  // the step's address carries a ticket that signs in whoever has it
  const { logs } = program.folders;
  const written = readdirSync(logs, { withFileTypes: true, recursive: true }).flatMap((file) =>
    file.isFile() ? [readFileSync(join(file.parentPath, file.name), "utf8")] : [],
  );
  // Proves that the step did get into the logs; without this, finding no ticket there would mean
  // nothing.
  expect(written.join("")).toContain("login-redirect");
  expect(written.join("")).not.toMatch(/ticket=/);
});

test("who signs in as somebody else when his session has ended finds the other's workbench", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  const scenes = workbench.getByRole("button", { name: "场景同步" });
  await scenes.waitFor();
  const OTHER = "今晚的优惠码";
  await workbench.getByRole("button", { name: "AI助手" }).click();
  const assistant = await program.window(WindowType.AI_COPILOT);
  const chat = assistant.frameLocator("iframe");
  await chat.getByLabel("对助手说").fill(OTHER);
  await chat.getByLabel("对助手说").press("Enter");
  // The sentence has to be in the chat before the session ends, or its absence later would prove
  // nothing.
  await chat.getByText(OTHER).waitFor();
  await program.service("revokeSessions", { name: "careful" });
  // asks the service; the notice lies over it where another call has asked before
  await scenes.click({ timeout: 3000 }).catch(() => {});
  const expired = workbench.getByRole("dialog").filter({ hasText: "当前登录状态已失效" });
  await expired.getByRole("button", { name: "确定" }).click();
  await program.signIn();
  await workbench.getByRole("banner").getByText(NICK).waitFor();
  // The page has to name the new host too, not just the stored login.
  await expect
    .poll(() => workbench.evaluate("zdvInfo.anchorId"))
    .toBe(program.stored("config")["login-id"]);
  await expect.poll(() => assistant.isClosed()).toBe(true);
  // The first host's own chat is back, though it was out of the stored data after he signed out,
  // and nothing the other one wrote is mixed into it.
  expect(isKept(program)).toBe(true);
  expect(JSON.stringify(program.stored("live-copilot"))).not.toContain(OTHER);
  await expect.poll(() => scenesOf(workbench)).toEqual(["新场景", "新场景1"]);
});

test("who did not ask to be kept signed in is asked again at the next start, where the live that a link names waits for him", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  // Fetched while he is signed in, as the request needs his cookies.
  const link = await linkToLive(program, workbench, "青瓷夜场");
  await workbench.getByRole("banner").getByText(NICK).click();
  await workbench.getByText("退出当前账号").click();
  const login = await program.window(WindowType.LOGIN);
  await expect.poll(() => program.isOpen(WindowType.STREAMING)).toBe(false);
  program.launch([link]);
  // The link has to be received while only the login is open, so signing in waits for the log to
  // show it.
  await expect.poll(() => program.log).toContain("[schemaInfo]  ovpclive choice-live");
  // This stays with the account, which is why the next test confirms by code as well.
  await program.service("putAccount", { ...program.account, secondStep: true });
  await login.frameLocator("iframe").getByLabel("保持登录").uncheck();
  await program.signIn();
  await confirmByCode(program);
  const next = await program.window(WindowType.STREAMING);
  await next.getByText("青瓷夜场").first().waitFor();

  await program.end();
  await program.start();
  await (
    await program.window(WindowType.LOGIN)
  )
    .frameLocator("iframe")
    .getByLabel("密码")
    .waitFor();
});

test("a link that starts the program waits for the host whose session has expired", async ({
  program,
}) => {
  await program.signIn();
  await confirmByCode(program);
  const workbench = await program.window(WindowType.STREAMING);
  await workbench.getByRole("banner").getByText(NICK).waitFor();
  const link = await linkToLive(program, workbench, "晨间茶席");
  // The link is made before the session is revoked, and the session is revoked before the program
  // ends, so the next start meets a login that no longer holds.
  await program.service("revokeSessions", { name: program.account.name });
  await program.end();

  await program.start({}, [link]);
  await program.signIn();
  await confirmByCode(program);
  const next = await program.window(WindowType.STREAMING);
  await next.getByText("晨间茶席").first().waitFor();
});
