/*
 * Lets two programs call each other over one service and checks what each host is told, what the
 * viewers of each see, and whose voices they hear. Both hosts are shared by all the tests, which
 * build on each other: the call that the first test opens is still running when the second begins,
 * and is hung up there. From then on each call is made and ended within its test. Viewers see a
 * host's own picture first and his guest's second, so the two sides of a call expect the same
 * colours in opposite order.
 */
import { join } from "node:path";

import sharp from "sharp";
import { expect, test } from "vitest";

import { Resolution } from "#common/streamSettings.ts";

import {
  anna,
  annaAndBert,
  answer,
  bert,
  type Host,
  invite,
  isShown,
  openList,
  untilTold,
  viewersSee,
} from "../callingHosts.ts";
import { near } from "../near.ts";
import { drawPicture, dropFiles, soon } from "../workbenchHost.ts";

const onBusyMachine = { timeout: 600_000 };
const { hosts, media, see, hear } = annaAndBert();

async function hangUp({ page }: Host): Promise<void> {
  await page.getByRole("button", { name: "挂断" }).click(soon);
  await page.getByRole("dialog").getByRole("button", { name: "确定" }).click(soon);
  // Waits only for the panel of the host who hangs up; the other side may take a moment longer.
  await expect.poll(() => page.locator("#linkmicPanel").count(), soon).toBe(0);
}

test(
  "two hosts who call each other at the same moment are in one call",
  async () => {
    const { anna: one, bert: other } = hosts;
    await hosts.service.control("setRinging", { seconds: 600 }); // a busy machine
    // Both hosts are first brought to the button that calls the other, and only then are the two
    // pressed together. Searching in between would pull the presses apart.
    const buttons = await Promise.all(
      [
        [one, bert],
        [other, anna],
      ].map(async ([host, whom]) => {
        const list = await openList(host as Host, "主播连线");
        await list.getByLabel("搜索主播").fill(whom!.name);
        await list.getByRole("button", { name: "搜索" }).click();
        return list.getByRole("listitem").filter({ hasText: whom!.name }).getByRole("button");
      }),
    );
    await Promise.all(buttons.map((button) => button.waitFor(soon)));
    await Promise.all(buttons.map((button) => button.click()));
    const seenOnceAnswered = async () => {
      // on a busy machine one of them rings before the other one's press has got through: he is asked then
      for (const { page } of [one, other]) {
        const accept = page.getByRole("button", { name: "接听" });
        // The button can vanish between the look and the click, when the call is joined by itself.
        // The failed click is dropped, and the next round of the poll looks again.
        if (await accept.isVisible()) await accept.click().catch(() => {});
      }
      return viewersSee(hosts.service, one);
    };
    await expect
      .poll(seenOnceAnswered, { ...soon, interval: 2000 })
      .toEqual([near(anna.colour), near(bert.colour)]);
    await see(other).toEqual([near(bert.colour), near(anna.colour)]);
    // Being in one call is not enough: neither host may have been told of a refusal on the way.
    for (const { page } of [one, other])
      expect(await page.evaluate("told")).not.toContainEqual(expect.stringContaining("拒绝"));

    // the guest fills his half of the host's window, also when the stream gets another size
    const half = async () => {
      // Cuts a piece out of the right half of the panel, well away from its edges. Of a panel 400
      // wide and 600 high it takes 120 by 300 pixels, beginning at 240 from the left and 120 from
      // the top.
      const seen = sharp(await one.page.locator("#linkmicPanel").screenshot());
      const { width, height } = await seen.metadata();
      const middle = { left: Math.round(width * 0.6), top: Math.round(height * 0.2) };
      const size = { width: Math.round(width * 0.3), height: Math.round(height * 0.5) };
      // Written to a buffer first, because sharp takes its statistics from the image it was given
      // and not from the cut.
      const part = await seen.extract({ ...middle, ...size }).toBuffer();
      const { channels } = await sharp(part).stats();
      // Lowest and highest value of each colour channel. Where both are near the guest's colour,
      // no pixel of the piece can be a bar or a gap: a channel of 40 has to give about [40, 40].
      return channels.slice(0, 3).map(({ min, max }) => [min, max].map(Math.round));
    };
    const isFilled = () =>
      expect.poll(half, soon).toEqual(bert.colour.map((part) => near([part, part])));
    await isFilled();
    for (const resolutionType of [
      Resolution.RESOLUTION_1080X1920,
      Resolution.RESOLUTION_720X1280,
    ]) {
      await one.page.evaluate(
        `store.streaming.updateGlobalSetting({ resolutionType: ${resolutionType} })`,
      );
      // Without the pause the check could pass on the picture of the old size, before the new one
      // has come.
      await one.page.waitForTimeout(2000);
      await isFilled();
    }
  },
  onBusyMachine.timeout,
);

test(
  "a host has one microphone, whichever switch he presses, and the other one reads whether he hears him",
  async () => {
    const { anna: one, bert: other } = hosts;
    // The label names what a press would do: "麦克风 静音" while the microphone is open, "麦克风 取消静音"
    // while it is closed. Waiting for a label therefore waits for a state.
    const strip = (name: string) => one.page.getByRole("button", { name, exact: true });
    const isHeard = (name: string) => expect.poll(() => strip(name).count(), soon).toBe(1);
    await strip("麦克风 静音").click(soon);
    await isShown(one, "麦克风已关");
    await untilTold(other, "anna已静音");
    // The viewers of the silenced host still hear his guest; once the call is over they hear
    // nobody.
    await hear(one).toEqual(["bert"]);
    await hangUp(one);
    await isHeard("麦克风 取消静音");
    await untilTold(one, "连麦已结束，您的麦克风仍是关闭的");
    await hear(one).toEqual([]);

    // silent from the beginning of the next call on
    await invite(await openList(one, "主播连线"), "bert");
    await answer(other, "接听");
    await isShown(one, "麦克风已关");
    await other.page.locator("#linkmicPanel [data-muted]").waitFor(soon);
    // This is the switch in the call, not the one in the strip. The strip's label has to follow
    // it, as both stand for the same microphone.
    await one.page.getByRole("button", { name: "麦克风已关" }).click();
    await isHeard("麦克风 静音");
    await untilTold(other, "anna已解除静音");
    await hear(one).toEqual(["anna", "bert"]);
    // what he silences stays so until he opens it himself, whoever hangs up
    await one.page.getByRole("button", { name: "麦克风已开" }).click();
    await isHeard("麦克风 取消静音");
    await hear(one).toEqual(["bert"]);
    // This time the other host hangs up, so that the silence is seen to outlast a call whichever
    // side ends it.
    await hangUp(other);
    await untilTold(one, "连麦已结束，您的麦克风仍是关闭的");
    await hear(one).toEqual([]);
    await strip("麦克风 取消静音").click();
    await hear(one).toEqual(["anna"]);
  },
  onBusyMachine.timeout,
);

test(
  "who takes a call while he prepares another picture leaves his viewers the one that they have",
  async () => {
    const { anna: one, bert: other } = hosts;
    const unfinished = join(media, "unfinished.png");
    await drawPicture(unfinished, [40, 200, 40], 720, 1280);
    // The new picture goes into a scene of its own, and the call comes before that scene has been
    // given to the viewers.
    await other.page.getByText("导播模式", { exact: true }).click();
    await other.page.getByRole("button", { name: "添加场景" }).click();
    await dropFiles(other.page, [unfinished]);
    await other.page.getByText("unfinished.png").waitFor(soon);
    await invite(await openList(one, "主播连线"), "bert");
    await answer(other, "接听");
    // Had the unfinished scene gone out with the call, the first colour would be near [40, 200,
    // 40] instead of the host's own.
    await see(other).toEqual([near(bert.colour), near(anna.colour)]);
    const names = () => other.page.getByText("bert.png").count();
    // Exactly once: the picture on air is neither missing from the page nor listed twice.
    await expect.poll(names, soon).toBe(1);
    await hangUp(other);
  },
  onBusyMachine.timeout,
);
