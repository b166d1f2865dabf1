/*
 * Runs one host's program against a service whose guests behave as they are told, and checks
 * calls, contests and a viewer's call from the host's side. The hooks start the service and the
 * host once for all the tests, which therefore depend on their order. The shared variables change
 * on the way: the first test removes its guest, the second adds the one whom the third and fourth
 * go on using, and the third replaces the host after a restart. Each test ends its calls, so that
 * the next can begin one.
 */
import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";

import { WindowType } from "#common/windowType.ts";

import {
  answer,
  comeBack,
  goOnAir,
  type Host,
  invite,
  isShown,
  liveOf,
  onNextPage,
  openList,
  TOOLS,
  untilTold,
} from "../callingHosts.ts";
import { near } from "../near.ts";
import { RESTARTS } from "../program.ts";
import { type RunningService, startService } from "../serviceControl.ts";
import { clickInNotice, mediaFolder, soon } from "../workbenchHost.ts";

const onBusyMachine = 400_000;
const media = mediaFolder();
let service: RunningService;
let anna: Host;
/** Of the service: one who answers as he is told to. */
let guest: { name: string; nick: string };

beforeAll(async () => {
  service = await startService();
  await service.control("setContestTimes", { preparing: 2, running: 30 });
  anna = await goOnAir(service, { name: "anna", colour: [200, 40, 40], tone: 600 }, media);
  guest = await service.control("addGuest", {});
}, onBusyMachine);

afterAll(async () => {
  // If the start failed, either may be undefined, hence the question marks. The program goes
  // first, while the service that it talks to still runs.
  await anna?.program.stop();
  await service?.stop();
}, RESTARTS);

/**
 * A function rather than a kept locator, because a test puts another host into the variable: a
 * locator made earlier would still belong to the page that is gone.
 */
const panel = () => anna.page.locator("#linkmicPanel");
const preview = () => anna.page.locator("#previewContainer").boundingBox();
/** His picture is there, with his name on it. */
const isSeen = (nick: string) =>
  panel().getByRole("listitem").filter({ hasText: nick, hasNotText: "呼叫中" }).waitFor(soon);
const callGuest = async () => invite(await openList(anna, "主播连线"), guest.nick);
const isCalled = () => service.control("guestCalls", { guest: guest.name, host: "anna" });

/**
 * Presses and confirms, but does not wait for the panel to go; callers that need the end of the
 * call check for it themselves.
 */
async function hangUp(): Promise<void> {
  await panel().getByRole("button", { name: "挂断" }).last().click();
  await anna.page.getByRole("button", { name: "确定" }).click();
}

/** Behind the first of the service's guests. */
const GUESTS_WALL = [109, 143, 134];

async function colourAtEdge(page: Page): Promise<number[]> {
  // A single pixel near the left edge. Without its alpha channel it comes out as three numbers,
  // which can be compared with a colour.
  const place = { left: 12, top: 250, width: 1, height: 1 };
  const picture = sharp(await page.screenshot()).extract(place);
  return [...(await picture.removeAlpha().raw().toBuffer())];
}

/** Widths of the films that play over the page; one that has stuck plays again. */
const noteFilms = `
  const widths = new Map();
  Object.defineProperty(globalThis, "films", { get: () => [...widths.values()] });
  addEventListener("playing", ({ target }) => target.src && widths.set(target, target.videoWidth), true)`;

test(
  "however a call ends, the host is told and nothing of it stays",
  async () => {
    const { nick, name } = guest;
    // What the host is told, and what brings it about. The order matters, since ringing time and
    // manner stay at the service until a later entry sets them anew.
    const ends: [told: string, act: () => Promise<unknown>][] = [
      [
        `${nick}已拒绝`,
        async () => {
          await service.control("setGuestManner", { guest: name, manner: "refuse" });
          await callGuest();
        },
      ],
      [
        `${nick}对方未响应，已自动挂断`,
        async () => {
          // The short ringing also serves the next entry, in which the guest calls and the host
          // lets it ring until it runs out.
          await service.control("setRinging", { seconds: 2 });
          await service.control("setGuestManner", { guest: name, manner: "silent" });
          await callGuest();
        },
      ],
      ["长时间未响应，已拒绝邀请", isCalled],
      [
        `${nick}已挂断`,
        async () => {
          // Long enough again that the guest's hanging up, and not the end of the ringing,
          // finishes this call.
          await service.control("setRinging", { seconds: 60 });
          await isCalled();
          // The guest may hang up only after the host has been asked, otherwise there would be no
          // ringing call to break off.
          await isShown(anna, "向你发起连线邀请");
          await service.control("hangUpGuest", { guest: name });
        },
      ],
      [
        "连麦已结束",
        async () => {
          await service.control("setGuestManner", { guest: name, manner: "accept" });
          await callGuest();
          await isSeen(nick);
          await hangUp();
        },
      ],
      [
        `${nick}已挂断`,
        async () => {
          await isCalled();
          await answer(anna, "接听");
          await isSeen(nick);
          // The guest vanishes in the middle of a call, and the host is told the same as when one
          // hangs up. The next test has to add a new guest for this reason.
          await service.control("removeGuest", { guest: name });
        },
      ],
    ];
    for (const [told, act] of ends) {
      // The preview's box before the call, to compare with afterwards: it must return to the same
      // place and size, not merely lose the panel.
      const before = await preview();
      await act();
      await untilTold(anna, told);
      await expect.poll(() => panel().count(), soon).toBe(0);
      await expect.poll(preview, soon).toEqual(before);
    }
  },
  onBusyMachine,
);

test(
  "a contest with whom chance brings, over the relay: raised scores are seen, and the service's clock ends it",
  async () => {
    guest = await service.control("addGuest", {});
    await service.control("useRelay", { always: true });
    const list = await openList(anna, "主播PK");
    await list.getByRole("button", { name: "发起随机PK" }).click();
    await isSeen(guest.nick);
    // The first of these calls already ends the forced use of the relay. Its answer is a number,
    // and the test goes on once that is above 100.
    await expect
      .poll(() => service.control("useRelay", { always: false }), soon)
      .toBeGreaterThan(100);
    // A refused call becomes "later" and is tried again after 300 ms. The first one that succeeds
    // ends the poll, so the score is raised only once and the panel must show exactly 5,000.
    await expect
      .poll(() => service.control("raiseScore", { name: "anna", by: 5000 }).catch(() => "later"), {
        ...soon,
        interval: 300,
      })
      .not.toBe("later");
    await panel().getByText("5,000").waitFor(soon);
    await clickInNotice(anna.page, "恭喜！本轮我方获胜", "我知道了");
    await panel().getByText("已结束").waitFor();
    await hangUp();
    await untilTold(anna, "连麦已结束");
  },
  onBusyMachine,
);

test(
  "a host whose program dies in a contest of several is asked whether to go on, and finds his guest again",
  async () => {
    const list = await openList(anna, "多人PK");
    await list.getByRole("listitem").filter({ hasText: guest.nick }).getByRole("button").click();
    await isSeen(guest.nick);

    // Killed outright, so the program has no chance to end the contest in an orderly way before it
    // goes.
    await anna.program.end("SIGKILL");
    // The new host replaces the old one in the shared variable, so that the panel, the later tests
    // and the closing hook all use the program that runs now.
    anna = await comeBack(anna);
    await isShown(anna, "检测到有未结束的多人PK连麦，要继续连麦么？");
    await anna.page.getByRole("button", { name: "重新连接" }).click();
    await isSeen(guest.nick);

    // Has to be in the page before the contest starts, as it notes films only from then on. It
    // listens in the capture phase because "playing" does not bubble, and passes over elements
    // without a src, such as those that show a live stream. A film that starts twice in one
    // element counts once.
    await anna.page.evaluate(noteFilms);
    await panel().getByRole("button", { name: "开始PK" }).click();
    await clickInNotice(anna.page, "", "我知道了");
    // Exactly one film has played, 360 pixels wide; a second one would make the list longer.
    await expect.poll(() => anna.page.evaluate("films")).toEqual([360]);
    // the next one can begin
    await expect.poll(() => panel().getByText("连线中").count(), soon).toBe(1);

    await panel().getByRole("button", { name: "投屏" }).click();
    // The window is asked for anew each time, so the same check also works after the host's page
    // has been replaced.
    const projectedColour = async () =>
      colourAtEdge(await anna.program.window(WindowType.PROJECTION_DISPLAY, soon.timeout));
    await expect.poll(projectedColour, soon).toEqual(near(GUESTS_WALL));
    // also with the page that comes after a lost one
    anna = await onNextPage(anna);
    await isSeen(guest.nick);
    await expect.poll(projectedColour, soon).toEqual(near(GUESTS_WALL));
    await hangUp();
    await expect.poll(() => anna.program.isOpen(WindowType.PROJECTION_DISPLAY), soon).toBe(false);
  },
  onBusyMachine,
);

test(
  "each guest of a contest gets a seat of his own, and who leaves keeps it until the contest is over",
  async () => {
    const other = await service.control("addGuest", {});
    await service.control("setContestTimes", { preparing: 2, running: 10 });
    // One after the other: the second is called only when the first one's picture is there.
    for (const { nick } of [guest, other]) {
      const list = await openList(anna, "多人PK");
      await list.getByRole("listitem").filter({ hasText: nick }).getByRole("button").click();
      await isSeen(nick);
    }
    // Looked at again after the second has joined, who must not have taken the first one's seat.
    await isSeen(guest.nick);
    await panel().getByRole("button", { name: "开始PK" }).click();
    await panel().getByText("PK进行中").waitFor(soon);
    await service.control("hangUpGuest", { guest: other.name });
    await panel().getByText("断开连接").waitFor(soon);
    await clickInNotice(anna.page, "", "我知道了");
    // The second button of this kind, so at least two seats are free: the one of the guest who
    // left can be given away again.
    await panel().getByRole("button", { name: "邀请PK" }).nth(1).waitFor(soon);
    await isSeen(guest.nick);
    expect(await panel().getByText(other.nick).count()).toBe(0);
    await hangUp();
  },
  onBusyMachine,
);

test(
  "a viewer who wants to talk is marked at the host's tool until he does",
  async () => {
    const { liveId } = await liveOf(service, "anna");
    const fan = () =>
      anna.page.frameLocator(`[aria-label=${TOOLS}]`).getByRole("button", { name: "粉丝连麦" });
    const { userNick } = await service.control("fanAsks", { liveId, reason: "想问问釉色" });
    // The button's text ends in 1 while the viewer waits. Once he talks it must be the bare label
    // again, without a number.
    await expect.poll(() => fan().innerText(), soon).toMatch(/1$/);
    const list = await openList(anna, "粉丝连麦");
    await list.getByRole("listitem").filter({ hasText: userNick }).getByRole("button").click(soon);
    await isSeen(userNick);
    await expect.poll(() => fan().innerText(), soon).toBe("粉丝连麦");
    await hangUp();
  },
  onBusyMachine,
);
