import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, expect } from "vitest";

import { FilterListAction } from "#common/filterListAction.ts";
import { CLUT_FILTER } from "#common/filterTypes.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "./program.ts";

/** Other windows change the programme by asking the workbench: what counts is its picture. */
const media = mkdtempSync(join(tmpdir(), "windows-media-"));
const camera = join(media, "camera.y4m");
const BLUE = [32, 64, 192];
const film = "color=0x2040c0:s=1280x720:r=25";
execFileSync("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", film, "-frames:v", "1", camera]);
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${camera}`,
].join(" ");
afterAll(() => rmSync(media, { recursive: true, force: true }));

const onBusyMachine = { timeout: 180_000 };
const soon = { timeout: 30_000 };

const preview = async (page: Page) =>
  sharp(await page.locator("#previewContainer").screenshot()).removeAlpha();

/** Red, green and blue in the middle of the preview. */
async function seen(page: Page): Promise<number[]> {
  const picture = await preview(page);
  const { width, height } = await picture.metadata();
  const point = { left: Math.round(width / 2), top: Math.round(height / 2), width: 1, height: 1 };
  return [...(await picture.extract(point).raw().toBuffer())];
}

async function brightest(page: Page): Promise<number> {
  const { channels } = await (await preview(page)).greyscale().stats();
  return channels[0]?.max ?? 0;
}

const isBlue = (colour: readonly number[]) =>
  colour.every((part, index) => Math.abs(part - BLUE[index]!) < 10);

const cameraId = (workbench: Page) =>
  workbench.evaluate<string>("store.streaming.getCurrentDefaultCamera().id");

async function signedIn(program: Program): Promise<Page> {
  await program.signIn();
  const page = await program.window(WindowType.STREAMING);
  await page.getByRole("button", { name: "摄像头" }).waitFor(soon);
  return page;
}

test(
  "a look that is chosen in a camera's editor is seen; one for a camera that is gone does no harm",
  onBusyMachine,
  async ({ program }) => {
    const workbench = await signedIn(program);
    await workbench.getByRole("button", { name: "摄像头" }).click();
    const editor = await program.window(WindowType.SOURCE_EDIT);
    await expect.poll(async () => isBlue(await seen(workbench)), soon).toBe(true);

    const sourceId = await cameraId(workbench);
    const host = await program.hostOf(editor);
    const tell = (event: string, payload: object) =>
      host.evaluate((line, message) => line.post("send-to-window-by-type", message), {
        targetType: WindowType.STREAMING,
        fromId: 0,
        event,
        payload,
      });
    const setting = { is_open_clut: true, clut_id: 4 };
    const filter = { name: "通用滤镜", type: CLUT_FILTER, setting };
    await tell(IpcChannel.EVENT_FILTER_ACTION, {
      sourceId: "gone",
      filter,
      action: FilterListAction.DELETE,
    });
    await tell(IpcChannel.EVENT_FILTER_ACTION, {
      sourceId,
      filter,
      action: FilterListAction.UPDATE,
    });
    await expect.poll(async () => (await seen(workbench))[0], soon).toBeGreaterThan(45);
    await editor.getByRole("button", { name: "关闭" }).click();
    await expect.poll(() => program.isOpen(WindowType.SOURCE_EDIT), soon).toBe(false);
  },
);

test(
  "a text is added, written and shown by its own windows",
  onBusyMachine,
  async ({ program }) => {
    const workbench = await program.window(WindowType.STREAMING);
    expect(await brightest(workbench)).toBeLessThan(150);
    await workbench.getByRole("button", { name: "添加元素" }).click();
    const chooser = await program.window(WindowType.CREATE_SOURCE);
    await chooser.getByRole("tab", { name: "素材中心" }).click();
    await chooser.getByRole("button", { name: "文本" }).click();
    await expect.poll(() => program.isOpen(WindowType.CREATE_SOURCE), soon).toBe(false);

    const editor = await program.window(WindowType.SOURCE_EDIT);
    await editor.getByRole("textbox", { name: "文本" }).fill("今晚八点");
    await editor.getByRole("button", { name: "添加至画布" }).click();
    await expect.poll(() => brightest(workbench), soon).toBeGreaterThan(230);
    await workbench.getByText("今晚八点").waitFor();
  },
);
