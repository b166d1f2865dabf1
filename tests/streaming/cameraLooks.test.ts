import { rmSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, expect } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { test } from "../program.ts";
import { mediaFolder, signedIn, soon } from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";
const media = mediaFolder();
afterAll(() => rmSync(media, { recursive: true, force: true }));

/** The preview's pixels, small: the mean difference of red and blue, and how much two halves differ. */
async function coloursOf(workbench: Page): Promise<number> {
  const path = join(media, "preview.png");
  await workbench.locator("#previewContainer").screenshot({ path });
  const picture = sharp(path).removeAlpha().resize(32, 32, { fit: "cover" });
  const data = await picture.raw().toBuffer();
  let sum = 0;
  for (let i = 0; i < data.length; i += 3) sum += Math.abs((data[i] ?? 0) - (data[i + 2] ?? 0));
  return sum / (data.length / 3);
}

test("a host without a camera sees somebody, gives her a look from the service, and takes it off", async ({
  program,
}) => {
  const workbench = await signedIn(program);
  await workbench.getByRole("button", { name: "添加元素" }).click();
  const chooser = await program.window(WindowType.CREATE_SOURCE);
  await chooser.getByRole("button", { name: "摄像头", exact: true }).click(soon);
  const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
  await expect.poll(() => coloursOf(workbench), soon).toBeGreaterThan(15);

  await editor.getByRole("tab", { name: "滤镜设置" }).click(soon);
  await editor.getByRole("switch", { name: "开启滤镜" }).click();
  const look = editor.getByRole("button", { name: "黑白" });
  // its table of colours is fetched first
  await look.getByRole("button", { name: "下载" }).waitFor({ ...soon, state: "detached" });
  await look.click();
  await expect.poll(() => coloursOf(workbench), soon).toBeLessThan(4);
  const strength = editor.getByRole("textbox", { name: "强度" });
  await strength.fill("0");
  await strength.blur();
  await expect.poll(() => coloursOf(workbench), soon).toBeGreaterThan(15);
}, 240_000);
