/*
 * Freezes processes with SIGSTOP and reads in the window what the host is told about it. The first
 * test goes on air, stops the program's whole process family for seven seconds, then the main
 * process alone, and ends by counting pushed pictures. The second starts no stream of its own and
 * counts on one already running; it stops Chromium and expects new windows with the same push
 * behind them.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { expect, onTestFinished } from "vitest";

import { WindowType } from "#common/windowType.ts";
import { tell } from "#platform/system/leftovers.ts";
import { familyOf, listProcesses } from "#platform/system/processes.ts";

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

test("while the main process stands still the host reads that viewers see nothing, and afterwards for how long; he reads that also when the machine has slept", async ({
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
  const all = familyOf(main, await listProcesses());
  const tellAll = (signal: NodeJS.Signals) => {
    for (const { pid } of all) tell(pid, signal);
  };
  // The page is stopped along with main, so nothing can be read in between; only the notice after
  // waking is checked.
  tellAll("SIGSTOP");
  await sleep(7000);
  tellAll("SIGCONT");
  await page.getByText(/程序停顿了约\d+秒/).waitFor(soon);

  // Registered before the stop, so that main is woken even if a wait below fails. A stopped
  // process acts on no signal but SIGKILL until SIGCONT comes.
  onTestFinished(() => void process.kill(main, "SIGCONT"));
  process.kill(main, "SIGSTOP");
  await page.getByText("程序没有响应，观众暂时看不到新的画面，请稍候").waitFor(soon);
  await page.getByText("推流已中断", { exact: true }).waitFor(soon);
  await page.getByText("0.0fps").waitFor(soon);
  process.kill(main, "SIGCONT");
  await page.getByText(/程序停顿了约\d+秒/).waitFor(soon);
  await page.getByText(/^直播中/).waitFor(soon);
  const pictures = async () => (await program.service("state")).pushes[0]?.pictures ?? 0;
  // Counted only after the recovery: with 1000 pictures here the poll needs more than 1050, which
  // old pictures cannot supply.
  const before = await pictures();
  await expect.poll(pictures, soon).toBeGreaterThan(before + 50);
}, 300_000);

test("when Chromium hangs the windows come back, and the host reads for how long viewers saw nothing new", async ({
  program,
}) => {
  const before = (await program.service("state")).pushes[0];
  const profile = `--user-data-dir=${program.folders.profile}`;
  // The profile folder in the command line tells this program's Chromium from others on the
  // machine.
  const chromium = (await listProcesses()).filter(({ command }) => command.includes(profile));
  rmSync(join(program.folders.profile, "DevToolsActivePort")); // the next Chromium's tells that it is there
  for (const { pid } of chromium) process.kill(pid, "SIGSTOP");
  await program.connect();
  const page = await program.window(WindowType.STREAMING);
  const told = page.getByRole("dialog").filter({ hasText: /观众画面停顿了约\d+秒/ });
  const [, seconds] = /约(\d+)秒/.exec(await told.innerText(soon))!;
  expect(Number(seconds)).toBeGreaterThan(3); // also those before the program has noticed
  await told.getByRole("button", { name: "我知道了" }).click(soon);
  await page.getByText(/^直播中/).waitFor(soon);
  // An unchanged start shows that the push outlived the Chromium that hung.
  expect((await program.service("state")).pushes[0]?.since).toBe(before?.since);
}, 300_000);
