/*
 * Opens the console and its module pages in a real Chromium and compares what they show with what
 * was put into the service through control calls. Both tests share one service and one browser,
 * but each makes its own browser context and therefore signs in anew. Lives stay in the service
 * from one test to the next: the first test reads the first live of the list and counts on that
 * being its own.
 */
import { type Browser, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";

import { soon } from "../program.ts";
import { type RunningService, startService } from "../serviceControl.ts";

let service: RunningService;
let browser: Browser;
beforeAll(async () => {
  service = await startService();
  // Chromium does not start as root with its sandbox on. Where the platform has no getuid, the
  // optional call gives undefined and no switch is passed.
  const args = process.getuid?.() === 0 ? ["--no-sandbox"] : [];
  browser = await chromium.launch({ executablePath: "/usr/bin/chromium", args });
});
afterAll(async () => {
  // If beforeAll failed halfway, one or both are undefined; the optional calls still stop what did
  // start and add no second error.
  await browser?.close();
  await service?.stop();
});

async function signIn(page: Page): Promise<void> {
  // Two buttons bear this name in turn: the first leads to the form, the one pressed last sends
  // it.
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

  // The wait begins before the click, since a page that opens before anyone listens would be
  // missed.
  const opened = context.waitForEvent("page");
  await live.getByRole("button", { name: "数据大屏" }).click(soon);
  const figures = await opened;
  await figures.getByText("这个多少钱？").waitFor(soon);
  await expect.poll(() => figures.locator("dl").innerText(), soon).toMatch(/1\s+评论数/);

  const state = async () => (await service.control("state")).lives[0]?.roomStatus;
  const end = (button: string) => page.getByRole("dialog").getByRole("button", { name: button });
  await live.getByRole("button", { name: "结束直播" }).click();
  await end("取消").click(soon);
  // The next press needs the dialog out of the way, and the state read after it is the one that 取消
  // left.
  await end("取消").waitFor({ state: "hidden", ...soon });
  expect(await state()).toBe(LiveRoomStatus.LIVING);
  await live.getByRole("button", { name: "结束直播" }).click();
  await end("结束直播").click(soon);
  await expect.poll(state, soon).toBe(LiveRoomStatus.END);
});

test("a long live's comments stay in their order, and who gave most is not forgotten", async () => {
  const { id: liveId } = await service.control("createLive", { name: service.name });
  const give = (nick: string, count: number) =>
    service.control("sendGift", { liveId, nick, gift: "青瓷杯", count });
  const say = (content: string) => service.control("comment", { liveId, nick: "小满", content });
  // The large gift comes first and 120 small ones follow, so a ranking worked out from the latest
  // events would lose 老陈.
  await give("老陈", 1000);
  for (let i = 0; i < 120; i++) {
    await give("阿月", 1);
    // i runs from 0 to 119, which makes 40 comments, from 第 0 句 to 第 117 句. The last of them is
    // looked for below.
    if (i % 3 === 0) await say(`第 ${i} 句`);
  }

  const context = await browser.newContext();
  const show = async (module: string, properties: object): Promise<Page> => {
    const page = await context.newPage();
    await page.goto(`${service.settings.contentAddress}/modules/${module}/1/index.html`);
    // The page learns by message which live it shows. goto has waited for the load event by then,
    // so the page's scripts have had their chance to listen.
    await page.evaluate((given) => postMessage({ type: "properties", properties: given }), {
      liveId,
      ...properties,
    });
    return page;
  };
  const first = await context.newPage();
  await first.goto(`${service.settings.livePlatformAddress}/restful/index/home/dashboard`);
  await signIn(first);
  // The list item shows that the sign-in has gone through before the module pages are opened in
  // the same context.
  await first.getByRole("listitem").first().waitFor(soon);

  const comments = await show("zdv-live-comments", {});
  const lines = comments.getByRole("listitem");
  // The 40 comments alone would not reach this count; the 121 gifts so far have to be among the
  // lines too.
  await expect.poll(() => lines.count(), soon).toBeGreaterThan(100);
  for (const round of ["一", "二", "三"]) {
    await give("阿月", 1);
    await say(`新的${round}句`);
    await lines.filter({ hasText: `新的${round}句` }).waitFor(soon);
  }
  // Lines of gifts have no 句 and drop out. The last four left are the final old comment and the
  // three that came while the page was open; the s flag lets the pattern run across line breaks
  // within them.
  const words = (await lines.allInnerTexts()).filter((line) => /句/.test(line));
  expect(words.slice(-4).join()).toMatch(/第 117 句.*新的一句.*新的二句.*新的三句/s);
  // A set drops repeats, so equal sizes mean that no comment is shown twice.
  expect(new Set(words).size).toBe(words.length);

  const ranking = await show("zdv-live-reward", { activeTab: "GiftRankCard" });
  // 阿月 gave 120 times one and then one more in each of the three rounds, hence 123.
  await expect
    .poll(() => ranking.locator("ol").innerText(), soon)
    .toMatch(/老陈\s*1,000\s*2\s*阿月\s*123/);
});
