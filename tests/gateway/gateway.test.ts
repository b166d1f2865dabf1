import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "../program.ts";
import { signedIn, soon } from "../workbenchHost.ts";
import { type CallInPage, openProbe } from "./probe.ts";

/** Calls of the gateway from a window of the program, to the real local service. */

/** Signs in and waits until the workbench has loaded for him and has the desk for itself. */
async function signIn(program: Program): Promise<void> {
  await signedIn(program);
  await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
}

let page: Page;
let call: CallInPage;

test("a call is answered for the host who signed in", async ({ program }) => {
  await signIn(program);
  ({ page, call } = await openProbe(program));
  expect(await call("queryCurrentUser")).toHaveProperty("data.nick", "阿禾的青瓷铺");
});

test("deleted token cookies cost one refused call, which the caller does not notice", async ({
  program,
}) => {
  const control = program.service;
  const answers = async () => {
    await page.context().clearCookies({ name: /^_m_h5_tk/ });
    const since = (await control("calls", {})).at(-1)?.number ?? 0;
    for (const _ of [1, 2]) expect(await call("listRooms")).toHaveProperty("data.rooms");
    const calls = await control("calls", { since });
    return calls.filter((each) => each.call === "listRooms").map(({ ret }) => ret);
  };
  // a call of the workbench may have fetched the next ones first
  await expect
    .poll(answers, soon)
    .toEqual([expect.stringContaining("TOKEN_EMPTY"), ...Array(2).fill("SUCCESS::调用成功")]);
});

test("a template is saved by POST and read back", async () => {
  const rule = JSON.stringify({ smooth: 60, name: "瓷".repeat(2000) });
  const { data } = await call("createTemplate", { type: 1, name: "柔光", data: rule });
  const { id } = data as { id: string };
  expect(await call("getTemplate", { id })).toHaveProperty("data.rule", rule);
});

test("a service that is slow, broken or flooded gives every caller a text in bounded time", async ({
  program,
}) => {
  const control = program.service;
  const outcomes = [];
  for (const answer of ["CUT", "RUBBISH", "FLOODED", "FAILED"] as const) {
    // Chromium asks again by itself, as often as it likes, when a connection breaks
    await control("addFault", { call: "createTemplate", answer, times: 99 });
    outcomes.push((await call("createTemplate", { type: 1, name: "x", data: "x" })).failure);
    await control("clearFaults");
  }
  const delay = 30_000;
  await control("addFault", { call: "listRooms", delay });
  const slow = await call("listRooms");
  expect([...outcomes, slow.failure]).toEqual([
    "接口异常退出",
    "解析JSON失败",
    expect.stringContaining("挤爆"),
    "服务异常，请稍后重试",
    "接口超时",
  ]);
  expect(slow.took).toBeLessThan(delay);
  expect(await call("listRooms")).toHaveProperty("data.rooms");
});

test("a verification that the host passes completes his call, one that he closes fails it", async ({
  program,
}) => {
  const control = program.service;
  await control("addFault", { call: "listRooms", answer: "VERIFICATION" });

  const closed = call("listRooms");
  await page.click(".J_MIDDLEWARE_FRAME_WIDGET button");
  expect((await closed).failure).toBe("用户取消输入");

  const solved = call("listRooms");
  await page.frameLocator(".J_MIDDLEWARE_FRAME_WIDGET iframe").locator("button").click();
  expect(await solved).toHaveProperty("data.rooms");
});

test("a lost session gives one alert and the small login window; then calls work again", async ({
  program,
}) => {
  const control = program.service;
  await control("revokeSessions", { name: "ahe" });
  const calls = Promise.all(
    ["listRooms", "fetchAccountInfo", "queryLiveConfig"].map((name) => call(name)),
  );
  await page.waitForSelector("text=当前登录状态已失效");
  expect(await page.locator("[role=dialog]").count()).toBe(1);
  await page.click("[role=dialog] button");
  for (const { failure } of await calls) expect(failure).toContain("当前登录状态已失效");
  expect(await page.locator("[role=dialog]").count()).toBe(0);

  await signIn(program);
  expect(await call("listRooms")).toHaveProperty("data.rooms");
});

/** Nothing when it has got its own name meanwhile, or made room for a newer one. */
function textOf(file: string): string {
  try {
    return readFileSync(file, "latin1");
  } catch {
    return "";
  }
}

test("no file and no record of all this holds a password, token, ticket or cookie", async ({
  program,
}) => {
  const cookies = await page.context().cookies();
  const secrets = [
    /Sign in as \S+ with (\S+)/.exec(program.output)![1]!,
    ...cookies.map(({ value }) => value).filter((value) => value.length > 15),
    ...cookies.map(({ value }) => value.split("_")[0]!).filter((value) => value.length > 15),
  ];
  expect(secrets.length).toBeGreaterThan(4);
  const { userData, logs } = program.folders;
  const written = [userData, logs].flatMap((folder) =>
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath, entry.name)),
  );
  expect(written.length).toBeGreaterThan(3);
  const texts = new Map(written.map((file) => [file, textOf(file)]));
  texts.set("records", JSON.stringify(await program.service("records", {})));
  const found = [...texts].filter(([, text]) => secrets.some((secret) => text.includes(secret)));
  expect(found.map(([file]) => file)).toEqual([]);
});
