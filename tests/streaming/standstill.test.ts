import { rmSync } from "node:fs";
import { join } from "node:path";

import { afterAll, expect, onTestFinished } from "vitest";

import { test } from "../program.ts";
import {
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const media = mediaFolder();
afterAll(() => rmSync(media, { recursive: true, force: true }));

test("while the main process stands still the host reads that viewers see nothing, and afterwards for how long", async ({
  program,
}) => {
  const page = await signedIn(program);
  await makeLive(page);
  const picture = join(media, "picture.png");
  await drawPicture(picture, [224, 32, 32], 720, 1280);
  await dropFiles(page, [picture]);
  await goOnAir(page);
  await page.getByText(/^直播中/).waitFor(soon);
  // for its first figures the page itself waits for main, and would stand still with it
  await page.getByText(/\dfps$/).waitFor(soon);

  const main = program.process!.pid!;
  onTestFinished(() => void process.kill(main, "SIGCONT"));
  process.kill(main, "SIGSTOP");
  await page.getByText("程序没有响应，观众暂时看不到新的画面，请稍候").waitFor(soon);
  await page.getByText("推流已中断", { exact: true }).waitFor(soon);
  await page.getByText("0.0fps").waitFor(soon);
  process.kill(main, "SIGCONT");
  const told = page.getByRole("dialog").filter({ hasText: /程序停顿了约\d+秒/ });
  await told.getByRole("button", { name: "我知道了" }).click(soon);
  await page.getByText(/^直播中/).waitFor(soon);
  const pictures = async () => (await program.service("state")).pushes[0]?.pictures ?? 0;
  const before = await pictures();
  await expect.poll(pictures, soon).toBeGreaterThan(before + 50);
}, 300_000);
