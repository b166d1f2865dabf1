import { type Browser, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";

import { soon } from "../program.ts";
import { type RunningService, startService } from "../serviceControl.ts";

let service: RunningService;
let browser: Browser;
beforeAll(async () => {
  service = await startService();
  const args = process.getuid?.() === 0 ? ["--no-sandbox"] : [];
  browser = await chromium.launch({ executablePath: "/usr/bin/chromium", args });
});
afterAll(async () => {
  await browser?.close();
  await service?.stop();
});

async function signIn(page: Page): Promise<void> {
  await page.getByRole("button", { name: "登录" }).click(soon);
  await page.getByLabel("账号").fill(service.name, soon);
  await page.getByLabel("密码").fill(service.password);
  await page.getByRole("button", { name: "登录" }).click();
}

test("in his own browser a host signs in first, sees his figures, and is asked before he ends a live", async () => {
  const plan = { name: service.name, title: "春茶上新夜" };
  const { id: liveId } = await service.control("createLive", plan);
  await service.control("startLive", { liveId });
  await service.control("comment", { liveId, nick: "小满", content: "这个多少钱？" });
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.goto(`${service.settings.livePlatformAddress}/restful/index/home/dashboard`);
  await signIn(page);
  const live = page.getByRole("listitem").filter({ hasText: plan.title });

  const opened = context.waitForEvent("page");
  await live.getByRole("button", { name: "数据大屏" }).click(soon);
  const figures = await opened;
  await figures.getByText("这个多少钱？").waitFor(soon);
  await expect.poll(() => figures.locator("dl").innerText(), soon).toMatch(/1\s+评论数/);

  const state = async () => (await service.control("state")).lives[0]?.roomStatus;
  const end = (button: string) => page.getByRole("dialog").getByRole("button", { name: button });
  await live.getByRole("button", { name: "结束直播" }).click();
  await end("取消").click(soon);
  await end("取消").waitFor({ state: "hidden", ...soon });
  expect(await state()).toBe(LiveRoomStatus.LIVING);
  await live.getByRole("button", { name: "结束直播" }).click();
  await end("结束直播").click(soon);
  await expect.poll(state, soon).toBe(LiveRoomStatus.END);
});
