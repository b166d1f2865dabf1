/*
 * Two long tests drive the running program as a host would and judge it by colours read from
 * pixels. The first arranges camera, picture and text, goes live, and compares the same points in
 * the preview and in the recording that the service keeps. The second restarts the program twice
 * and checks that the scenes come back. Their order matters: the second begins at the ending
 * screen that the first leaves, and looks for the picture that the first put in place. Points are
 * given in the 1080 by 1920 arrangement and converted for the window or the recording. The tools
 * ffmpeg and ffprobe must be installed.
 */
import { execFile } from "node:child_process";
import {
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
} from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test, write } from "./program.ts";
import {
  brings,
  type Colour,
  dropFiles,
  makeLive,
  mediaFolder,
  signedIn,
  soon,
} from "./workbenchHost.ts";

/**
 * Rejects when the command exits with an error, so a failing ffmpeg fails the test at that step.
 */
const run = promisify(execFile);
const media = mediaFolder();
// The camera's film is named here but drawn later, in beforeAll.
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${join(media, "camera.y4m")}`,
].join(" ");

/**
 * The type does not tell which pixels are meant: drag and colourSeen take points of the
 * arrangement, seenAt returns points of the window, and colourAt takes pixels of the file it
 * reads.
 */
type Point = readonly [x: number, y: number];
const BLUE: Colour = [32, 64, 192];
const RED: Colour = [224, 32, 32];
const WHITE: Colour = [255, 255, 255];
const CARD: Colour = [255, 249, 240];
/** What the service lets this host arrange, and what is left of it for his small camera. */
const PICTURE = { width: 1080, height: 1920 };
/**
 * Two thirds of PICTURE in both directions, so one factor converts x and y.
 */
const STREAM = { width: 720, height: 1280 };

/**
 * One frame of a single colour: BLUE becomes 0x2040c0. The file's ending selects the format, which
 * is how the same call makes a film and a picture. Without -y the file must not exist yet, so
 * gone.png is removed before it is drawn again.
 */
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

const onBusyMachine = { timeout: 400_000 };

beforeAll(async () => {
  await draw(BLUE, "1280x720", "camera.y4m");
  await draw(RED, "200x100", "picture.png");
});

/** Where a point of the stream is seen in the window. */
async function seenAt(page: Page, [x, y]: Point): Promise<Point> {
  const box = await page.locator("#previewContainer").boundingBox();
  if (!box) throw new Error("no preview");
  // The arrangement is fitted whole into the box and centred. In a box of 600 by 960 the scale is
  // min(0.556, 0.5) = 0.5, the picture is 540 wide with 30 free on each side, and the point [540,
  // 960] lies 300 right of and 480 below the box's corner.
  const scale = Math.min(box.width / PICTURE.width, box.height / PICTURE.height);
  return [
    box.x + (box.width - PICTURE.width * scale) / 2 + x * scale,
    box.y + (box.height - PICTURE.height * scale) / 2 + y * scale,
  ];
}

async function drag(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(...(await seenAt(page, from)));
  await page.mouse.down();
  // The steps give the page several mouse moves between press and release, instead of one jump.
  await page.mouse.move(...(await seenAt(page, to)), { steps: 5 });
  await page.mouse.up();
}

/** The colour of one point of a picture or film. */
async function colourAt(file: string, [x, y]: Point): Promise<Colour> {
  // Cuts out a single pixel. With exact=1 ffmpeg does not round the position to the coarser colour
  // grid of subsampled film.
  const crop = `crop=1:1:${Math.round(x)}:${Math.round(y)}:exact=1,format=rgb24`;
  const args = ["-v", "error", "-i", file, "-vf", crop, "-frames:v", "1", "-f", "rawvideo", "-"];
  const { stdout } = await run("ffmpeg", args, { encoding: "buffer" });
  return [stdout[0] ?? 0, stdout[1] ?? 0, stdout[2] ?? 0];
}

/** The colour that the preview shows at a point of the stream. */
async function colourSeen(page: Page, point: Point): Promise<Colour> {
  const path = join(media, "window.png");
  await page.screenshot({ path });
  // Takes a window coordinate as a pixel of the screenshot, which holds at a device pixel ratio of
  // 1. The screenshot's file is the same each time, so calls must follow one another.
  return colourAt(path, await seenAt(page, point));
}

/** As the assistant's window does it; the words are a blank, so that the card has one colour. */
async function putCard(program: Program, page: Page): Promise<void> {
  const line = await program.shellOf(page);
  // evaluate passes one argument into the shell's page, hence the name and the data in one tuple.
  const ask = (event: string, ...data: string[]) =>
    line.evaluate((host, [name, given]) => host.call("zdv-ipc-service-invoke-to", name, given), [
      event,
      { windowParams: [WindowType.STREAMING], data },
    ] as const);
  let card: string | undefined;
  // Keeps the id in card as a side effect; once the poll below has passed, card is set for
  // OPEN_WINDOW.
  const findCard = async () => {
    const tools = (await ask("GET_LIVE_TOOLS")) as { name: string; id: string }[];
    card = tools.find(({ name }) => name === "贴片")?.id;
    return card;
  };
  await expect.poll(findCard, soon).toBeDefined(); // the toolbox comes after the workbench
  expect(await ask("OPEN_WINDOW", "live-toolbox", card!)).toBe(true);
  const toolbox = page.frameLocator("[aria-label=live-bench-copy-toolbox]");
  await write(toolbox.getByLabel("贴片文字"), "\u3000");
  await toolbox.getByRole("button", { name: "显示" }).click();
}

/** Where the service keeps the newest push, once its first seconds can be watched. */
async function recordingOf(program: Program): Promise<string> {
  let address = "";
  // Before there is a push the address stays empty and nothing is fetched. The last round leaves
  // the address in the outer variable.
  await expect
    .poll(async () => {
      address = (await program.service("state")).pushes[0]?.recording ?? "";
      return address !== "" && (await fetch(address)).ok;
    }, soon)
    .toBe(true);
  return address;
}

/** By the windows that a host uses for it. */
async function addText(program: Program, page: Page, text: string): Promise<void> {
  await page.getByRole("button", { name: "添加元素", exact: true }).click();
  const kinds = await program.window(WindowType.CREATE_SOURCE, soon.timeout);
  await kinds.getByRole("tab", { name: "素材中心" }).click();
  await kinds.getByText("文本", { exact: true }).click();
  const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
  await editor.getByPlaceholder("输入文本").fill(text);
  await editor.getByRole("button", { name: "添加至画布" }).click();
  await page.getByText(text, { exact: true }).waitFor(soon);
  // Covers both cases, an editor that has closed after adding and one that is still open.
  if (!editor.isClosed()) await editor.close();
}

async function probe(address: string) {
  const entries = "stream=codec_type,codec_name,width,height";
  const args = ["-v", "error", "-show_entries", entries, "-of", "json", address];
  const { stdout } = await run("ffprobe", args);
  const { streams } = JSON.parse(stdout) as { streams: { codec_name: string }[] };
  // Sorted by codec name, so that the comparison does not depend on which stream the recording
  // lists first.
  return { streams: streams.toSorted((a, b) => a.codec_name.localeCompare(b.codec_name)) };
}

/**
 * The largest distance in one channel. CARD and WHITE differ by 0, 6 and 15, so the result is 15,
 * and the limit of 12 used below still tells them apart.
 */
function difference(a: Colour, b: Colour): number {
  return Math.max(...a.map((value, index) => Math.abs(value - (b[index] ?? 0))));
}

test(
  "the stream shows camera, picture and text where the preview does, until the host pauses",
  onBusyMachine,
  async ({ program }) => {
    const page = await signedIn(program);
    await page.getByRole("button", { name: "摄像头" }).click(soon);
    // its editor comes by itself, and takes the screen's real pointer
    await (await program.window(WindowType.SOURCE_EDIT, soon.timeout)).close();
    // Full blocks leave no gaps as letters would, so the point in the text's middle meets its
    // colour.
    await addText(program, page, "███");
    await dropFiles(page, [join(media, "picture.png")]);

    // both fill the width in the middle; the picture is made half as large and moved
    const seen = (point: Point) => colourSeen(page, point);
    await expect.poll(async () => difference(await seen([540, 960]), RED), soon).toBeLessThan(12);
    // Without a distance this is a plain click on the picture. It is 1080 by 540 then, from y 690
    // to 1230; the next drag takes it just inside its lower right corner and moves that by -540
    // and -270, which leaves 540 by 270 with its middle at [270, 825].
    await drag(page, [540, 960], [540, 960]);
    await drag(page, [1076, 1230], [536, 960]);
    await drag(page, [270, 825], [450, 1350]);
    // The last drag puts the picture at x 180 to 720 and y 1215 to 1485, clear of the text. The
    // camera, 1080 by about 608, covers y 656 to 1264, so [900, 960] shows it alone and [1050,
    // 1800] lies outside everything.
    const points: Record<string, readonly [Point, Colour]> = {
      picture: [[450, 1350], RED],
      camera: [[900, 960], BLUE],
      text: [[540, 960], WHITE],
      nothing: [
        [1050, 1800],
        [0, 0, 0],
      ],
    };
    const showsAll = async () => {
      for (const [name, [point, colour]] of Object.entries(points)) {
        await expect
          .poll(async () => difference(await seen(point), colour), { ...soon, message: name })
          .toBeLessThan(12);
      }
    };
    await showsAll();

    await makeLive(page);
    await putCard(program, page);
    // showsAll and the check of the recording read this record when they run, so both include the
    // card from here on.
    points["card"] = [[540, 384], CARD];
    await showsAll();
    expect((await program.service("state")).pushes).toEqual([]);
    await page.getByRole("button", { name: "立即开播" }).click();
    await page.getByRole("button", { name: "继续直播" }).click(soon);
    await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
    const recording = await recordingOf(program);
    const { streams } = await probe(recording);
    expect(streams).toEqual([
      { codec_name: "aac", codec_type: "audio" },
      { codec_name: "h264", codec_type: "video", ...STREAM },
    ]);
    // the window is not filmed while the machine encodes: it has shown these colours already
    const wrong: string[] = [];
    // The picture's point [450, 1350] is looked up at [300, 900] in the recording.
    const scale = STREAM.width / PICTURE.width;
    for (const [name, [[x, y], colour]] of Object.entries(points)) {
      const received = await colourAt(recording, [x * scale, y * scale]);
      if (difference(received, colour) >= 12) wrong.push(name);
    }
    expect(wrong).toEqual([]);
    // Would also be true without any push; recordingOf has already made sure that there is one.
    const isArriving = async () => !(await program.service("state")).pushes[0]?.until;
    expect(await isArriving()).toBe(true);
    await page.getByRole("button", { name: "暂停/结束直播" }).click();
    await page.getByRole("button", { name: "暂停直播" }).click();
    await expect.poll(isArriving, soon).toBe(false);
    await page.getByRole("button", { name: "继续直播" }).waitFor(soon);
    expect(await footersTooWide(page)).toEqual([]);
    await page.getByRole("button", { name: "结束直播" }).click(soon);
    // The button in the page and the one that confirms have the same label, so this one is sought
    // within the dialog.
    await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click();
    await expect
      .poll(async () => (await program.service("state")).lives[0]?.roomStatus, soon)
      .toBe(LiveRoomStatus.END);

    // whoever reads a log must not be able to push
    const [live] = (await program.service("state")).lives;
    const { logs } = program.folders;
    const written = readdirSync(logs, { withFileTypes: true, recursive: true }).flatMap((file) =>
      file.isFile() ? [readFileSync(join(file.parentPath, file.name), "utf8")] : [],
    );
    // Compares a boolean, so that a failure prints neither the logs nor the key.
    expect(written.join("\n").includes(live!.streamKey)).toBe(false);
  },
);

/** On which small screens the live's buttons would lie over the comments. */
async function footersTooWide(page: Page): Promise<number[]> {
  const session = await page.context().newCDPSession(page);
  const wrong: number[] = [];
  for (const width of [1080, 1280, 1366, 1440]) {
    // A deviceScaleFactor of 0 leaves the window's own factor in force.
    const screen = { width, height: 720, deviceScaleFactor: 0, mobile: false };
    await session.send("Emulation.setDeviceMetricsOverride", screen);
    const isTooWide = await page
      .locator("[data-guide-target=stream-footer]")
      .evaluate((footer) => footer.scrollWidth > footer.clientWidth);
    if (isTooWide) wrong.push(width);
  }
  await session.detach(); // the window has its own size again
  return wrong;
}

const missingIn = (page: Page) => page.getByRole("dialog").filter({ hasText: "文件缺失" });
const scenesFile = (program: Program) => join(program.scenes, "scenes.json");

test(
  "the next start has the same scenes, also with a file cut in half or in another folder",
  onBusyMachine,
  async ({ program }) => {
    // Asks for the window each time, because a page from before a restart is closed. The point is
    // the middle of the picture as the first test left it.
    const seen = () =>
      program.window(WindowType.STREAMING).then((page) => colourSeen(page, [450, 1350]));
    await draw(WHITE, "200x100", "gone.png");
    const workbench = await program.window(WindowType.STREAMING);
    const ending = workbench.frameLocator("[aria-label=zdv-ending]");
    await ending.getByRole("button", { name: "返回" }).click(soon);
    await dropFiles(workbench, [join(media, "gone.png")]);
    const saved = () => readFileSync(scenesFile(program), "utf8");
    // The program may end only after the new picture is in the saved scenes, or the next start
    // would not miss it.
    await expect.poll(saved, soon).toContain("gone.png");
    await program.end();
    const moved = join(media, "moved");
    mkdirSync(moved);
    renameSync(join(media, "picture.png"), join(moved, "picture.png"));
    rmSync(join(media, "gone.png"));
    await program.start();
    const page = await program.window(WindowType.STREAMING);
    const missing = missingIn(page);
    const rows = () => missing.locator("tbody tr").allInnerTexts();
    // Two rows: picture.png has moved and gone.png is deleted. The chosen folder holds just the
    // first, so the second stays listed after the replacement.
    await expect.poll(async () => (await rows()).length, soon).toBe(2);
    program.chooseFolder(moved);
    await missing.getByRole("button", { name: "批量替换" }).click();
    await missing.getByRole("button", { name: "picture.png" }).waitFor(soon);
    const confirm = missing.getByRole("button", { name: "确认" });
    await brings(page, () => confirm.click(), "设置成功");
    expect(await rows()).toEqual([expect.stringContaining("gone.png")]);
    await missing.getByRole("button", { name: "取消" }).click();
    await expect.poll(async () => difference(await seen(), RED), soon).toBeLessThan(12);
    const warning = page.getByRole("button", { name: "文件缺失", exact: true });
    await draw(WHITE, "200x100", "gone.png"); // its drive is back
    await warning.click();
    await warning.waitFor({ ...soon, state: "detached" });
    // Deleted again, so that the last start has a file to miss and shows the dialog that is
    // cancelled there.
    rmSync(join(media, "gone.png"));

    await program.end();
    const file = scenesFile(program);
    // Done after the program has ended, so that it cannot write the file anew over the cut.
    truncateSync(file, Math.floor(statSync(file).size / 2));
    // the copy that serves instead may be of before the repair
    copyFileSync(join(moved, "picture.png"), join(media, "picture.png"));
    // picture.png now lies at its old and its new path, so the point must be red whichever of them
    // the restored scenes name.
    await program.start();
    const again = await program.window(WindowType.STREAMING);
    await missingIn(again).getByRole("button", { name: "取消" }).click(soon);
    await expect.poll(async () => difference(await seen(), RED), soon).toBeLessThan(12);
  },
);
