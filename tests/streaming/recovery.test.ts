/*
 * Takes away the engine, the page and the whole program while a host is on the air, and checks
 * that the same live and the same scenes come back each time. What the page believes is read from
 * its own store, and what viewers got from the service's list of pushes. The second test starts
 * from what the first one leaves: a program that has ended by itself, two stored scenes and a room
 * that is still open.
 */
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "../program.ts";
import { drawPicture, dropFiles, losePage } from "../workbenchHost.ts";

/** The page's own store, as far as it is needed here. */
interface Workbench {
  /**
   * Optional, since a page that is still loading may not have its store yet.
   */
  store?: {
    streaming: {
      streamSdk?: {
        streamingStatus: number;
        scenes: { name: string }[];
        addSceneByName(name: string): unknown;
        setCurrentSceneByIndex(index: number): void;
        KillServerProcess(): void;
      };
      currentLiveDetail?: { id: string };
      setCurrentLiveDetail(live: object): void;
      stopStream(reason: number): void;
    };
  };
}

/**
 * Gives undefined for whatever is not there yet, so a poll during a restart goes on instead of
 * throwing. Only plain values are returned, because the result has to be serialised on its way out
 * of the page.
 */
const stateOf = (page: Page) =>
  page.evaluate(() => {
    const { streaming } = (globalThis as Workbench).store ?? {};
    const engine = streaming?.streamSdk;
    return {
      scenes: engine?.scenes.map(({ name }) => name),
      status: engine?.streamingStatus,
      live: streaming?.currentLiveDetail?.id,
    };
  });

/**
 * Sends the close request through the window's shell and returns without waiting for the outcome.
 * While a stream runs, the page refuses.
 */
async function askToClose(program: Program, page: Page): Promise<void> {
  const host = await program.shellOf(page);
  const message = [IpcChannel.CLOSE_WINDOW, { type: WindowType.STREAMING }] as const;
  await host.evaluate((line, args) => line.post(...args), message);
}

async function goOn(page: Page): Promise<void> {
  await page.getByRole("button", { name: "继续直播" }).click();
  // The button is looked for inside this dialog, so that one of the same name elsewhere on the
  // page is not pressed.
  const ready = page.getByRole("dialog").filter({ hasText: "马上要开始直播了" });
  await ready.getByRole("button", { name: "立即开播" }).click();
}

/** Whoever starts the program again is asked, and one click brings him back. */
async function dieAndGoOn(program: Program): Promise<Page> {
  // A kill leaves no time to save or to say goodbye, so whatever comes back was stored before.
  await program.end("SIGKILL");
  await program.start();
  const page = await program.window(WindowType.STREAMING);
  const question = page.getByRole("dialog").filter({ hasText: "直播意外中断，直播间仍未关闭" });
  await question.getByRole("button", { name: "继续直播" }).click();
  return page;
}

test("neither a lost engine, a crashed page nor a dead program ends a host's live", async ({
  program,
}) => {
  await program.signIn();
  await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
  const page = await program.window(WindowType.STREAMING);
  // The first scene shows that the engine is there; the picture is dropped only after that.
  await expect.poll(async () => (await stateOf(page)).scenes).toEqual(["新场景"]);

  const picture = join(program.data, "picture.png");
  await drawPicture(picture, [224, 32, 32], 200, 100);
  await dropFiles(page, [picture]);

  const { name } = program.account;
  const { id: liveId } = await program.service("createLive", { name });
  const live = await program.service("startLive", { liveId });
  // The live was made and started at the service, past the page, so the page's store has to be
  // told of it.
  await page.evaluate((started) => {
    const { streaming } = (globalThis as Workbench).store!;
    streaming.setCurrentLiveDetail(started);
  }, live);
  await goOn(page);
  // Matched as a part of the state, so the scenes can be left out here and added further down.
  const onAir = { status: StreamingState.STREAMING_STARTED, live: liveId };
  await expect.poll(() => stateOf(page)).toMatchObject(onAir);

  await askToClose(program, page);
  await page.getByText("请先结束推流，再关闭页面").waitFor();
  await page.getByRole("button", { name: "确定" }).click();

  await page.evaluate(() => {
    const { streaming } = (globalThis as Workbench).store!;
    streaming.streamSdk!.addSceneByName("第二个");
    streaming.streamSdk!.setCurrentSceneByIndex(0); // who comes back shows something
  });
  // also when the next engine is lost at once
  for (let count = 0; count < 2; count++) {
    await page.evaluate(() => {
      const { streaming } = (globalThis as Workbench).store!;
      const engine = streaming.streamSdk!;
      // Keeps the old engine in the page, to be compared by identity there; the object itself
      // could not be passed out to the test.
      Object.assign(globalThis, { lost: engine });
      engine.KillServerProcess();
    });
    const isReplaced = () =>
      page.evaluate(() => {
        const { store, lost } = globalThis as Workbench & { lost?: unknown };
        return store!.streaming.streamSdk !== lost;
      });
    // The next round must find the new engine, or it would kill the same one twice.
    await expect.poll(isReplaced).toBe(true);
  }
  const scenes = ["新场景", "第二个"];
  await expect.poll(() => stateOf(page)).toMatchObject({ ...onAir, scenes });

  // and nobody sends him away because the service is down just then
  await program.service("addFault", { answer: "FAILED", times: 10_000 });
  // Every call to the service fails while the new page comes up, so it has to find its live
  // without asking.
  const again = await losePage(program, page);
  await expect.poll(() => stateOf(again)).toMatchObject({ ...onAir, scenes });
  const { pushes } = await program.service("state");
  // One entry without an end: the stream was neither cut nor replaced by a second one, through two
  // lost engines and a lost page.
  expect(pushes.map(({ until }) => until)).toEqual([undefined]); // the viewers' stream never ended
  await program.service("clearFaults");

  // all of it dies: who starts it again is asked at once, and one click brings him back
  await dieAndGoOn(program); // and dies again before he is back
  // The handle of the first return was dropped, since the program is killed again right after the
  // click.
  const next = await dieAndGoOn(program);
  await expect.poll(() => stateOf(next)).toMatchObject({ ...onAir, scenes });

  // Stops the stream but not the live, so the room stays open for the next test.
  await next.evaluate(() => (globalThis as Workbench).store!.streaming.stopStream(0));
  const offAir = { status: StreamingState.STREAMING_STOPPED };
  await expect.poll(() => stateOf(next)).toMatchObject(offAir);
  await askToClose(program, next);
  // Off the air, the same request that was refused above closes the window.
  await expect.poll(() => next.isClosed()).toBe(true);
}, 300_000);

test("who dies in the seconds before his first picture has left an open room, too, and its delay", async ({
  program,
}) => {
  // The program that the test before closed has to have ended by itself, without an error, before
  // it is started again.
  await expect.poll(() => program.process?.exitCode).toBe(0);
  await program.start();
  const page = await program.window(WindowType.STREAMING);
  // he had paused and closed it himself, and viewers wait all the same
  const question = page.getByRole("dialog").filter({ hasText: "直播已暂停，直播间仍未关闭" });
  // Puts the question off, so that the delay can be set before he goes on.
  await question.getByRole("button", { name: "稍后" }).click();
  await expect.poll(async () => (await stateOf(page)).scenes).toHaveLength(2);
  const { lives } = await program.service("state");
  // Taken from the service and not from the page, as the id that the page has to come back with.
  const live = lives.find(({ roomStatus }) => roomStatus === LiveRoomStatus.LIVING)!;
  await page.getByRole("button", { name: "直播设置" }).click();
  const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING);
  await settings.getByRole("tab", { name: "推流" }).click();
  const delay = settings.getByRole("textbox", { name: "推流延迟" });
  await delay.fill("5");
  await delay.press("Enter");
  await goOn(page);
  // Reads the stored status and not the page's, because the next start of the program has only
  // what was stored to go by.
  const status = () => program.stored("config")[StoreKey.CURRENT_STREAMING_STATUS];
  // With a delay of 5 the stream stays in this state for a while, and the kill below has to fall
  // into it.
  await expect.poll(status).toBe(StreamingState.STREAMING_STARTING);
  await askToClose(program, page);
  // Closing is refused while the stream is only starting, too.
  await page.getByText("请先结束推流，再关闭页面").waitFor();
  const onAir = { status: StreamingState.STREAMING_STARTED, live: live.id };
  const next = await dieAndGoOn(program);
  // The countdown appears only if the delay was kept through the kill.
  await next.getByRole("button", { name: /^直播倒计时/ }).waitFor();
  await expect.poll(() => stateOf(next)).toMatchObject(onAir);
}, 300_000);
