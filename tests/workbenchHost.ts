import { execFile } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, expect } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { StreamLine } from "#localservice/lives.ts";

import { type Program, soon, write } from "./program.ts";

/** What a host does and sees in the workbench, for tests of whole evenings. */

const run = promisify(execFile);
export { soon };

export type Colour = readonly [red: number, green: number, blue: number];

/** Round the words of the picture that viewers of a punished live get instead. */
export const COVER: Colour = [24, 23, 21];

/** A folder of its own for a test file's pictures and films, as long as that runs. */
export function mediaFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "workbench-media-"));
  afterAll(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export async function drawPicture(path: string, [r, g, b]: Colour, width: number, height: number) {
  const background = { r, g, b };
  await sharp({ create: { width, height, channels: 3, background } }).toFile(path);
}

/** With it a receiver that takes nothing is noticed soon: a still picture finds room in the system for a minute. */
export async function makeRestlessFilm(path: string): Promise<void> {
  const source = "testsrc2=s=640x360:r=25:d=2,noise=alls=60:allf=t";
  const codec = ["-c:v", "libx264", "-preset", "ultrafast", "-pix_fmt", "yuv420p"];
  await run("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", source, ...codec, path]);
}

export async function signedIn(program: Program): Promise<Page> {
  await program.signIn();
  const page = await program.window(WindowType.STREAMING, soon.timeout);
  await page.getByRole("button", { name: "摄像头" }).waitFor(soon);
  return page;
}

/** Completes when the program has noticed. */
export async function killPage(program: Program, page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // the service says whether a lost page comes back; the workbench asks it after its start
  await expect.poll(() => program.stored("config")[StoreKey.IS_CRASH_RELOAD_PAGE], soon).toBe(true);
  const noticed = () => program.stored("config")[StoreKey.RELOAD_PAGE_LAST_TIME];
  const lastTime = noticed();
  session.send("Page.crash").catch(() => {}); // nobody is left to answer
  await expect.poll(noticed, soon).not.toBe(lastTime);
}

/** His page dies on the air; the next one comes by itself, with those frames of the service. */
export async function losePage(
  program: Program,
  page: Page,
  modules: readonly string[] = [],
): Promise<Page> {
  await killPage(program, page);
  // the new page removes it when it has taken over
  const begun = () => program.stored("config")[StoreKey.MAIN_CRASH_RELOAD_START_TIME];
  await expect.poll(begun, soon).toBeUndefined();
  const framed = async () => {
    const frames = await program.frames();
    return modules.filter((name) => frames.some((address) => address.includes(`/${name}/`)));
  };
  await expect.poll(framed, soon).toEqual(modules);
  await program.connect();
  return program.window(WindowType.STREAMING, soon.timeout);
}

/** As from the file manager: with their paths. */
export async function dropFiles(
  page: Page,
  files: readonly string[],
  over = "#previewContainer",
): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const box = await page.locator(over).boundingBox();
  if (!box) throw new Error(`no ${over}`);
  const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const data = { items: [], files: [...files], dragOperationsMask: 1 };
  const send = (type: "dragEnter" | "dragOver" | "drop") =>
    session.send("Input.dispatchDragEvent", { type, ...place, data });
  // a frame that has no use for them lets them through to the page
  const isOverFrame = () =>
    page.evaluate(({ x, y }) => document.elementFromPoint(x, y)?.localName === "iframe", place);
  for (let isPages = false; !isPages;) {
    const wasFrames = await isOverFrame();
    await send("dragEnter");
    await send("dragOver");
    isPages = !wasFrames && !(await isOverFrame()); // one that has just come takes them, too
  }
  await send("drop");
  await session.detach();
}

/** A new live, chosen and ready to begin. */
export async function makeLive(page: Page, title = "第一场"): Promise<void> {
  await page.getByRole("button", { name: /^(创建|选择)场次$/ }).click(soon);
  const selector = page.locator("[aria-label=live-selector]");
  await write(selector.contentFrame().getByLabel("标题"), title);
  await selector.contentFrame().getByRole("button", { name: "保存" }).click();
  await page.getByRole("button", { name: "立即开播" }).waitFor(soon);
  // files that are dropped while a frame goes under them: Chromium may never answer
  await selector.waitFor({ state: "hidden", ...soon });
}

/** From the button until the service has the stream; a small camera is asked about. */
export async function goOnAir(page: Page): Promise<void> {
  await page.getByRole("button", { name: "立即开播", exact: true }).click(soon);
  const anyway = page.getByRole("button", { name: "继续直播" });
  const onAir = page.getByRole("button", { name: "暂停/结束直播" });
  await anyway.or(onAir).first().waitFor(soon);
  if (await anyway.isVisible()) await anyway.click();
  await onAir.waitFor(soon);
}

/** The button that gives a part of the room's panels a window of its own. */
export const movingOut = (page: Page, part: string) =>
  page
    .locator("section", { has: page.getByRole("tab", { name: part }) })
    .getByRole("button", { name: "独立窗口" });

/** What shows for a moment only: the page itself looks for it, from before the click on. */
export async function brings(
  page: Page,
  click: () => Promise<unknown>,
  text: string,
): Promise<void> {
  const shown = page.waitForFunction(
    (wanted) => document.body.textContent.includes(wanted),
    text,
    soon,
  );
  await Promise.all([shown, click()]);
}

/** A notice is there for some seconds: on a busy machine a click from outside would come too late. */
export const clickInNotice = (page: Page, text: string, button: string) =>
  page.evaluate(
    ([wanted, label]) =>
      new Promise<void>((resolve) => {
        const look = setInterval(() => {
          const notices = [
            ...document.querySelectorAll("[role=alert], [role=status], [role=dialog]"),
          ];
          const wantedButton = notices
            .filter(({ textContent }) => textContent.includes(wanted!))
            .flatMap((notice) => [...notice.querySelectorAll("button")])
            .find(({ textContent }) => textContent === label);
          if (!wantedButton) return;
          clearInterval(look);
          wantedButton.click();
          resolve();
        }, 50);
      }),
    [text, button],
  );

/** Colours of a picture's middle column, or of another one, at these heights: from 0 at the top to 1. */
async function coloursAt(
  picture: Buffer,
  heights: readonly number[],
  across = 0.5,
): Promise<Colour[]> {
  const { data, info } = await sharp(picture)
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return heights.map((height) => {
    const row = Math.floor(height * info.height);
    const at = (row * info.width + Math.floor(across * info.width)) * info.channels;
    return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0];
  });
}

/** Of an upright picture, as the preview shows it. */
export async function previewColours(page: Page, heights: readonly number[]): Promise<Colour[]> {
  const preview = sharp(await page.locator("#previewContainer").screenshot());
  const { width, height } = await preview.metadata();
  const share = Math.min(height, (width * 16) / 9) / height;
  return coloursAt(
    await preview.toBuffer(),
    heights.map((each) => (1 - share) / 2 + each * share),
  );
}

/** By their recordings: who waits for a picture asks for it all the time, and there is a new one with each piece. */
const newest = new Map<string, { playlist: string; picture: Buffer }>();

/** The first picture of the newest piece of a stream that the service has recorded. */
export async function newestPicture(recording = ""): Promise<Buffer> {
  const playlist = await (await fetch(recording)).text();
  const known = newest.get(recording);
  if (known?.playlist === playlist) return known.picture;
  const from = ["-live_start_index", "-1", "-i", recording];
  const as = ["-frames:v", "1", "-pix_fmt", "rgb24", "-c:v", "png", "-f", "image2pipe", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const { stdout: picture } = await run("ffmpeg", ["-v", "error", ...from, ...as], options);
  newest.set(recording, { playlist, picture });
  return picture;
}

/** The newest picture that the service has received, by any line or by this one. */
export async function receivedPicture(program: Program, line?: StreamLine): Promise<Buffer> {
  const { pushes } = await program.service("state");
  const push = line ? pushes.find((one) => one.line === line) : pushes[0];
  return newestPicture(push?.recording);
}

/** All that viewers have seen in the last seconds, as that filter gives it: pixels of three bytes. */
export async function receivedPictures(
  program: Program,
  seconds: number,
  filter: string,
): Promise<Buffer> {
  const [push] = (await program.service("state")).pushes;
  const segments = Math.ceil(seconds / 2) + 1; // of two seconds each
  const from = ["-live_start_index", `-${segments}`, "-t", `${seconds}`, "-i", push!.recording];
  const as = ["-an", "-vf", `${filter},format=rgb24`, "-f", "rawvideo", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const { stdout } = await run("ffmpeg", ["-v", "error", ...from, ...as], options);
  return stdout;
}

export const receivedColours = async (
  program: Program,
  heights: readonly number[],
  line?: StreamLine,
  across?: number,
) => coloursAt(await receivedPicture(program, line), heights, across);
