/*
 * Follows one live through being punished, pardoned, punished again and ended, and checks at each
 * turn what viewers really receive. `viewersGet` joins the colours at two heights with the loudest
 * sample from `receivedPeak`, and `lastColours` examines the recording once the stream is over.
 * The stages form a chain, because the lost page, the killed page and the end of the live each
 * meet a state that an earlier stage has set up.
 */
import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { near } from "../near.ts";
import { type Program, test } from "../program.ts";
import {
  type Colour,
  COVER,
  drawPicture,
  dropFiles,
  goOnAir,
  killPage,
  losePage,
  makeLive,
  mediaFolder,
  receivedColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const RED: Colour = [224, 32, 32];

const media = mediaFolder();
const picture = join(media, "red.png");
process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream"; // its microphone beeps

// At 720 by 1280 the picture has the shape of an upright 9:16 frame and leaves no border, so both
// heights sampled by `viewersGet` show red.
beforeAll(() => drawPicture(picture, RED, 720, 1280));

/** The highest sample of the newest seconds that viewers have. */
async function receivedPeak(program: Program): Promise<number> {
  const { pushes } = await program.service("state");
  // Index -1 starts at the newest segment of the playlist, so older sound does not count.
  const from = ["-live_start_index", "-1", "-i", pushes[0]?.recording ?? ""];
  // One second of mono at 8000 samples of two bytes each comes to about 16000 bytes.
  const as = ["-vn", "-ac", "1", "-ar", "8000", "-f", "s16le", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const run = promisify(execFile);
  const { stdout } = await run("ffmpeg", ["-v", "error", "-t", "1", ...from, ...as], options);
  // A single byte left over at the end is ignored, and no data at all gives 0, which counts as
  // silence.
  let peak = 0;
  for (let at = 0; at + 2 <= stdout.length; at += 2)
    peak = Math.max(peak, Math.abs(stdout.readInt16LE(at)));
  return peak;
}

/** At the top of each picture of an ended stream's last second. */
async function lastColours(recording: string): Promise<number[][]> {
  const run = promisify(execFile);
  // Shrinks a block of 2 by 2 pixels to a single one, so that each picture comes out as three
  // bytes.
  const filter = ["-vf", "crop=2:2:360:100,scale=1:1:flags=accurate_rnd,format=rgb24"];
  // as they came: to a rate that ffmpeg guesses it would repeat them by the hundred thousand
  const as = ["-an", ...filter, "-fps_mode", "passthrough", "-f", "rawvideo", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const from = ["-sseof", "-3", "-i", recording];
  const { stdout } = await run("ffmpeg", ["-v", "error", ...from, ...as], options);
  // The last 25 pictures, or fewer if there are not so many. The third of them, for example, is
  // made of bytes 6 to 8.
  const pixels = [...stdout.subarray(-3 * 25)];
  return Array.from({ length: pixels.length / 3 }, (_, index) =>
    pixels.slice(3 * index, 3 * index + 3),
  );
}

async function viewersGet(program: Program, colour: Colour, isLoud: boolean): Promise<void> {
  await expect
    .poll(() => receivedColours(program, [0.1, 0.9]), soon)
    .toEqual([near(colour), near(colour)]);
  // Samples go up to 32768, so 100 lets faint traces of encoding pass as silence.
  await expect.poll(async () => (await receivedPeak(program)) > 100, soon).toBe(isLoud);
}

const closeDialog = (page: Page, text: string) =>
  page
    .getByRole("dialog")
    .filter({ hasText: text })
    .getByRole("button", { name: "关闭" })
    .click(soon);

test("viewers of a punished live see and hear nothing of it until the service takes that back, whatever the host does", async ({
  program,
}) => {
  const page = await signedIn(program);
  await makeLive(page);
  await dropFiles(page, [picture]);
  await goOnAir(page);
  await viewersGet(program, RED, true);

  // The menu is opened before the punishment, so that its absence afterwards shows that the
  // punishment has closed it.
  await page.getByRole("tab", { name: "新场景" }).click({ button: "right" });
  const menu = page.getByRole("menuitem", { name: "复制场景" });
  await menu.waitFor(soon);
  const { lives } = await program.service("state");
  const liveId = lives[0]!.id;
  // `isSilent` takes the sound away as well; the later punishment without it covers the picture
  // but leaves the beeps.
  await program.service("punish", { liveId, isSilent: true, seconds: 3600 });
  await viewersGet(program, COVER, false);
  expect(await menu.count()).toBe(0);
  await closeDialog(page, "本场直播已被黑屏处理");
  await page.getByText("本场直播被黑屏处理中观众无法看到画面").waitFor(soon);

  // he thinks about going, and stays
  await page.getByRole("button", { name: "暂停/结束直播" }).click(soon);
  await closeDialog(page, "你的粉丝正在赶来的路上");
  await page.getByText("本场直播被黑屏处理中观众无法看到画面").waitFor(soon);

  // `next` takes the place of `page` from here on, and must show the notice although it was not
  // there when the live was punished.
  const next = await losePage(program, page);
  const reads = () => next.evaluate(() => document.body.textContent);
  await expect.poll(reads, soon).toContain("本场直播被黑屏处理中观众无法看到画面");
  await viewersGet(program, COVER, false);

  // the service says it once, while no page can hear it
  await killPage(program, next);
  // The pardon has to fall between the death of the page and the recovery: red then returns only
  // if the program finds out the state by itself.
  await program.service("pardon", { liveId });
  await viewersGet(program, RED, true);

  // nothing of it is seen at the very end either
  await program.service("punish", { liveId });
  await viewersGet(program, COVER, true);
  await program.service("endLive", { liveId });
  const pushes = async () => (await program.service("state")).pushes;
  // `until` is empty while the stream runs; waiting for it makes sure that the recording has its
  // last second.
  await expect.poll(async () => (await pushes())[0]?.until, soon).toBeTruthy();
  const last = await lastColours((await pushes())[0]?.recording ?? "");
  // The expected list is as long as the one found, so a single picture that is not covered fails
  // the test.
  expect(last).toEqual(last.map(() => near(COVER)));
}, 900_000);
