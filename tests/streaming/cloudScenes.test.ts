import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { afterAll, expect } from "vitest";

import { near } from "../near.ts";
import { RESTARTS, test } from "../program.ts";
import {
  drawPicture,
  dropFiles,
  mediaFolder,
  previewColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const media = mediaFolder();
afterAll(() => rmSync(media, { recursive: true, force: true }));

const names = (page: Page) => page.getByRole("tab").allTextContents();

test(
  "a scene that is kept at the service comes back with its files, in its order and place",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    const [wide, small] = ["wide.png", "small.png"].map((name) => join(media, name));
    await drawPicture(wide!, [200, 40, 40], 720, 1280);
    await drawPicture(small!, [40, 60, 200], 360, 360);
    await dropFiles(page, [wide!]);
    await dropFiles(page, [small!]);
    const heights = [0.05, 0.5, 0.95];
    await expect.poll(() => page.getByTitle("small.png").count(), soon).toBe(1);
    await page.waitForTimeout(1500); // both have their first pictures
    const before = await previewColours(page, heights);

    const [scene = ""] = await names(page);
    await page.getByRole("tab", { name: scene }).click({ button: "right" });
    await page.getByRole("menuitem", { name: "上传场景" }).click();
    await page.getByRole("button", { name: "确认" }).click(soon);
    await page.getByText("2/2个元素上传成功，可在元素同步管理里下载").waitFor(soon);
    await page.getByRole("dialog").getByRole("button").first().click();

    const kept = join(media, "kept");
    mkdirSync(kept);
    rmSync(wide!);
    rmSync(small!);
    await page.getByRole("button", { name: "场景同步" }).click();
    await page.getByRole("button", { name: "下载路径" }).click();
    program.chooseFolder(kept);
    await page.getByRole("button", { name: "选择路径" }).click();
    await expect
      .poll(() => page.getByRole("textbox", { name: "下载路径" }).inputValue(), soon)
      .toBe(kept);
    await page.keyboard.press("Escape");
    await expect // the process that downloads begins some seconds after the program
      .poll(async () => {
        const download = page.getByRole("button", { name: "下载场景" });
        if (await download.isVisible()) await download.click();
        return page.getByRole("button", { name: "同步场景" }).isVisible();
      }, soon)
      .toBe(true);
    await page.getByRole("button", { name: "同步场景" }).click();
    await page.getByText(`${scene}-云端 场景同步已完成`).waitFor(soon);
    expect(await names(page)).toEqual([scene, `${scene}-云端`]);
    await expect.poll(() => previewColours(page, heights), soon).toEqual(before.map(near));
  },
);
