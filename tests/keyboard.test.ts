/*
 * Runs one live from sign-in to its end by key presses, apart from the focus call that puts the
 * keyboard into the account field. Buttons are reached by tabbing until they hold the focus and
 * are then pressed with Enter, so each step builds on the focus that the one before left behind.
 * Waits for windows, texts and dialogs hold the next key back until something can receive it. The
 * result is read from the service's state, not from the window.
 */
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect, vi } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";
import { drawPicture, mediaFolder, soon } from "./workbenchHost.ts";

const media = mediaFolder();
vi.stubEnv("LC_ALL", "C"); // his system knows no Chinese, and his files have Chinese names

/** As often as it takes to come round the window. */
async function goTo(page: Page, name: string): Promise<void> {
  const button = page.getByRole("button", { name, exact: true });
  await button.waitFor(soon);
  // The bound turns a button outside the tab order, or a focus that is caught somewhere, into the
  // error below instead of a loop without end.
  for (let tabs = 0; tabs < 100; tabs++) {
    if (await button.evaluate((element) => element === document.activeElement)) return;
    await page.keyboard.press("Tab");
  }
  throw new Error(`The keyboard does not reach "${name}".`);
}

test(
  "a host without a mouse signs in, adds a picture, goes on air and ends his live",
  { timeout: 400_000 },
  async ({ program }) => {
    const login = await program.window(WindowType.LOGIN, soon.timeout);
    const { name, password } = program.account;
    await login.frameLocator("iframe").getByLabel("账号").focus(soon);
    await login.keyboard.type(name);
    await login.keyboard.press("Tab");
    await login.keyboard.type(password);
    await login.keyboard.press("Enter");

    const page = await program.window(WindowType.STREAMING, soon.timeout);
    const picture = join(media, "红色.png");
    await drawPicture(picture, [224, 32, 32], 200, 100);
    await goTo(page, "图片");
    // The path is set before Enter, because that press is what asks for it.
    program.chooseFolder(picture);
    await page.keyboard.press("Enter");
    await page.getByText("红色.png", { exact: true }).waitFor(soon);

    await goTo(page, "创建场次");
    await page.keyboard.press("Enter");
    await page.getByRole("dialog").waitFor(soon);
    await page.keyboard.press("Space"); // he writes before the form is there
    const title = page.frameLocator("[aria-label=live-selector]").getByLabel("标题");
    // The words typed next go to whatever holds the focus, so the title inside the frame must have
    // it first.
    await expect.poll(() => title.evaluate((field) => field === document.activeElement)).toBe(true);
    await page.keyboard.type("第一场");
    await page.keyboard.press("Enter");
    await page.locator("[aria-label=live-selector]").waitFor({ state: "hidden", ...soon });
    await goTo(page, "立即开播");
    await page.keyboard.press("Enter");
    // what the program still wants to say before it begins has its next step under the key
    const onAir = page.getByRole("button", { name: "暂停/结束直播" });
    // Both can match at once, and a wait on two elements would throw without first().
    await onAir.or(page.getByRole("dialog")).first().waitFor(soon);
    if (!(await onAir.isVisible())) await page.keyboard.press("Enter");
    await onAir.waitFor(soon);

    await goTo(page, "暂停/结束直播");
    await page.keyboard.press("Enter");
    await goTo(page, "结束直播");
    await page.keyboard.press("Enter");
    await expect
      .poll(async () => (await program.service("state")).lives[0]?.roomStatus, soon)
      .toBe(LiveRoomStatus.END);
  },
);
