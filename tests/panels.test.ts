import { execFile } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { EnableState, PushMessageType } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test, write } from "./program.ts";
import {
  dropFiles,
  drawPicture,
  losePage,
  makeLive,
  mediaFolder,
  movingOut,
  signedIn,
  soon,
} from "./workbenchHost.ts";

const run = promisify(execFile);
const media = mediaFolder();

/** A page module of the service in the workbench or in a window of its own. */
const moduleIn = (page: Page, name: string) => page.frameLocator(`iframe[aria-label=${name}]`);

/** What the viewers' page shows. */
async function seenByViewers(program: Program): Promise<string[]> {
  const [live] = (await program.service("state")).lives;
  const { comments } = (await (await fetch(`${live?.watch}/state`)).json()) as {
    comments: { publisherNick: string; content: string }[];
  };
  return comments.map(({ publisherNick, content }) => `${publisherNick}: ${content}`);
}

test(
  "panels that the host moves out leave the workbench, go on in their windows and come back",
  { timeout: 400_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const picture = join(media, "picture.png");
    await drawPicture(picture, [200, 40, 40], 720, 1280);
    await dropFiles(page, [picture]);
    await makeLive(page);
    await page.getByRole("button", { name: "立即开播" }).click(soon);
    await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
    const liveId = (await program.service("state")).lives[0]!.id;
    await program.service("comment", { liveId, nick: "阿月", content: "好看" });
    await program.service("comment", { liveId, nick: "小满", content: "这个多少钱？" });
    await program.service("sendGift", { liveId, nick: "小满", gift: "花", count: 3 });

    const moveOut = async (name: string, type: WindowType, shown: string): Promise<Page> => {
      await movingOut(page, name).click(soon);
      const window = await program.window(type, soon.timeout);
      await window.locator("iframe").contentFrame().getByText(shown).first().waitFor(soon);
      return window;
    };
    const comments = await moveOut("互动消息", WindowType.COMMENT_PAGE, "这个多少钱？");
    const people = await moveOut("活跃用户", WindowType.ACTIVE_USER_PAGE, "小满");
    const choose = (nick: string) =>
      people.locator("iframe").contentFrame().getByRole("button", { name: nick }).click(soon);
    await choose("阿月");
    const viewer = await program.window(WindowType.ACTIVE_USER_DETAIL_PAGE, soon.timeout);
    const figures = () => viewer.locator("iframe").contentFrame().locator("dd").allInnerTexts();
    await expect.poll(figures, soon).toEqual(["1", "0"]); // said, given
    await choose("小满"); // in the same window
    await expect.poll(figures, soon).toEqual(["1", "3"]);
    // so they are called in the bar of open windows
    expect(await comments.title()).toBe("评论");
    expect(await people.title()).toBe("实时观众");
    expect(await viewer.title()).toBe("用户详情");
    const gifts = await moveOut("礼物明细", WindowType.REWARD_DETAIL, "x 3");
    const rank = await moveOut("助力榜单", WindowType.REWARD_RANK, "小满");
    await expect.poll(() => page.getByText("互动消息").isVisible(), soon).toBe(false);

    const module = comments.locator("iframe").contentFrame();
    await write(module.getByRole("textbox"), "三十元一只");
    await module.getByRole("button", { name: "发送" }).click();
    await expect
      .poll(() => seenByViewers(program), soon)
      .toEqual(["阿月: 好看", "小满: 这个多少钱？", "阿禾的青瓷铺: 三十元一只"]);
    await page.getByRole("button", { name: "直播设置" }).click();
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING, soon.timeout);
    await settings.getByRole("tab", { name: "直播间" }).click();
    await settings.getByRole("checkbox", { name: "直播间隐藏用户信息" }).check();
    await expect
      .poll(() => seenByViewers(program), soon)
      .toEqual(["观众: 好看", "观众: 这个多少钱？", "阿禾的青瓷铺: 三十元一只"]);

    for (const window of [comments, people, viewer, gifts, rank, settings])
      await window.getByRole("button", { name: "关闭" }).click();
    const chat = moduleIn(page, "zdv-live-comments");
    await chat.getByText("三十元一只").waitFor(soon);
    await moduleIn(page, "zdv-live-reward").getByText("x 3").waitFor(soon);

    // who reads further up stays there, and sees that there is more
    for (let count = 1; count <= 30; count++)
      await program.service("comment", { liveId, nick: "小满", content: `第${count}句` });
    await chat.getByText("第30句").waitFor(soon);
    const lines = chat.getByRole("list");
    const readFurtherUp = () => lines.evaluate((list) => list.scrollTo(0, 0));
    const below = () =>
      lines.evaluate((list) => Math.round(list.scrollHeight - list.scrollTop - list.clientHeight));
    await readFurtherUp();
    await program.service("comment", { liveId, nick: "小满", content: "在吗？" });
    await chat.getByRole("button", { name: "1 条新消息" }).click(soon);
    await expect.poll(below, soon).toBe(0);
    await readFurtherUp();
    await write(chat.getByRole("textbox"), "在的");
    await chat.getByRole("textbox").press("Enter");
    await chat.getByText("在的").waitFor(soon);
    await expect.poll(below, soon).toBe(0);
  },
);

/** Seconds with a sound among all that the service has received. */
async function heardSeconds(program: Program): Promise<number> {
  const recording = (await program.service("state")).pushes[0]?.recording ?? "";
  const pieces = (await (await fetch(recording)).text()).matchAll(/#EXTINF:([\d.]+)/g);
  const length = [...pieces].reduce((sum, [, seconds]) => sum + Number(seconds), 0);
  const from = ["-hide_banner", "-live_start_index", "0", "-i", recording, "-t", String(length)];
  const look = ["-vn", "-af", "silencedetect=n=-45dB:d=0.5", "-f", "null", "-"];
  const { stderr } = await run("ffmpeg", [...from, ...look], { maxBuffer: 1e8 });
  const silences = [...stderr.matchAll(/silence_duration: ([\d.]+)/g)];
  return length - silences.reduce((sum, [, seconds]) => sum + Number(seconds), 0);
}

test(
  "of many comments at once viewers hear the newest, read aloud one at a time",
  { timeout: 300_000 },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    const tools = moduleIn(page, "live-bench-copy-toolbox");
    await tools.getByRole("button", { name: "语音播报" }).click(soon);
    const voice = await program.window(WindowType.AUDIO_PLAYOUT, soon.timeout);
    await voice.getByRole("switch").check({ ...soon, force: true });
    await voice.getByRole("checkbox", { name: "直播间评论提醒" }).check(soon);
    const silent = await heardSeconds(program);

    const liveId = (await program.service("state")).lives[0]!.id;
    const long = "这只花瓶是不是手工做的，釉色会不会褪"; // those behind it wait for 10 s at most
    for (const content of [...Array.from({ length: 7 }, () => long), "好", "好的", "好看"])
      await program.service("comment", { liveId, nick: "小满", content });
    const spoken = () =>
      [
        ...readFileSync(join(program.folders.logs, "renderer.log"), "utf8").matchAll(
          /SetAudioPlayoutCallback.*?"event\\?":(\d)/g,
        ),
      ].map(([, event]) => event);
    // on a busy machine all that waits may be too old after the first text: somebody goes on writing
    const ended = async () => {
      await program.service("comment", { liveId, nick: "小满", content: "好" });
      return spoken().filter((event) => event === "1").length;
    };
    await expect.poll(ended, { ...soon, interval: 3000 }).toBeGreaterThan(2);
    // a start, an end, the next start, which may be under way
    expect(spoken().join("")).toMatch(/^(01)+0?$/);
    const heard = async () => (await heardSeconds(program)) - silent;
    await expect.poll(heard, soon).toBeGreaterThan(1);
    expect(await heard()).toBeLessThan(25); // all ten would take a minute

    // the next engine reads aloud too
    await page.evaluate("store.streaming.streamSdk.KillServerProcess()");
    const before = spoken().length;
    const isRead = async () => {
      await program.service("comment", { liveId, nick: "小满", content: "还在吗" });
      return spoken().length > before;
    };
    await expect.poll(isRead, { ...soon, interval: 3000 }).toBe(true);
  },
);

test(
  "a panel outside follows the host into the next live, which begins without the last one's sticker",
  { timeout: 400_000 },
  async ({ program }) => {
    let page = await program.window(WindowType.STREAMING);
    const current = async () => (await program.service("state")).lives[0]!.id;
    const first = await current();
    const stick = (isOn: boolean) =>
      program.service("push", {
        liveId: first,
        message: {
          msgHeader: { subType: PushMessageType.PASTER_REAL },
          msgData: {
            liveId: first,
            mode: isOn ? EnableState.ENABLE : EnableState.UNABLE,
            picUrl: "http://127.0.0.1/none.png",
          },
        },
      });
    await stick(true);
    const sticker = () => page.locator("[data-source=信息卡图片]");
    await sticker().waitFor(soon);
    await movingOut(page, "互动消息").click(soon);
    await program.window(WindowType.COMMENT_PAGE, soon.timeout);

    // a page that takes a lost one's place shows no second copy
    page = await losePage(program, page);
    await page.getByRole("tab", { name: "活跃用户" }).waitFor(soon);
    await expect.poll(() => page.getByRole("tab", { name: "互动消息" }).count(), soon).toBe(0);

    // nor does it keep a sticker that the lost one has shown; it hears messages a little later
    const takeOff = async () => {
      await stick(false);
      return sticker().count();
    };
    await expect.poll(takeOff, { ...soon, interval: 1000 }).toBe(0);
    await stick(true);
    await sticker().waitFor(soon);

    const comments = await program.window(WindowType.COMMENT_PAGE);
    const says = async (text: string) => {
      await program.service("comment", { liveId: await current(), nick: "小满", content: text });
      await comments.locator("iframe").contentFrame().getByText(text).waitFor(soon);
    };
    await says("这一场");
    await page.getByRole("button", { name: "暂停/结束直播" }).click(soon);
    await page.getByRole("button", { name: "结束直播", exact: true }).click(soon);
    await comments.getByText("未选择场次或直播已结束").waitFor(soon);
    await moduleIn(page, "zdv-ending").getByRole("button", { name: "返回" }).click(soon);
    await makeLive(page);
    expect(await current()).not.toBe(first);
    await says("下一场");
    expect(await sticker().count()).toBe(0);
  },
);
