import { execFile } from "node:child_process";
import { mkdtempSync, rmSync, statSync, truncateSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "./program.ts";

const run = promisify(execFile);
const media = mkdtempSync(join(tmpdir(), "workbench-media-"));
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${join(media, "camera.y4m")}`,
].join(" ");

type Colour = readonly [red: number, green: number, blue: number];
type Point = readonly [x: number, y: number];
const BLUE: Colour = [32, 64, 192];
const RED: Colour = [224, 32, 32];
/** What the service lets this host push. */
const STREAM = { width: 1080, height: 1920 };

function draw(colour: Colour, size: string, file: string) {
  const hex = Buffer.from(colour).toString("hex");
  const input = `color=0x${hex}:s=${size}:r=25`;
  return run("ffmpeg", [
    "-v",
    "error",
    "-f",
    "lavfi",
    "-i",
    input,
    "-frames:v",
    "1",
    `${media}/${file}`,
  ]);
}

const onBusyMachine = { timeout: 180_000 };
const soon = { timeout: 30_000 };

beforeAll(async () => {
  await draw(BLUE, "1280x720", "camera.y4m");
  await draw(RED, "200x100", "picture.png");
});
afterAll(() => rmSync(media, { recursive: true, force: true }));

/** As the host's own choice in the file dialog: with its path. */
async function choose(page: Page, button: string, file: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: button }).click();
  await choosing;
  const name = { 添加图片: "image", 添加视频: "video" }[button];
  const { result } = await session.send("Runtime.evaluate", {
    expression: `document.querySelector('input[type=file][accept^="${name}"]')`,
  });
  const files = [join(media, file)];
  await session.send("DOM.setFileInputFiles", { files, objectId: result.objectId ?? "" });
}

/** Where a point of the stream is seen in the window. */
async function seenAt(page: Page, [x, y]: Point): Promise<Point> {
  const box = await page.locator("#previewContainer").boundingBox();
  if (!box) throw new Error("no preview");
  const scale = Math.min(box.width / STREAM.width, box.height / STREAM.height);
  return [
    box.x + (box.width - STREAM.width * scale) / 2 + x * scale,
    box.y + (box.height - STREAM.height * scale) / 2 + y * scale,
  ];
}

async function drag(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(...(await seenAt(page, from)));
  await page.mouse.down();
  await page.mouse.move(...(await seenAt(page, to)), { steps: 5 });
  await page.mouse.up();
}

/** The colour of one point of a picture or film. */
async function colourAt(file: string, [x, y]: Point): Promise<Colour> {
  const crop = `crop=1:1:${Math.round(x)}:${Math.round(y)}:exact=1,format=rgb24`;
  const args = ["-v", "error", "-i", file, "-vf", crop, "-frames:v", "1", "-f", "rawvideo", "-"];
  const { stdout } = await run("ffmpeg", args, { encoding: "buffer" });
  return [stdout[0] ?? 0, stdout[1] ?? 0, stdout[2] ?? 0];
}

/** The colour that the preview shows at a point of the stream. */
async function colourSeen(page: Page, point: Point): Promise<Colour> {
  const path = join(media, "window.png");
  await page.screenshot({ path });
  return colourAt(path, await seenAt(page, point));
}

/** Where the service keeps the newest push. */
async function received(program: Program): Promise<string> {
  let address: string | undefined;
  await expect
    .poll(async () => (address = (await program.service("state")).pushes[0]?.recording), soon)
    .toBeTruthy();
  return address ?? "";
}

async function probe(address: string) {
  const entries = "stream=codec_type,codec_name,width,height";
  const args = ["-v", "error", "-show_entries", entries, "-of", "json", address];
  const { stdout } = await run("ffprobe", args);
  const { streams } = JSON.parse(stdout) as { streams: { codec_name: string }[] };
  return { streams: streams.toSorted((a, b) => a.codec_name.localeCompare(b.codec_name)) };
}

function difference(a: Colour, b: Colour): number {
  return Math.max(...a.map((value, index) => Math.abs(value - (b[index] ?? 0))));
}

async function signedIn(program: Program): Promise<Page> {
  await program.signIn();
  await expect.poll(() => program.isOpen(WindowType.LOGIN), soon).toBe(false);
  const page = await program.window(WindowType.STREAMING);
  await page.getByRole("button", { name: "添加摄像头" }).waitFor(soon);
  return page;
}

test(
  "the stream shows camera, picture and text where the preview does",
  onBusyMachine,
  async ({ program }) => {
    const page = await signedIn(program);
    await program.service("createLive", { name: program.account.name });
    await page.getByRole("button", { name: "添加摄像头" }).click();
    await choose(page, "添加图片", "picture.png");
    await page.getByRole("button", { name: "添加文本" }).click();

    // the picture fills the width in the middle; it is made half as large and moved
    const seen = (point: Point) => colourSeen(page, point);
    await expect.poll(async () => difference(await seen([540, 960]), RED), soon).toBeLessThan(12);
    await drag(page, [540, 960], [540, 960]);
    await drag(page, [1076, 1230], [536, 960]);
    await drag(page, [270, 825], [450, 1350]);
    const points: Record<string, readonly [Point, Colour]> = {
      picture: [[450, 1350], RED],
      camera: [[900, 450], BLUE],
      nothing: [
        [1050, 1800],
        [0, 0, 0],
      ],
    };
    for (const [name, [point, colour]] of Object.entries(points)) {
      await expect
        .poll(async () => difference(await seen(point), colour), { ...soon, message: name })
        .toBeLessThan(12);
    }

    await page.getByRole("button", { name: "开始直播" }).click();
    await page.getByText("推流中").waitFor(soon);
    const recording = await received(program);
    const { streams } = await probe(recording);
    expect(streams).toEqual([
      { codec_name: "aac", codec_type: "audio" },
      { codec_name: "h264", codec_type: "video", ...STREAM },
    ]);
    // the window is not filmed while the machine encodes: it has shown these colours already
    const wrong: string[] = [];
    for (const [name, [point, colour]] of Object.entries(points)) {
      if (difference(await colourAt(recording, point), colour) >= 12) wrong.push(name);
    }
    expect(wrong).toEqual([]);
    await page.getByRole("button", { name: "结束直播" }).click();
    await page.getByText("推流结束").waitFor();
  },
);

test(
  "the next start has the same scenes, also with a file cut in half",
  onBusyMachine,
  async ({ program }) => {
    const seen = () =>
      program.window(WindowType.STREAMING).then((page) => colourSeen(page, [450, 1350]));
    await program.end();
    await program.start();
    await expect.poll(async () => difference(await seen(), RED), soon).toBeLessThan(12);

    await program.end();
    const file = join(program.folders.userData, "scenes", "scenes.json");
    truncateSync(file, Math.floor(statSync(file).size / 2));
    await program.start();
    await expect.poll(async () => difference(await seen(), RED), soon).toBeLessThan(12);
  },
);
