/*
 * Lets two hosts call each other and compares what the viewers of each receive (`see`, `hear`)
 * with what the hosts themselves are told (`isShown`, `untilTold`). Through `service.control` the
 * service is made to ring for long, answer late, punish a host or cut a line. The three tests
 * share `hosts` and depend on their order: the first two leave both hosts on air and in no call,
 * as the next one needs them, and the last kills bert's program.
 */
import { expect, test } from "vitest";

import {
  anna,
  annaAndBert,
  answer,
  bert,
  beginNextLive,
  endLive,
  type Host,
  invite,
  isShown,
  liveOf,
  onNextPage,
  openList,
  untilTold,
} from "../callingHosts.ts";
import { near } from "../near.ts";
import { COVER, soon } from "../workbenchHost.ts";

const onBusyMachine = { timeout: 600_000 };
const { hosts, see, hear } = annaAndBert();

/**
 * The panel may vanish a moment after the call has ended, so its absence is awaited and not read
 * just once.
 */
const hasNoCall = ({ page }: Host) =>
  expect.poll(() => page.locator("#linkmicPanel").count(), soon).toBe(0);

/**
 * This only invites; there is no call until the other side has answered.
 */
const call = async (from: Host, to: Host, tool = "主播连线") =>
  invite(await openList(from, tool), to.name);

const press = ({ page }: Host, name: string) =>
  page.getByRole("button", { name, exact: true }).click(soon);

/**
 * The first button opens a choice and the second makes it. One test below takes these steps
 * singly, to put an invitation between them.
 */
async function pause(host: Host): Promise<void> {
  await press(host, "暂停/结束直播");
  await press(host, "暂停直播");
}

async function goOn(host: Host): Promise<void> {
  await press(host, "继续直播");
  await press(host, "立即开播");
  // This button comes back when the stream runs again, so callers can rely on the host being on
  // air.
  await host.page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
}

test(
  "two hosts call each other: the viewers of both see and hear both, also after a page has died",
  async () => {
    let { anna: one, bert: other } = hosts;
    const { service } = hosts;
    // Ten minutes of ringing outlast the change of page that follows, which would otherwise have
    // to race against the end of the call.
    await service.control("setRinging", { seconds: 600 });
    await call(one, other);
    await isShown(one, "呼叫中");
    await isShown(other, "向你发起连线邀请");
    other = await onNextPage(other);
    // Stored back into `hosts`, or the later tests would act on a page that is gone.
    hosts.bert = other;
    await answer(other, "接听");
    await untilTold(one, "bert已接受");

    // The host's own colour comes first and his guest's second, so the two views mirror each
    // other.
    await see(one).toEqual([near(anna.colour), near(bert.colour)]);
    await see(other).toEqual([near(bert.colour), near(anna.colour)]);
    await hear(one).toEqual(["anna", "bert"]);
    await hear(other).toEqual(["anna", "bert"]);

    // a punished host's viewers have nothing of his guests either, and theirs nothing of him
    const { liveId } = await liveOf(service, one.name);
    await service.control("punish", { liveId, isSilent: true });
    await see(one).toEqual([near(COVER), near(COVER)]);
    await see(other).toEqual([near(bert.colour), near(COVER)]);
    await hear(one).toEqual([]);
    await hear(other).toEqual(["bert"]);
    await service.control("pardon", { liveId });
    // Picture and sound come back with the pardon alone; nobody has to call again.
    await see(one).toEqual([near(anna.colour), near(bert.colour)]);
    await hear(other).toEqual(["anna", "bert"]);

    // Now the page of the caller is replaced in the middle of the call, and bert must be back
    // without a new invitation.
    one = await onNextPage(one);
    hosts.anna = one;
    await isShown(one, "bert");
    await see(one).toEqual([near(anna.colour), near(bert.colour)]);
    // his own sounds are at hand again, too
    await one.page
      .getByRole("button", { name: / 静音$/ })
      .first()
      .waitFor(soon);
    // The name must match exactly, because the buttons awaited just above end in the same word.
    // Muting bert here concerns anna's viewers only; his own still hear both.
    await one.page.getByRole("button", { name: "静音", exact: true }).click();
    await isShown(other, "麦克风已关");
    await hear(one).toEqual(["anna"]);
    await isShown(other, "观众仍能听到您");
    await hear(other).toEqual(["anna", "bert"]);
    // With the first click bert undoes anna's muting of him, and with the second he switches
    // himself off for his own viewers.
    await other.page.getByRole("button", { name: "麦克风已关" }).click();
    await hear(one).toEqual(["anna", "bert"]);
    await other.page.getByRole("button", { name: "麦克风已开" }).click();
    await hear(other).toEqual(["anna"]);

    // who ends his live has hung up
    await endLive(other);
    await untilTold(one, "bert已挂断");
    await untilTold(other, "连麦已结束");
    // With no guest left, both places show anna's own colour.
    await see(one).toEqual([near(anna.colour), near(anna.colour)]);
    // The old live is over for good, so bert needs a new one before the next test can call him.
    await beginNextLive(other);
    for (const host of [one, other]) await hasNoCall(host);
  },
  onBusyMachine.timeout,
);

test(
  "who has left the air is in no call, whatever the service answers late and though his line to the rooms is broken",
  async () => {
    const { anna: one, bert: other, service } = hosts;
    // the service is still making the contest to which he has invited another host
    const list = await openList(one, "主播PK");
    // The choice is opened beforehand, so that leaving takes one click right after the invitation,
    // well within the 8 seconds for which `createPk` is held back.
    await press(one, "暂停/结束直播");
    await one.page.getByRole("button", { name: "暂停直播", exact: true }).waitFor(soon);
    await service.control("addFault", { call: "createPk", delay: 8000 });
    await invite(list, other.name);
    await press(one, "暂停直播");
    const isGivenUp = async () =>
      (await service.control("calls", {})).some(({ call: name }) => name === "endPkGame");
    // Only when the late contest has been ended again does the missing button prove that bert is
    // not rung.
    await expect.poll(isGivenUp, soon).toBe(true);
    expect(await other.page.getByRole("button", { name: "接听" }).count()).toBe(0);
    await goOn(one);

    // who rings when he leaves need not wait
    await call(one, other);
    await isShown(other, "向你发起连线邀请");
    await pause(other);
    // Anna reads the same as if bert had declined by hand.
    await untilTold(one, "bert已拒绝");
    await goOn(other);

    const contests = await openList(one, "多人PK");
    await contests.getByRole("listitem").filter({ hasText: "bert" }).getByRole("button").click();
    await answer(other, "接听");
    await see(other).toEqual([near(bert.colour), near(anna.colour)]);
    // The line is cut before the pause and mended after it, so the whole of leaving happens
    // without it, and bert must learn of it all the same.
    await service.control("cutRoomLine", { name: "anna", isCut: true });
    await pause(one);
    await service.control("cutRoomLine", { name: "anna", isCut: false });
    await untilTold(other, "anna已挂断");
    await see(other).toEqual([near(bert.colour), near(bert.colour)]);
    await goOn(one);
    for (const host of [one, other]) await hasNoCall(host);
  },
  onBusyMachine.timeout,
);

test(
  "both sides are told why there is no call, who has won a contest, and that a program has died",
  async () => {
    const { anna: one, bert: other, service } = hosts;
    const letCall = (may: boolean) =>
      other.page.evaluate(`store.streaming.updateGlobalSetting({ allowedIncomingCall: ${may} })`);
    await letCall(false);
    // Bert's side declines without being asked, and each host gets his own message; further down
    // he refuses by hand and anna reads the same words.
    await call(one, other);
    await untilTold(other, "您已设置不允许连麦，请去直播间设置里修改");
    await untilTold(one, "bert已拒绝");
    await letCall(true);
    await call(one, other);
    await answer(other, "拒绝");
    await untilTold(one, "bert已拒绝");

    // what covers a punished host's picture covers neither the call nor the contest's result
    const { liveId } = await liveOf(service, other.name);
    await service.control("punish", { liveId, seconds: 3600 });
    const reasons = other.page.getByRole("dialog").filter({ hasText: "本场直播已被黑屏处理" });
    await reasons.getByRole("button", { name: "关闭" }).click(soon);
    // Set before the invitation, so that the contest which follows has these times and its result
    // comes soon.
    await service.control("setContestTimes", { preparing: 2, running: 15 });
    await call(one, other, "主播PK");
    await answer(other, "接听");
    const raise = () => service.control("raiseScore", { name: "bert", by: 700 });
    // scores and results stay for seconds only
    const seen = Promise.all([
      ...[one, other].map((host) => isShown(host, "700")),
      isShown(one, "很遗憾！本轮我方惜败"),
      isShown(other, "恭喜！本轮我方获胜"),
    ]);
    // A failed call gives undefined and is tried again, as scores may not count before the contest
    // runs. The first success ends the poll, and bert wins by 700 to nothing.
    await expect.poll(() => raise().catch(() => undefined), soon).toBeDefined();
    await seen;

    // A killed process cannot hang up, so anna has to learn of the end without any word from it.
    await other.program.end("SIGKILL");
    await untilTold(one, "bert已挂断");
    await see(one).toEqual([near(anna.colour), near(anna.colour)]);
    await hasNoCall(one);
  },
  onBusyMachine.timeout,
);
