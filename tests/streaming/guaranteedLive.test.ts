/*
 * Takes a live made with guaranteed set on air, tears one of its streams, and follows the
 * service's list of pushes until a single plain stream runs. The mood set at the service decides
 * the way there: with "open" the program gets through by itself, with "full" the new push fails
 * and the host has to press a button. The second run continues in the page that the first has
 * signed in, with the live that the first has planned.
 */
import { join } from "node:path";

import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "../program.ts";
import { drawPicture, dropFiles, mediaFolder, signedIn, soon } from "../workbenchHost.ts";

const media = mediaFolder();
/** The next one is planned before the last one ends: else the host would be offered to make one. */
let planned: string | undefined;

test.for([
  ["goes on as one plain stream", "open"],
  ["offers the way back when that stream fails, too", "full"],
] as const)(
  "a guaranteed live whose lines do not fit together %s",
  { timeout: 2 * RESTARTS },
  async ([, mood], { program }) => {
    const picture = join(media, "picture.png");
    await drawPicture(picture, [40, 160, 90], 720, 1280);
    const isFirst = mood === "open";
    if (isFirst) await program.window(WindowType.LOGIN); // the service runs, and has the account
    const { name } = program.account;
    const plan = async () =>
      (await program.service("createLive", { name, title: "重保", guaranteed: true })).id;
    const id = planned ?? (await plan());
    const page = isFirst ? await signedIn(program) : await program.window(WindowType.STREAMING);
    if (isFirst) await dropFiles(page, [picture]);
    await page.getByRole("button", { name: "选择场次" }).click(soon);
    const lives = page.frameLocator("[aria-label=live-selector]");
    // The last live on offer has to be the one planned for this run, because the pushes below are
    // counted by its id.
    await lives.getByRole("button", { name: "选择", exact: true }).last().click(soon);

    const dialog = (text: string) => page.getByRole("dialog").filter({ hasText: text });
    const understand = (text: string) =>
      dialog(text).getByRole("button", { name: "我知道了" }).click(soon);
    // told when the live is chosen, and again when it begins
    await understand("当前为 主路 推流");
    await page.getByRole("button", { name: "立即开播", exact: true }).click(soon);
    await understand("当前为 主路 推流");
    const pushes = async () =>
      (await program.service("state")).pushes.filter((one) => one.liveId === id);
    // A push without an end time is still running.
    const running = async () => (await pushes()).filter(({ until }) => !until).length;
    await expect.poll(running, soon).toBe(1);
    await page.getByText("重保场次: 主路").waitFor(soon);

    // Counted before the stream is torn, so that a higher number afterwards proves a new push; the
    // running count alone could still be the old one.
    const before = (await pushes()).length;
    // Set before the tearing, so that the push which follows already meets this mood.
    await program.service("setIngest", { mood });
    await program.service("tearHotStream", { liveId: id, type: "1" });
    if (isFirst) await understand("已自动断开主/备路并重新推一路无热备能力的流");
    else {
      const failed = dialog("重保降级后推流失败，请尽快联系平台");
      await failed.waitFor(soon);
      // Opened again before the button is pressed, or the new attempt would fail like the last.
      await program.service("setIngest", { mood: "open" });
      await failed.getByRole("button", { name: "重新推流" }).click(soon);
    }
    await expect.poll(async () => (await pushes()).length, soon).toBeGreaterThan(before);
    await expect.poll(running, soon).toBe(1);
    await expect.poll(() => page.getByText("重保场次").count(), soon).toBe(0);

    planned = await plan();
    await program.service("endLive", { liveId: id });
    await dialog("由于直播间已关闭").getByRole("button", { name: "结束直播" }).click(soon);
    const ending = page.frameLocator("[aria-label=zdv-ending]");
    // Leads back from the ending page, so that the next run can choose its live in the same
    // window.
    await ending.getByRole("button", { name: "返回" }).click(soon);
  },
);
