/*
 * Shows a scene in a projection window and finds a red picture in screenshots of it, to check that
 * the window follows edits and scene changes. The position is measured as a share of the window's
 * height, so the numbers do not depend on its size. The later steps rest on the earlier ones: the
 * picture stays in the first scene, and the second one is empty.
 */
import { join } from "node:path";

import type { Locator, Page } from "playwright-core";
import sharp from "sharp";
import { beforeAll, expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { brings, drawPicture, dropFiles, mediaFolder, signedIn, soon } from "../workbenchHost.ts";

const media = mediaFolder();
const RED = [224, 32, 32] as const;
beforeAll(() => drawPicture(join(media, "red.png"), RED, 200, 100));

/** Where the red picture begins and ends in the window's middle column, as shares of its height. */
async function redRows(page: Page): Promise<readonly [number, number] | undefined> {
  // Without the alpha channel the buffer holds only the colour values, row after row.
  const { data, info } = await sharp(await page.screenshot())
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const rows = [...Array(info.height).keys()].filter((row) => {
    // Index of the middle pixel's first byte in this row. In a window 800 wide with 3 channels,
    // row 2 gives (2 * 800 + 400) * 3 = 6000.
    const at = (row * info.width + Math.floor(info.width / 2)) * info.channels;
    // Each channel may be off by up to 29, so red passes from 195 to 253 and the other two from 3
    // to 61. That leaves room for scaling and rendering.
    return RED.every((value, channel) => Math.abs(value - (data[at + channel] ?? 0)) < 30);
  });
  const [first, last] = [rows[0], rows.at(-1)];
  // Compared with undefined because row 0 is a valid beginning.
  return first === undefined || last === undefined
    ? undefined
    : [first / info.height, last / info.height];
}

test("a scene on another screen follows each edit, goes with the host, and cannot be deleted", async ({
  program,
}) => {
  const page = await signedIn(program);
  await dropFiles(page, [join(media, "red.png")]);
  await page.getByText("red.png", { exact: true }).waitFor(soon);
  const tabs = page.getByRole("tablist").getByRole("tab");
  const choose = async (tab: Locator, entry: string) => {
    await tab.click({ button: "right" });
    await page.getByRole("menuitem", { name: entry }).click();
    await expect.poll(() => page.getByRole("menu").count(), soon).toBe(0); // it fades
  };
  await choose(tabs.first(), "场景投屏");

  const projection = await program.window(WindowType.PROJECTION_DISPLAY, soon.timeout);
  const middle = async () => {
    // Without any red the middle is 0, which is none of the expected values, so the poll goes on.
    const [top, bottom] = (await redRows(projection)) ?? [0, 0];
    return (top + bottom) / 2;
  };
  // One digit of precision means less than 0.05 away, here between 0.48 and 0.58.
  await expect.poll(middle, soon).toBeCloseTo(0.53, 1); // below the window's head
  const preview = await page.locator("#previewContainer").boundingBox();
  if (!preview) throw new Error("no preview");
  const [x, y] = [preview.x + preview.width / 2, preview.y + preview.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Dragging by a quarter of the preview moves the picture by a quarter of the scene. With a head
  // of about 0.06 of the window, the middle goes to 0.06 + 0.94 * 0.75, about 0.77.
  await page.mouse.move(x, y + preview.height / 4, { steps: 5 });
  await page.mouse.up();
  await expect.poll(middle, soon).toBeCloseTo(0.77, 1);

  await projection.keyboard.press("F11");
  await expect.poll(() => projection.locator("header").isVisible(), soon).toBe(false);
  // Without the head the scene has the whole height, so the middle is 0.5 + 0.25 = 0.75.
  await expect.poll(middle, soon).toBeCloseTo(0.75, 1);
  await projection.keyboard.press("Escape");

  await page.getByRole("button", { name: "添加场景" }).click();
  await projection.getByRole("heading", { name: "新场景1" }).waitFor(soon);
  // The new scene is empty and has become the current one; no red means that the projection went
  // along.
  await expect.poll(() => redRows(projection), soon).toBeUndefined();
  // the same window shows the other scene when that is asked for
  for (const [tab, name] of [
    [tabs.first(), "新场景"],
    [tabs.last(), "新场景1"],
  ] as const) {
    await choose(tab, "场景投屏");
    await projection.getByRole("heading", { name, exact: true }).waitFor(soon);
    const isRed = async () => (await redRows(projection)) !== undefined;
    // Only the first scene holds the picture, so the heading and the content have to change
    // together.
    await expect.poll(isRed, soon).toBe(name === "新场景");
  }
  await brings(page, () => choose(tabs.last(), "删除"), "场景正在投屏，请关闭投屏后再重试");
  // on a busy machine its goodbye may be lost
  await projection.evaluate(() =>
    addEventListener("pagehide", (event) => event.stopImmediatePropagation(), { capture: true }),
  );
  await projection.close();
  // main tells the workbench of that before it answers
  const line = await program.shellOf(page);
  const handle = () =>
    line.evaluate((own, [channel, type]) => own.call(channel, { type }), [
      IpcChannel.GET_WINDOW_HANDLE,
      WindowType.PROJECTION_DISPLAY,
    ] as const);
  // The deletion is tried only when main no longer knows the window. The workbench has to have
  // learned of the closing from main, as the page's own goodbye was stopped above.
  await expect.poll(handle, soon).toBeUndefined();
  await choose(tabs.last(), "删除");
  await expect.poll(() => tabs.allTextContents(), soon).toEqual(["新场景"]);
}, 300_000);
