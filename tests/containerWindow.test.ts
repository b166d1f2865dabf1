/*
 * Runs the whole program with the workbench inside a container window. The wish for such a window
 * goes into the configuration file and into the start settings before the program begins. A red
 * picture is then dropped on the page, the preview is polled for its colour, and the stream goes
 * live. Last, a click on the close button has to bring up a refusal while the container window
 * stays open.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { expect, test } from "vitest";

import { settingVariable } from "#common/settingVariable.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { Program } from "./program.ts";
import {
  brings,
  dropFiles,
  drawPicture,
  makeLive,
  mediaFolder,
  previewColours,
  signedIn,
  soon,
} from "./workbenchHost.ts";

const media = mediaFolder();

test(
  "a workbench that a container window carries shows its picture, and is not closed on air",
  { timeout: 400_000 },
  async () => {
    const program = new Program();
    try {
      // The program has not run yet, so its folder may be missing, and the write below would fail
      // without it.
      mkdirSync(program.folders.userData, { recursive: true });
      const wishes = { [StoreKey.USE_STREAMING_CONTAINER_WINDOW]: true };
      writeFileSync(join(program.folders.userData, "config.json"), JSON.stringify(wishes));
      await program.start({ [settingVariable("containerWindow")]: "1" });
      const page = await signedIn(program);
      await program.window(WindowType.STREAMING_CONTAINER);
      const picture = join(media, "picture.png");
      await drawPicture(picture, [200, 40, 40], 720, 1280);
      await dropFiles(page, [picture]);
      // Without a sample the colour counts as black, which fails red > 150, so the polling goes
      // on. The limits are loose around the drawn [200, 40, 40].
      const isRed = async () => {
        const [[red, green, blue] = [0, 0, 0]] = await previewColours(page, [0.5]);
        return red > 150 && green < 90 && blue < 90;
      };
      await expect.poll(isRed, soon).toBe(true);
      await makeLive(page);
      await page.getByRole("button", { name: "立即开播" }).click(soon);
      await page.getByText("直播中").waitFor(soon);
      const close = page.getByRole("button", { name: "关闭" }).first();
      await brings(page, () => close.click(soon), "请先结束推流，再关闭页面");
      expect(program.isOpen(WindowType.STREAMING_CONTAINER)).toBe(true);
    } finally {
      await program.stop();
    }
  },
);
