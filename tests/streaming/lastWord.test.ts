/*
 * Pits a host's decisions to pause, end or start a live against a slow, silent or failing service
 * and against the death of his page. Whether he is on the air is read from the service's own list
 * of pushes, and some tests also wait for what his page shows. Only the first test signs in. The
 * later ones take the streaming window as they find it, paused, on the air or back from an ended
 * live, so they have to run in the order in which they stand.
 */
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { LiveRoomStatus, PushMessageType } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";
import {
  dropFiles,
  goOnAir,
  killPage,
  losePage,
  makeLive,
  makeRestlessFilm,
  mediaFolder,
  signedIn,
  soon,
} from "../workbenchHost.ts";

/** Each answer of the service, in milliseconds: something is always still asked for when the host decides. */
const SLOW = 4000;

const media = mediaFolder();
const film = join(media, "film.mp4");
beforeAll(() => makeRestlessFilm(film));

const press = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).click(soon);
/**
 * Asks the service anew at each call, which is what lets the polls below see a change.
 */
const pushes = async (program: Program) => (await program.service("state")).pushes;
/** Streams that arrive now. */
const running = async (program: Program) =>
  (await pushes(program)).filter(({ until }) => !until).length;
/**
 * The first entry is taken for the current live. The test that makes a second live starts it by
 * this id, so the service has to list the newest first.
 */
const liveOf = async (program: Program) => (await program.service("state")).lives[0]!.id;

/** The service wants the stream elsewhere. */
async function changeUnit(program: Program): Promise<void> {
  // The clock gives each push an id of its own, so the second move in a test does not look like a
  // repeat of the first.
  const msgHeader = { subType: PushMessageType.STREAM_UINT_CHANGE, messageId: String(Date.now()) };
  const liveId = await liveOf(program);
  await program.service("push", { liveId, message: { msgHeader, msgData: {} } });
}

async function staysOff(program: Program): Promise<void> {
  // Reaching zero once is not enough, because an answer that comes late could start the stream
  // again. After the first zero the count is therefore watched for 4 * 4000 ms = 16 seconds, and
  // one stream seen in that time fails the test.
  await expect.poll(() => running(program), soon).toBe(0);
  // all that was still asked for is answered by then
  for (const latest = Date.now() + 4 * SLOW; Date.now() < latest; await sleep(250))
    expect(await running(program)).toBe(0);
}

/** For the host himself, in milliseconds: from his next press until that button is there. */
const waitAfterPress = (wanted: string) =>
  new Promise<number>((resolve) => {
    // This runs inside the page, so it can use nothing of this module; the wanted text comes in as
    // an argument. Time counts from the click and not from the call.
    const begin = () => {
      const begun = performance.now();
      const look = setInterval(() => {
        // A disabled button does not count, even with the right text, because the host could not
        // press it yet. The look is repeated every 50 ms, so the result can be about that much too
        // long.
        const buttons = [...document.querySelectorAll("button:enabled")];
        if (!buttons.some(({ textContent }) => textContent === wanted)) return;
        clearInterval(look);
        resolve(performance.now() - begun);
      }, 50);
    };
    // Capturing on the window hears the click before the button's own handlers do, so these cannot
    // hide it. With "once", later clicks do not start a second measurement.
    addEventListener("click", begin, { capture: true, once: true });
  });

async function goOn(page: Page): Promise<void> {
  await press(page, "继续直播");
  await press(page, "立即开播");
}

async function slowly(program: Program, act: () => Promise<void>): Promise<void> {
  // Names no call, unlike the faults further down that hit a single one. The high count keeps the
  // delay from being used up while the act runs.
  await program.service("addFault", { delay: SLOW, times: 10_000 });
  await act();
  await program.service("clearFaults");
}

test(
  "who pauses while his stream is being moved stays off the air",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    await dropFiles(page, [film]);
    await goOnAir(page);
    await expect.poll(() => running(program), soon).toBe(1);
    await slowly(program, async () => {
      await press(page, "暂停/结束直播");
      // The dialog is already open before the move begins, so that the pause itself is a single
      // press at a chosen moment.
      await page.getByRole("button", { name: "暂停直播", exact: true }).waitFor(soon);
      await changeUnit(program);
      // Two seconds on, an answer that takes four is still due, so the pause falls into the middle
      // of the move.
      await sleep(SLOW / 2);
      await press(page, "暂停直播");
      await staysOff(program);
      // The pause must hold only until he asks for the air again, even while the service is still
      // slow.
      await goOn(page);
      await expect.poll(() => running(program), soon).toBe(1);
    });
  },
);

test(
  "a healthy stream stays where it is until the service has named another place for it",
  { timeout: RESTARTS },
  async ({ program }) => {
    // The first push is the newest. Its start tells one push from another, and its end is reduced
    // to yes or no so that two readings can be compared as a whole.
    const newest = async () => {
      const [push] = await pushes(program);
      return { since: push!.since, hasEnded: Boolean(push!.until) };
    };
    const before = await newest();
    // asked once, and three times more
    await program.service("addFault", { call: "queryLiveCheckInfo", answer: "FAIL::忙", times: 4 });
    await changeUnit(program);
    // An empty list of faults means that all four failing answers have been given out, so the page
    // has asked for the last time for this change.
    await expect.poll(async () => (await program.service("state")).faults, soon).toEqual([]);
    // Same start and no end: the stream was neither cut nor replaced while no new place was known.
    expect(await newest()).toEqual(before);
    await changeUnit(program);
    // With the faults used up, the same message now gets a real answer, and a newer push has to
    // appear.
    await expect.poll(newest, soon).not.toEqual(before);
    await expect.poll(() => running(program), soon).toBe(1);
  },
);

test(
  "a receiver that refuses the old address is found at the new one",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    await program.service("changeAddress", { liveId: await liveOf(program) });
    // The interruption has to be seen first. Otherwise the checks below could pass on the old
    // stream before it breaks.
    await page.getByText("推流已中断", { exact: true }).waitFor(soon);
    await expect.poll(() => running(program), soon).toBe(1);
    await page.getByText(/^直播中/).waitFor(soon);
  },
);

test("whose page dies in 3, 2, 1 can still leave", { timeout: RESTARTS }, async ({ program }) => {
  const page = await program.window(WindowType.STREAMING);
  await press(page, "暂停/结束直播");
  await press(page, "暂停直播");
  await expect.poll(() => running(program), soon).toBe(0);
  await goOn(page);
  // The countdown has just begun. The service becomes slow only from here, so the page is lost
  // with the start under way.
  await page.getByText("3", { exact: true }).waitFor(soon);
  await slowly(program, async () => {
    // The old page object is dead from here on; the presses go to the page that took its place.
    const next = await losePage(program, page);
    await press(next, "暂停/结束直播");
    await press(next, "暂停直播");
    await staysOff(program);
  });
});

test(
  "whose page dies while his stream is moved stays on the air",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    // The test before this one ended with the host paused.
    await goOn(page);
    await expect.poll(() => running(program), soon).toBe(1);
    await slowly(program, async () => {
      await changeUnit(program);
      await killPage(program, page);
      // Eight seconds leave room for two slow answers, one after the other, before the stream is
      // looked for.
      await sleep(2 * SLOW);
      await expect.poll(() => running(program), soon).toBe(1); // it may be on its way just then
    });
    // The killed page has been replaced, so the connection is renewed for the tests that ask for
    // this window next.
    await program.connect();
  },
);

test(
  "whom the service leaves without an answer leaves the air all the same",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    // A minute is long enough for the page to give up on the call, which brings the error dialog
    // instead of an answer.
    await program.service("addFault", { call: "queryWhitelist", delay: 60_000 });
    await press(page, "暂停/结束直播");
    await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
    const question = page.getByRole("dialog").filter({ hasText: "接口请求异常" });
    // Pausing from the error dialog has to work without the answer that never came. The live stays
    // open, which is why he can go on below.
    await question.getByRole("button", { name: "暂停直播" }).click(soon);
    await expect.poll(() => running(program), soon).toBe(0);
    await goOn(page);
    await expect.poll(() => running(program), soon).toBe(1);
  },
);

test(
  "who pauses while his line is down is no other device to himself",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    await program.service("setIngest", { mood: "silent" }); // it takes his connection for alive
    await page.getByText("推流已中断", { exact: true }).waitFor(soon);
    await press(page, "暂停/结束直播");
    await press(page, "暂停直播");
    await goOn(page);
    await page.getByText("3", { exact: true }).waitFor(soon);
    // The line comes back only during the countdown, so the new start was made while the service
    // still held the earlier connection.
    await program.service("setIngest", { mood: "open" });
    await page.getByText(/^直播中/).waitFor(soon);
    await expect.poll(() => running(program), soon).toBe(1);
  },
);

test(
  "a live that the service has ended is over though its answer is lost",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    await program.service("addFault", { call: "endLive", delay: 60_000 });
    await press(page, "暂停/结束直播");
    await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
    // The fault is used up as soon as the call has arrived, so from here the page is waiting for
    // an answer that is held back.
    await expect.poll(async () => (await program.service("state")).faults, soon).toEqual([]);
    // Ends the live directly, as if the host's request had done its work and only the answer were
    // lost.
    await program.service("endLive", { liveId: await liveOf(program) });
    await expect.poll(() => running(program), soon).toBe(0);
    const ending = page.frameLocator('[aria-label="zdv-ending"]');
    await ending.getByText("直播已结束").waitFor(soon);
    // Leaving the ending screen brings back the page on which the next test makes its live.
    await ending.getByRole("button", { name: "返回" }).click(soon);
  },
);

test(
  "a start whose answer is lost gives the button back, and the open room is his",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    await makeLive(page, "第二场");
    await program.service("addFault", { call: "startLive", delay: 90_000 });
    // Not awaited here: the promise settles only after the click on the next line, so waiting for
    // it now would hang.
    const waited = page.evaluate(waitAfterPress, "继续直播");
    await press(page, "立即开播");
    await expect.poll(async () => (await program.service("state")).faults, soon).toEqual([]);
    await program.service("startLive", { liveId: await liveOf(program) });
    // The answer is held for 90 seconds. A button that is back within 25 can only come from the
    // page giving up by itself.
    expect(await waited).toBeLessThan(25_000);
    await goOn(page);
    await expect.poll(() => running(program), soon).toBe(1);
  },
);

test(
  "who has ended his live leaves the air though the page that he told so is lost",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    await slowly(program, async () => {
      await press(page, "暂停/结束直播");
      await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
      // After one second the request to end is still unanswered, and the page that sent it goes.
      await sleep(SLOW / 4);
      const next = await losePage(program, page);
      await expect.poll(() => running(program), soon).toBe(0);
      await next.frameLocator('[aria-label="zdv-ending"]').getByText("直播已结束").waitFor(soon);
    });
    const { lives } = await program.service("state");
    // Being off the air would also fit a mere pause; the room itself has to be over.
    expect(lives[0]?.roomStatus).toBe(LiveRoomStatus.END);
  },
);
