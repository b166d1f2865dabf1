import { join } from "node:path";

import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "./program.ts";
import { drag, hand, pointAt, press, pressRight } from "./screenMouse.ts";
import { drawPicture, dropFiles, makeLive, mediaFolder, signedIn, soon } from "./workbenchHost.ts";

const media = mediaFolder();

/** Of the nearest part around it that can be scrolled. */
const scrolled = (element: Locator) =>
  element.evaluate((start) => {
    let part: Element | null = start;
    while (part && !/auto|scroll/.test(getComputedStyle(part).overflowY)) part = part.parentElement;
    return part?.scrollTop;
  });

/** There and back; what lies beneath the mouse meanwhile is another part of the list. */
async function turnWheel(program: Program, over: Locator, first: 4 | 5 = 5): Promise<void> {
  const before = await scrolled(over);
  await pointAt(program, over);
  const turn = (button: number, moves: boolean) =>
    expect
      .poll(async () => {
        hand(program, "click", button);
        return (await scrolled(over)) !== before;
      }, soon)
      .toBe(moves);
  await turn(first, true);
  await turn(9 - first, false);
}

async function pullSlider(program: Program, page: Page): Promise<void> {
  const slider = page.getByRole("slider").first();
  const value = () => slider.getAttribute("aria-valuenow");
  const before = await value();
  await drag(program, slider, [-40, 0], () => expect.poll(value, soon).not.toBe(before));
}

type Size = readonly [width: number, height: number];
const SCREEN: Size = [1920, 1080];
const sizeOf = (page: Page) => page.evaluate<Size>("[innerWidth, innerHeight]");
const placeOf = (page: Page) => page.evaluate<Size>("[screenX, screenY]");

/** By the corner at the lower right. Returns the size that the window has then. */
async function pullCorner(program: Program, page: Page, [x, y]: Size): Promise<Size> {
  const [width, height] = await sizeOf(page);
  const [left, top] = await placeOf(page);
  hand(program, "mousemove", left + width - 20, top + height - 20);
  hand(program, "mousemove", left + width - 2, top + height - 2, "sleep", 0.1, "mousedown", 1);
  hand(program, "sleep", 0.1, "mousemove_relative", "--", x, y);
  const pulled: Size = [width + x, height + y];
  await expect.poll(() => sizeOf(page), soon).toEqual(pulled);
  hand(program, "mouseup", 1);
  return pulled;
}

/** By a double click on its head, which maximises a window and brings it back. */
async function arrange(program: Program, page: Page, size: Size): Promise<void> {
  await press(program, page.locator("[data-drag]").first(), 2);
  await expect.poll(() => sizeOf(page), soon).toEqual(size);
}

/** In the place of what stands in the field that has the keyboard. */
function writeInstead(program: Program, text: string): void {
  hand(program, "key", "ctrl+a", "type", text);
  hand(program, "key", "Return");
}

test(
  "the screen's own mouse and keys do in the workbench, a tool window and a frame of the service what a host means",
  { timeout: 600_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const pictures = Array.from({ length: 20 }, (_, index) => join(media, `picture${index}.png`));
    for (const path of pictures) await drawPicture(path, [32, 64, 192], 200, 100);
    await dropFiles(page, pictures.slice(0, -1));
    const row = (name: string) => page.locator(`[data-source="${name}"]`);
    await row("picture18.png").waitFor(soon);
    await makeLive(page);
    await dropFiles(page, pictures.slice(-1), "[aria-label=zdv-live-comments]");
    await row("picture19.png").waitFor(soon);
    const { id: liveId } = (await program.service("state")).lives[0]!;
    for (let line = 1; line <= 30; line++)
      await program.service("comment", { liveId, nick: "小满", content: `第${line}句` });

    const useWorkbench = async (named: string, name: string) => {
      await turnWheel(program, row("picture19.png"));
      await pullSlider(program, page);
      await pressRight(program, row(named));
      await press(program, page.getByRole("menuitem", { name: "重命名" }));
      await page.getByRole("dialog").getByRole("textbox").waitFor(soon);
      writeInstead(program, name);
      await row(name).waitFor(soon);
    };
    const useFrame = async (words: string) => {
      const comments = page.frameLocator("[aria-label=zdv-live-comments]");
      await turnWheel(program, comments.getByText("第28句"), 4);
      const field = comments.getByRole("textbox");
      await press(program, field);
      const slip = "x".repeat(40);
      hand(program, "type", slip);
      await expect.poll(() => field.inputValue(), soon).toBe(slip);
      await press(program, field, 2); // takes the word
      hand(program, "type", words);
      hand(program, "key", "Return");
      await comments.getByText(words).waitFor(soon);
    };
    /** It stands where he has left it the last time. Returns where he leaves it now. */
    const useTool = async (source: string, left?: Size): Promise<Size> => {
      await pressRight(program, row(source));
      await press(program, page.getByRole("menuitem", { name: "滤镜" }));
      const tool = await program.window(WindowType.FILTER_EDIT, soon.timeout);
      if (left) await expect.poll(() => placeOf(tool), soon).toEqual(left);
      const [x, y] = await placeOf(tool);
      const moved: Size = [x - 100, y + 40];
      await drag(program, tool.locator("[data-drag]"), [-100, 40], () =>
        expect.poll(() => placeOf(tool), soon).toEqual(moved),
      );
      await press(program, tool.getByRole("button", { name: "增加" }));
      await press(program, tool.getByRole("menuitem", { name: "色度键" }));
      await tool.getByRole("dialog").getByRole("textbox").waitFor(soon);
      writeInstead(program, "mine");
      await press(program, tool.getByRole("button", { name: "mine" }));
      const small = await pullCorner(program, tool, [-300, -290]);
      await turnWheel(program, tool.getByRole("slider").first());
      await pullSlider(program, tool);
      await arrange(program, tool, SCREEN);
      await pullSlider(program, tool);
      await arrange(program, tool, small);
      await press(program, tool.getByRole("button", { name: "关闭", exact: true }).first());
      return moved;
    };

    await press(program, page.getByRole("button", { name: "直播设置" }));
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING, soon.timeout);
    await press(program, settings.getByRole("tab", { name: "自定义设置" }));
    await press(program, settings.getByRole("checkbox", { name: "窗口大小支持自由调整" }));
    await press(program, settings.getByRole("button", { name: "关闭" }));

    await useWorkbench("picture18.png", "normal");
    await useFrame("normal");
    const left = await useTool("normal");
    const pulled = await pullCorner(program, page, [40, 30]);
    await arrange(program, page, SCREEN);
    await useWorkbench("picture17.png", "maximised");
    await useFrame("maximised");
    await useTool("maximised", left);
    await arrange(program, page, pulled);
  },
);
