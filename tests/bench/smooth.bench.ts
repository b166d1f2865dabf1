import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import type { Page } from "playwright-core";
import { beforeAll } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { drawPicture, dropFiles, makeLive, mediaFolder, signedIn, soon } from "../workbenchHost.ts";
import { hold } from "./figure.ts";

const MINUTE = 60_000;
const media = mediaFolder();
const picture = join(media, "picture.png");

beforeAll(() => drawPicture(picture, [224, 32, 32], 400, 300));

test("smooth on air", async ({ program }) => {
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await (await program.window(WindowType.SOURCE_EDIT, soon.timeout)).close();
  await dropFiles(page, [picture]);
  await makeLive(page);
  await page.getByRole("button", { name: "添加场景" }).click();
  await page.getByRole("tab", { name: "新场景", exact: true }).click();
  await page.getByRole("button", { name: "立即开播" }).click();
  const anyway = page.getByRole("button", { name: "继续直播" }); // a small camera is asked about
  const onAir = page.getByRole("button", { name: "暂停/结束直播" });
  await anyway.or(onAir).first().waitFor(soon);
  if (await anyway.isVisible()) await anyway.click();
  await onAir.waitFor(soon);
  await sleep(3000);

  await page.evaluate(() => {
    const tasks: number[] = [];
    new PerformanceObserver((list) => {
      tasks.push(...list.getEntries().map(({ duration }) => duration));
    }).observe({ type: "longtask" });
    Object.assign(globalThis, { tasks });
  });
  const end = Date.now() + MINUTE;
  while (Date.now() < end) await work(page);
  const tasks = await page.evaluate<number[]>("tasks");
  hold({
    name: "smooth on air",
    value: Math.max(0, ...tasks),
    bound: 50,
    unit: `ms of the longest task in a minute of dragging, typing and changing scenes; ${tasks.length} above 50`,
  });
}, 300_000);

/** What a host does while he talks. */
async function work(page: Page): Promise<void> {
  const box = (await page.locator("#previewContainer").boundingBox())!;
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 40, y + 60, { steps: 20 });
  await page.mouse.move(x, y, { steps: 20 });
  await page.mouse.up();
  const words = page.frameLocator("iframe[aria-label=zdv-live-comments]").getByRole("textbox");
  await words.pressSequentially("今晚两件包邮", { delay: 30 });
  await words.fill("");
  await page.getByRole("tab", { name: "新场景1", exact: true }).click();
  await sleep(300);
  await page.getByRole("tab", { name: "新场景", exact: true }).click();
  await sleep(300);
}
