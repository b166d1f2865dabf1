import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { BRIDGE_EVENT } from "#gateway/protocol/hostedPage.ts";

import { near } from "./near.ts";
import { type Program, test } from "./program.ts";
import {
  type Colour,
  dropFiles,
  drawPicture,
  losePage,
  makeLive,
  mediaFolder,
  receivedColours,
  signedIn,
  soon,
} from "./workbenchHost.ts";

const media = mediaFolder();
const GREEN: Colour = [40, 120, 60];

/** The page of the service in whichever window shows that address. */
async function hosted(program: Program, path: string) {
  await expect
    .poll(
      () =>
        program.pages.flatMap((page) => page.frames()).some((frame) => frame.url().includes(path)),
      soon,
    )
    .toBe(true);
  const page = program.pages
    .flatMap((each) => each.frames())
    .find((frame) => frame.url().includes(path))!;
  await page.waitForLoadState("load"); // without its style it shows what is hidden
  return page;
}

test(
  "pages of the service talk with each other, and one of them brings a game into the live",
  { timeout: 500_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const picture = join(media, "picture.png");
    await drawPicture(picture, GREEN, 720, 1280);
    await dropFiles(page, [picture]);
    await makeLive(page);

    await page.getByRole("button", { name: "直播商品" }).click(soon);
    const list = await hosted(program, "ovra-commodity-list");
    const host = await program.shellOf(page);
    const open = (url: string) =>
      host.evaluate(
        ({ post }, [channel, type, address]) =>
          post(channel, { type, mountData: { url: address, innerInfo: { title: "页面" } } }),
        [IpcChannel.OPEN_WINDOW, WindowType.IFRAME_MODAL, url] as const,
      );
    await list.getByRole("button", { name: "上架商品" }).click(soon);
    const selector = await hosted(program, "ovra-commodity-selector");
    await selector.getByLabel("龙泉花瓶").check(soon);
    await list
      .getByRole("listitem")
      .filter({ hasText: "龙泉花瓶" })
      .getByText("¥168")
      .waitFor(soon);
    await selector.getByRole("button", { name: "完成" }).click();
    await expect.poll(() => selector.page().isClosed(), soon).toBe(true);

    await page.getByRole("button", { name: "立即开播" }).click(soon);
    await page.getByRole("button", { name: "结束直播" }).waitFor(soon);
    // viewers see the goods in the corner, and the host beside them
    const shows = (corner: Colour) =>
      expect
        .poll(
          async () => [
            ...(await receivedColours(program, [0.97], "main", 0.8)),
            ...(await receivedColours(program, [0.5], "main")),
          ],
          soon,
        )
        .toEqual([near(corner), near(GREEN)]);
    await list.getByRole("button", { name: "讲解" }).click(soon);
    await page.getByText("直播讲解录制中").waitFor(soon);
    await shows([255, 250, 244]);
    await list.getByRole("button", { name: "结束讲解" }).click(soon);
    await list.getByRole("button", { name: "讲解", exact: true }).waitFor(soon);
    await shows(GREEN);
    await open(`${new URL(list.url()).origin}/app/mqv/live-game/index.html`);
    const game = await hosted(program, "live-game");
    const folder = join(media, "games");
    mkdirSync(folder);
    await game.getByRole("button", { name: "下载" }).click(soon);
    program.chooseFolder(folder);
    await game.getByText("已下载").waitFor(soon);

    // a page may name no other program, and no shell reads what it says
    const trace = join(media, "started");
    writeFileSync(join(media, "other"), `#!/bin/sh\ntouch "${trace}"\n`, { mode: 0o755 });
    const status = game.getByRole("status");
    for (const [filePath, appName, command] of [
      [media, "other", ""],
      [folder, "../other", ""],
      [`${folder}/..`, "other", ""],
      ["/bin", "sh", `-c 'touch ${trace}'`],
      [folder, `bubbles; touch ${trace}`, ""],
    ] as const) {
      const extra = { filePath, appName, command, token: "", heartbeatInterval: 1000 };
      await status.evaluate(
        (line, data) => {
          line.textContent = "";
          parent.postMessage(data, "*");
        },
        { event: BRIDGE_EVENT, data: { method: "StartISV", data: { source: "game", extra } } },
      );
      await game.getByText("检测到您的游戏已被删除，请重新下载").waitFor(soon);
    }
    expect(existsSync(trace)).toBe(false);
    await game.getByRole("button", { name: "开始" }).click();
    await game.getByText("运行中").waitFor(soon);
    const element = page.getByText("弹幕互动游戏");
    await element.waitFor(soon);
    // the green picture lies beneath it
    const isCovered = async () => {
      const [[red, green] = [0, 0]] = await receivedColours(program, [0.5]);
      return Math.abs(green - 120) > 30 || Math.abs(red - 40) > 30;
    };
    await expect.poll(isCovered, soon).toBe(true);
    await page.screenshot({ path: "test-results/game.png" });

    // it goes on without the page that has started it
    const next = await losePage(program, page);
    const told = (await hosted(program, "live-game")).getByRole("status");
    const row = next.locator("[data-source]", { hasText: "弹幕互动游戏" });
    await row.click(soon);
    await row.getByRole("button", { name: "解锁" }).click(soon); // else it stays
    await next.keyboard.press("Delete");
    await told.getByText("已下载").waitFor(soon);
  },
);
