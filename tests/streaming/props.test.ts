import type { Page } from "playwright-core";
import sharp from "sharp";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { goOnAir, makeLive, receivedPicture, signedIn, soon } from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";

/** The part of the picture that has the crown's gold. */
async function goldIn(picture: Buffer): Promise<number> {
  const small = sharp(picture).removeAlpha().resize(90, 160, { fit: "cover" });
  const data = await small.raw().toBuffer();
  let count = 0;
  for (let i = 0; i < data.length; i += 3) {
    const [r = 0, g = 0, b = 0] = data.subarray(i, i + 3);
    if (r > 190 && g > 140 && b < 120) count++;
  }
  return (3 * count) / data.length;
}

/** What the window shows as chosen. */
const worn = (window: Page) => window.locator("[aria-pressed=true]").innerText();

/** What cannot be worn yet is still being fetched. */
async function wear(window: Page, name: string): Promise<void> {
  const choose = async () => {
    await window.getByRole("button", { name }).click();
    return worn(window);
  };
  await expect.poll(choose, { ...soon, interval: 1000 }).toBe(name);
}

test("a prop sits on the host's head for the viewers, until it is taken off", async ({
  program,
}) => {
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await makeLive(page);
  await goOnAir(page);
  const tools = page.frameLocator("[aria-label=live-bench-copy-toolbox]");
  await tools.getByRole("button", { name: "特效道具" }).click(soon);
  const effects = await program.window(WindowType.EFFECT_MATERIAL, soon.timeout);
  await effects.getByRole("tab", { name: "派对" }).click(soon);
  await wear(effects, "皇冠");
  const received = async () => goldIn(await receivedPicture(program));
  await expect.poll(received, soon).toBeGreaterThan(0.01);
  await wear(effects, "无");
  await expect.poll(received, soon).toBeLessThan(0.005); // his clothes have some gold too
  await effects.close();

  // for hosts without effects the same button opens this one
  const shell = await program.shellOf(page);
  await shell.evaluate(({ post }, [channel, type]) => post(channel, { type }), [
    IpcChannel.OPEN_WINDOW,
    WindowType.INTERACT_MATERIAL,
  ] as const);
  const props = await program.window(WindowType.INTERACT_MATERIAL, soon.timeout);
  await wear(props, "加冕");
  await expect.poll(received, soon).toBeGreaterThan(0.01);
}, 400_000);
