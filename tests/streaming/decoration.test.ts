/*
 * Follows the AI decoration from its first refusal to its removal: without a camera it cannot be
 * switched on, with one a room and a card are chosen, and both must outlast a closed window and a
 * lost page. What is chosen is read in the decoration window, and what has become of it in the
 * streaming window's list of elements. The steps build on each other, from going live to switching
 * off at the end.
 */
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { brings, losePage, makeLive, signedIn, soon } from "../workbenchHost.ts";

// Chromium then offers a made-up camera and microphone, so the test needs no real device.
process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";

test("the room behind the host and the card over it are chosen once, and stay chosen", async ({
  program,
}) => {
  const page = await signedIn(program);
  await makeLive(page);
  // The button sits in a frame inside the page, which a locator of the page itself does not reach.
  // Used twice, before and after the window is closed.
  const open = async () => {
    const tools = page.frameLocator("[aria-label=live-bench-copy-toolbox]");
    await tools.getByRole("button", { name: "AI装修" }).click(soon);
    return program.window(WindowType.AI_DECORATE, soon.timeout);
  };
  const decoration = await open();
  const isOn = () => decoration.getByRole("switch").isChecked();
  const turn = () => decoration.getByRole("switch").click(soon);
  // The switch answers with a message and must stay off, as there is no camera yet.
  await brings(decoration, turn, "请先添加摄像头元素");
  await expect.poll(isOn, soon).toBe(false);

  await page.getByRole("button", { name: "摄像头" }).click(soon);
  const camera = () =>
    page.evaluate(() => {
      // Runs inside the page, where the store is a global. A boolean is returned because the
      // camera object itself could not be passed out of the page.
      const { store } = globalThis as unknown as {
        store: { streaming: { getTopVisibleCamera(): object | undefined } };
      };
      return store.streaming.getTopVisibleCamera() !== undefined;
    });
  await expect.poll(camera, soon).toBe(true);
  await turn();
  // Any room will do here: showing goods in the live has to replace it by the room that belongs to
  // them.
  await decoration.locator("button[aria-pressed]").first().click(soon);
  await page.getByText("AI背景图片").first().waitFor(soon);
  const shownRoom = () => decoration.locator("button[aria-pressed=true]").innerText(soon);
  const { lives } = await program.service("state");
  await program.service("showGoodsFilm", { liveId: lives[0]!.id, itemId: "1003" });
  await expect.poll(shownRoom, soon).toBe("亚麻布"); // the room that was made for these goods
  await decoration.getByRole("tab", { name: "商品信息卡" }).click(soon);
  await decoration.getByRole("radio", { name: "手动切换" }).click(soon);
  await decoration.getByRole("button", { name: "新品上架" }).click(soon);
  await page.getByText("信息卡图片").first().waitFor(soon);
  await decoration.getByRole("button", { name: "关闭" }).first().click();
  // Wait for the window to be gone, or the second open could be given the old one.
  await expect.poll(() => program.isOpen(WindowType.AI_DECORATE), soon).toBe(false);

  const again = await open();
  await expect.poll(() => again.getByRole("switch").isChecked(), soon).toBe(true);
  await again.locator("button[aria-pressed=true]").waitFor(soon);
  await again.getByRole("tab", { name: "商品信息卡" }).click(soon);
  await again.getByRole("button", { name: "新品上架", pressed: true }).waitFor(soon);

  // nothing of it stays before the viewers when it is switched off, also for a page that has not shown it
  const next = await losePage(program, page);
  await next.getByText("信息卡图片").first().waitFor(soon);
  const still = await program.window(WindowType.AI_DECORATE, soon.timeout);
  // Switched off after the page was lost, so the new page has to remove elements that it did not
  // add itself.
  await still.getByRole("switch").click(soon);
  await expect.poll(() => next.getByText("信息卡图片").count(), soon).toBe(0);
  await expect.poll(() => next.getByText("AI背景图片").count(), soon).toBe(0);
}, 400_000);
