import { join } from "node:path";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";
import type { Fault } from "#localservice/faults.ts";

import { type Program, test } from "./program.ts";
import {
  dropFiles,
  makeLive,
  makeRestlessFilm,
  mediaFolder,
  signedIn,
  soon,
} from "./workbenchHost.ts";

const media = mediaFolder();
const film = join(media, "film.mp4");

beforeAll(() => makeRestlessFilm(film));

const press = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).click(soon);
const offers = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true, disabled: false }).waitFor(soon);

/** A dialog waits until the host has read it, a message goes by itself. */
async function reads(page: Page, text: string): Promise<void> {
  const notice = page.locator("[role=dialog], [role=alert]").filter({ hasText: text });
  await notice.waitFor(soon);
  const dialog = page.getByRole("dialog").filter({ hasText: text });
  if (await dialog.isVisible()) await dialog.getByRole("button").last().click(soon);
  await notice.waitFor({ ...soon, state: "detached" });
}

async function goOn(page: Page): Promise<void> {
  await press(page, "继续直播");
  await press(page, "立即开播");
}

/** The gateway fails that call for as long as the host tries. */
async function failing(program: Program, fault: Fault, act: () => Promise<void>): Promise<void> {
  await program.service("addFault", { times: 99, ...fault });
  await act();
  await program.service("clearFaults");
}

test(
  "whatever fails on the way to the air and back, the host is told and can go on or stop",
  { timeout: 900_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    const roomStatus = async () => (await program.service("state")).lives[0]?.roomStatus;
    await press(page, "立即开播");
    await reads(page, "当前场景为空");
    expect(await roomStatus()).toBe(LiveRoomStatus.READY);
    await dropFiles(page, [film]);

    await failing(program, { call: "queryLiveCheckInfo", answer: "FAIL::查不到场次" }, async () => {
      await press(page, "立即开播");
      await reads(page, "查不到场次");
    });
    await failing(program, { call: "startLive", answer: "FAIL::暂不能开播" }, async () => {
      await press(page, "立即开播");
      await reads(page, "暂不能开播");
    });
    await failing(program, { call: "queryWhitelist", answer: "CUT" }, async () => {
      await press(page, "立即开播");
      await reads(page, "直播间信息获取失败，请稍后重试");
    });
    await failing(program, { call: "pushMultiRoomStream", answer: "RUBBISH" }, async () => {
      await goOn(page);
      await reads(page, "开始推流失败，请稍后重试");
    });
    await program.service("setIngest", { mood: "silent" });
    await goOn(page);
    await reads(page, "开始推流失败，请稍后重试");
    await program.service("setIngest", { mood: "open" });

    // from here on every call takes its time
    await program.service("addFault", { delay: 3000, times: 10_000 });
    await goOn(page);
    await offers(page, "暂停/结束直播");

    // his login ends: he signs in again, and viewers notice nothing
    const newestPush = async () => {
      const [push] = (await program.service("state")).pushes;
      return { since: push?.since, hasEnded: Boolean(push?.until) };
    };
    const push = await newestPush();
    await program.service("revokeSessions", { name: program.account.name });
    await reads(page, "当前登录状态已失效");
    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN), soon).toBe(false);
    expect(await newestPush()).toEqual({ ...push, hasEnded: false });

    await program.service("setIngest", { mood: "silent" });
    await page.getByText("推流已中断", { exact: true }).waitFor(soon);
    const rate = () => page.locator("b", { hasText: /fps$/ }).innerText();
    expect(await rate()).toBe("0.0fps");
    await reads(page, "网络错误，推流已中断，请检查网络后重试");
    expect(await rate()).toBe("0.0fps"); // whatever is tried meanwhile
    await program.service("setIngest", { mood: "open" });
    await page.getByText(/^直播中/).waitFor(soon);
    await program.service("clearFaults");

    await failing(program, { call: "queryLiveCheckInfo", answer: "CUT" }, async () => {
      await press(page, "暂停/结束直播");
      await page.getByText("接口请求异常").waitFor(soon);
      await press(page, "暂停直播");
      await offers(page, "继续直播");
    });
    await failing(program, { call: "endLive", answer: "FAIL::暂不能结束" }, async () => {
      await press(page, "结束直播");
      await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
      await reads(page, "暂不能结束");
    });
    await press(page, "结束直播");
    await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
    await page.frameLocator('[aria-label="zdv-ending"]').getByText("直播已结束").waitFor(soon);
    expect(await roomStatus()).toBe(LiveRoomStatus.END);
  },
);
