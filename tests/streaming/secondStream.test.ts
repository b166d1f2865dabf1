/*
 * Follows a live that is sent as two streams: "main" carries the whole picture, "pure" the camera
 * without what lies above it. One long test changes the scene, the service's state or the guests
 * step by step, and compares the list of running streams or the colours received at given heights.
 * The steps depend on each other: the live's id, the guest and the pictures of one step are used
 * again in later ones.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { PushMessageType } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";
import type { StreamLine } from "#localservice/lives.ts";

import { near } from "../near.ts";
import { type Program, test } from "../program.ts";
import {
  brings,
  type Colour,
  COVER,
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  receivedColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const BLUE: Colour = [32, 64, 192];
const RED: Colour = [224, 32, 32];
const GREEN: Colour = [32, 192, 64];
/** Where the picture lies above the camera, and where it does not. */
const HEIGHTS = [0.5, 0.8];

const media = mediaFolder();
const camera = join(media, "camera.y4m");
// Only the path is needed here; beforeAll writes the file before the test body runs and the camera
// is opened.
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${camera}`,
].join(" ");

beforeAll(async () => {
  // The bytes 32, 64, 192 give 2040c0. The one upright picture is the whole camera film, which
  // Chromium plays over and over.
  const blue = `color=0x${Buffer.from(BLUE).toString("hex")}:s=720x1280:r=25`;
  execFileSync("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", blue, "-frames:v", "1", camera]);
  // Red covers a band in the middle, so the main stream is red at 0.5 and blue at 0.8. Green has
  // the full 720 by 1280 and hides both.
  await drawPicture(join(media, "red.png"), RED, 200, 100);
  await drawPicture(join(media, "green.png"), GREEN, 720, 1280);
});

/** What the service receives at this moment. */
async function running(program: Program): Promise<string[]> {
  const { pushes } = await program.service("state");
  // The service also keeps streams that are over; these have until set and are left out. One that
  // runs becomes, for example, "pure 720x1280".
  return pushes.flatMap(({ line, width, height, until }) =>
    until ? [] : [`${line} ${width}x${height}`],
  );
}

const BOTH = ["main 720x1280", "pure 720x1280"];
const inOrder = (lines: readonly string[]) => lines.toSorted((a, b) => a.localeCompare(b));

async function press(page: Page, source: string, button: string): Promise<void> {
  const row = page.locator(`[data-source="${source}"]`);
  await row.hover();
  await row.getByRole("button", { name: button, exact: true }).click();
}

test("the second stream lacks what lies above the camera, follows each edit, and ends for good", async ({
  program,
}) => {
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await (await program.window(WindowType.SOURCE_EDIT, soon.timeout)).close();
  await dropFiles(page, [join(media, "red.png")]);
  // Space turns the switch over, whatever its position. So this switches on only when the mode is
  // off: once before the live, and once after a guest has ended it.
  const switchOn = async () => {
    await page.getByRole("button", { name: "直播设置" }).click();
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING, soon.timeout);
    await settings.getByRole("tab", { name: "讲解设置" }).click(soon);
    await settings.getByRole("switch", { name: "无贴片模式" }).press("Space");
    await settings.close();
  };
  await switchOn();
  await makeLive(page);
  await goOnAir(page);

  const lines = async () => inOrder(await running(program));
  const show = (line: StreamLine, colours: Colour[]) =>
    expect
      .poll(() => receivedColours(program, HEIGHTS, line), { ...soon, message: line })
      .toEqual(colours.map(near));
  const shows = async (main: Colour[], pure: Colour[]) => {
    await show("main", main);
    await show("pure", pure);
  };
  await expect.poll(lines, soon).toEqual(BOTH);
  await shows([RED, BLUE], [BLUE, BLUE]);
  // an upright camera has lost neither its top nor its bottom
  await expect
    .poll(() => receivedColours(program, [0.02, 0.98], "main"))
    .toEqual([BLUE, BLUE].map(near));

  // whom the service punishes is seen in neither
  const { lives } = await program.service("state");
  const liveId = lives[0]!.id;
  await program.service("punish", { liveId });
  await shows([COVER, COVER], [COVER, COVER]);
  await program.service("pardon", { liveId });
  await shows([RED, BLUE], [BLUE, BLUE]);

  // the service's film of the goods takes the host's place in both, and is no source of his
  const isCovered = (line: StreamLine) =>
    expect
      .poll(() => receivedColours(program, [0.8], line), { ...soon, message: line })
      .not.toEqual([near(BLUE)]);
  // What the film shows is not fixed here, so the checks wait only for the height of 0.8 to stop
  // being blue.
  await program.service("showGoodsFilm", { liveId });
  await isCovered("main");
  await isCovered("pure");
  expect(await page.locator("[data-source]").count()).toBe(2);
  await program.service("hideGoodsFilm", { liveId });
  await shows([RED, BLUE], [BLUE, BLUE]);

  // who only rings ends nothing
  const guest = await program.service("addGuest", {});
  await program.service("guestCalls", { guest: guest.name, host: program.account.name });
  await page.getByText("向你发起连线邀请").waitFor(soon);
  await program.service("hangUpGuest", { guest: guest.name });
  // Read at once, without a poll, which would hide a stream that had stopped and come back.
  expect(await lines()).toEqual(BOTH);

  // in director mode viewers have a picture of their own
  await page.getByText("导播模式", { exact: true }).click();
  await program.service("showGoodsFilm", { liveId });
  await isCovered("main");
  // In this mode the film leaves the red picture in view: 0.8 is covered while 0.5 stays red.
  await expect.poll(() => receivedColours(program, [0.5], "main"), soon).toEqual([near(RED)]);
  await program.service("hideGoodsFilm", { liveId });
  await show("main", [RED, BLUE]);
  await page.getByText("普通模式", { exact: true }).click();
  await page.getByRole("button", { name: "确认", exact: true }).click();

  await dropFiles(page, [join(media, "green.png")]);
  await shows([GREEN, GREEN], [BLUE, BLUE]);
  // Without a visible camera there is nothing to send as "pure": that stream ends, and showing the
  // camera starts it again. The last steps rely on this.
  await press(page, "摄像头", "隐藏");
  await expect.poll(lines, soon).toEqual(["main 720x1280"]);
  await press(page, "摄像头", "显示");
  await expect.poll(lines, soon).toEqual(BOTH);

  // a guest who comes ends it, until the host switches it on again: in a pause, for on the air it is locked
  await program.service("guestCalls", { guest: guest.name, host: program.account.name });
  const answer = () => page.getByRole("button", { name: "接听" }).click(soon);
  await brings(page, answer, "检测到您正在连麦，已为您自动关闭 “无贴片讲解” 功能");
  await expect.poll(lines, soon).toEqual(["main 720x1280"]);
  await program.service("removeGuest", { guest: guest.name });
  await page.getByText("已挂断").waitFor(soon);
  await page.getByRole("button", { name: "暂停/结束直播" }).click(soon);
  await page.getByRole("button", { name: "暂停直播" }).click(soon);
  await switchOn();
  await page.getByRole("button", { name: "继续直播" }).click(soon);
  await page.getByRole("dialog").getByRole("button", { name: "立即开播" }).click(soon);
  await expect.poll(lines, soon).toEqual(BOTH);

  const message = {
    msgHeader: { subType: PushMessageType.REMOTE_HANDLE },
    msgData: { action: "stop_pure_stream" },
  };
  await brings(page, () => program.service("push", { message }), "已为您自动关闭纯净流");
  await expect.poll(lines, soon).toEqual(["main 720x1280"]);
  // Counts the ended ones too. Showing the camera again started a new pure stream earlier; after
  // the service's order it must not, and even one that ran for a moment would raise this count.
  const secondOnes = async () =>
    (await program.service("state")).pushes.filter(({ line }) => line === "pure").length;
  const before = await secondOnes();
  await press(page, "green.png", "隐藏");
  await press(page, "摄像头", "隐藏");
  await press(page, "摄像头", "显示");
  // Red and blue are back only when the edits have reached the stream. The two checks after this
  // do not wait, so they would prove nothing any earlier.
  await expect
    .poll(() => receivedColours(program, HEIGHTS, "main"), soon)
    .toEqual([RED, BLUE].map(near));
  expect(await lines()).toEqual(["main 720x1280"]);
  expect(await secondOnes()).toBe(before);
}, 500_000);
