/*
 * Sends a scene to the service, deletes its local files and brings it back, comparing the colours
 * in the preview and the order of the tabs. The second test needs the three scenes and the
 * download folder that the first one leaves. It makes the service slow, cut off or half answering,
 * and clears such a fault before the next step, so that a stopped or failed transfer is followed
 * by one that has to work.
 */
import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { near } from "../near.ts";
import { RESTARTS, test } from "../program.ts";
import {
  brings,
  type Colour,
  drawPicture,
  dropFiles,
  mediaFolder,
  previewColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

/**
 * Holds the two source pictures and, beneath them, the folder for downloads, so that deleting the
 * former leaves the latter alone.
 */
const media = mediaFolder();
const kept = join(media, "kept");

/** Where the service keeps what hosts upload. */
const STORAGE = "/ovlivestudio-public/OVLiveStudio/defaultOss/";
const RED: Colour = [200, 40, 40];
const BLUE: Colour = [40, 60, 200];
/**
 * The red picture fills the height and the small blue one lies in its middle, so these three
 * shares of the height read red, blue, red. A lost file, a wrong place or a wrong order changes at
 * least one of them.
 */
const heights = [0.05, 0.5, 0.95];

const names = (page: Page) => page.getByRole("tab").allTextContents();
const shows = (page: Page) =>
  expect.poll(() => previewColours(page, heights), soon).toEqual([RED, BLUE, RED].map(near));

async function upload(page: Page, scene: string): Promise<void> {
  // An exact name is needed, since the names of later scenes begin with that of the first, such as
  // "X", "X1" and "X-云端".
  await page.getByRole("tab", { name: scene, exact: true }).click({ button: "right" });
  await page.getByRole("menuitem", { name: "上传场景" }).click();
}

/**
 * The caller passes the name that the restored scene will get, not the one it was uploaded under,
 * because the message names the new one.
 */
async function restore(page: Page, scene: string): Promise<void> {
  const sync = page.getByRole("button", { name: "同步场景" });
  await brings(page, () => sync.click(soon), `${scene} 场景同步已完成`);
}

test(
  "a scene that is kept at the service comes back with its files, in its order and place",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    const [wide, small] = ["wide.png", "small.png"].map((name) => join(media, name));
    await drawPicture(wide!, RED, 720, 1280);
    await drawPicture(small!, BLUE, 360, 360);
    // Dropped one after the other, since the later picture comes to lie on top; the other way
    // round red would hide blue.
    await dropFiles(page, [wide!]);
    await dropFiles(page, [small!]);
    await page.getByText("small.png", { exact: true }).click({ ...soon, button: "right" });
    // The group makes a third element beside the two pictures, hence "3/3" in the message below.
    await page.getByRole("menuitem", { name: "分组" }).hover();
    await page.getByRole("menuitem", { name: "新建分组" }).click();
    await page.getByRole("dialog").getByRole("button", { name: "确定" }).click();
    await shows(page);

    const [scene = ""] = await names(page);
    await page.getByRole("button", { name: "添加场景" }).click(); // the host may be at work on another one
    await expect.poll(() => names(page), soon).toHaveLength(2);
    await upload(page, scene);
    // With this box ticked the question does not come again, and the uploads of the second test go
    // on without confirming.
    await page.getByText("不再提示").click(soon);
    await page.getByRole("button", { name: "确认" }).click(soon);
    await page.getByText("3/3个元素上传成功，可在元素同步管理里下载").waitFor(soon);
    await page.getByRole("dialog").getByRole("button").first().click();

    mkdirSync(kept);
    // With the originals gone, the restored scene can get its colours only from what was
    // downloaded.
    rmSync(wide!);
    rmSync(small!);
    await page.getByRole("button", { name: "场景同步" }).click();
    await page.getByRole("button", { name: "下载路径" }).click();
    // The answer to the folder dialog has to be ready before the click that opens it.
    program.chooseFolder(kept);
    await page.getByRole("button", { name: "选择路径" }).click();
    await expect
      .poll(() => page.getByRole("textbox", { name: "下载路径" }).inputValue(), soon)
      .toBe(kept);
    await page.keyboard.press("Escape");
    await expect // the process that downloads begins some seconds after the program
      .poll(async () => {
        // Clicked at each try for as long as it is offered; the wait ends when the button for
        // restoring takes its place.
        const download = page.getByRole("button", { name: "下载场景" });
        if (await download.isVisible()) await download.click();
        return page.getByRole("button", { name: "同步场景" }).isVisible();
      }, soon)
      .toBe(true);
    await restore(page, `${scene}-云端`);
    expect(await names(page)).toEqual([scene, `${scene}1`, `${scene}-云端`]);
    await shows(page);
  },
);

test(
  "an upload and a download that are stopped or lose the network say so, and work the next time",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await program.window(WindowType.STREAMING);
    const [scene = "", other = "", restored = ""] = await names(page);
    const dialog = page.getByRole("dialog");
    // A minute's delay keeps the upload going long enough to be cancelled, and nine times cover
    // several requests.
    await program.service("addFault", { path: STORAGE, delay: 60_000, times: 9 });
    await upload(page, restored);
    await page.getByText("个元素正在上传，如关闭弹窗将自动取消上传").waitFor(soon);
    await brings(page, () => dialog.getByRole("button").first().click(), "上传已取消");
    await program.service("clearFaults");

    // The path "/" and the huge number of times let repeated attempts fail as well, so the program
    // has to give up and say so.
    await program.service("addFault", { path: "/", answer: "CUT", times: 1e6 });
    await upload(page, restored);
    await page.getByText("上传失败，请重试").waitFor(soon);
    await program.service("clearFaults");

    // Files from the first test would leave nothing to download, and the faults would meet no
    // request.
    rmSync(kept, { recursive: true });
    mkdirSync(kept);
    await page.getByRole("button", { name: "场景同步" }).click();
    await program.service("addFault", { path: STORAGE, delay: 60_000, times: 9 });
    await page.getByRole("button", { name: "下载场景" }).click(soon);
    const stop = page.getByRole("button", { name: "终止下载" });
    await brings(page, () => stop.click(soon), "下载已取消");
    await program.service("clearFaults");

    // half of each file comes, and the rest after a while
    await program.service("addFault", { path: STORAGE, answer: "HALF", times: 2 });
    await expect
      .poll(async () => {
        const download = page.getByRole("button", { name: "下载场景" });
        if (await download.isVisible()) await download.click();
        return page.getByRole("button", { name: "同步场景" }).isVisible();
      }, soon)
      .toBe(true);
    // The scene "-云端" from the first test is still there, so this one gets a 1 after its name.
    await restore(page, `${scene}-云端1`);
    expect(await names(page)).toEqual([scene, other, restored, `${scene}-云端1`]);
    await shows(page);
  },
);
