import { readFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "../program.ts";
import {
  goOnAir,
  killPage,
  makeLive,
  receivedPicture,
  receivedPictures,
  signedIn,
  soon,
} from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";

const SMALL = { width: 90, height: 160 };

/** The part of a small picture that has the crown's gold. */
function goldIn(pixels: Buffer): number {
  let count = 0;
  for (let i = 0; i < pixels.length; i += 3) {
    const [r = 0, g = 0, b = 0] = pixels.subarray(i, i + 3);
    if (r > 190 && g > 140 && b < 120) count++;
  }
  return (3 * count) / pixels.length;
}

/** For each half of the last seconds, whether viewers saw a crown: "1" or "0". */
async function crownsIn(program: Program): Promise<string> {
  const { width, height } = SMALL;
  const pixels = await receivedPictures(program, 30, `fps=2,scale=${width}:${height}`);
  const size = 3 * width * height;
  const golds = Array.from({ length: pixels.length / size }, (_, at) =>
    goldIn(pixels.subarray(at * size, (at + 1) * size)),
  );
  return golds.map((gold) => (gold > 0.0075 ? 1 : 0)).join("");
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
  const received = async () => {
    const picture = sharp(await receivedPicture(program)).removeAlpha();
    return goldIn(
      await picture
        .resize({ ...SMALL, fit: "cover" })
        .raw()
        .toBuffer(),
    );
  };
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

  // a viewer's gift takes its place for some seconds, whatever becomes of the page meanwhile
  const { lives } = await program.service("state");
  const gift = { nick: "小满", gift: "猫咪变身", isForFace: true };
  await program.service("sendGift", { liveId: lives[0]!.id, ...gift });
  const log = () => readFileSync(join(program.folders.logs, "renderer.log"), "utf8");
  await expect.poll(log, { ...soon, interval: 50 }).toContain("startPlayFaceGift succ");
  await killPage(program, page);
  await expect.poll(() => crownsIn(program), soon).toMatch(/10{4,}1{4}/);
}, 400_000);
