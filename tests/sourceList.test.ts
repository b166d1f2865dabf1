/*
 * Drives the host's list of sources by mouse and keyboard and checks that the order of its rows is
 * also the order of the layers, both in the preview and in the stream that viewers receive.
 * `pictures` fixes three bars of unequal height, `promised` works out from a list of names which
 * colour must lie at each of `HEIGHTS`, and `likened` levels out small errors of colour before the
 * comparison. The steps build on one another: a `drag` starts from the order that the `agree`
 * before it has confirmed.
 */
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";
import {
  brings,
  type Colour,
  drawPicture,
  dropFiles,
  makeLive,
  mediaFolder,
  previewColours,
  receivedColours,
  signedIn,
  soon,
} from "./workbenchHost.ts";

const media = mediaFolder();
const file = (name: string) => join(media, name);

/** Each fills the width in the middle of the picture, the later ones less of the height. */
const pictures: Record<string, { colour: Colour; height: number }> = {
  "red.png": { colour: [224, 32, 32], height: 300 },
  "green.png": { colour: [32, 192, 64], height: 200 },
  "blue.png": { colour: [32, 64, 192], height: 100 },
};
const WIDTH = 200;
/** Where all three lie, where two do, and where only the highest one does. */
const HEIGHTS = [0.5, 0.72, 0.87];

beforeAll(async () => {
  for (const [name, { colour, height }] of Object.entries(pictures))
    await drawPicture(file(name), colour, WIDTH, height);
  writeFileSync(file("notes.txt"), "今晚八点");
  // By its name this passes the check of formats that turns the notes away, and fails only when it
  // is loaded.
  writeFileSync(file("broken.mp4"), "no film at all");
});

/** Names from the front to the back; members of a group begin with a space. */
const rows = (page: Page) =>
  page
    .locator("[data-source]")
    .evaluateAll((all) =>
      all.map(({ dataset }) => (dataset["child"] ? " " : "") + dataset["source"]),
    );

/** What the list promises: at each height the first picture that reaches so far. */
function promised(names: readonly string[]): Colour[] {
  const layers = names.flatMap((name) => pictures[name.trim()] ?? []);
  // A picture as wide as a 9:16 frame takes height / WIDTH * 9/16 of the frame's height, half of
  // it on either side of the middle. Green reaches 200 / 200 * 9/16 / 2 = 0.28 from there, so it
  // covers 0.72 (0.22 away) but not 0.87 (0.37 away).
  return HEIGHTS.map((at) => {
    const covers = ({ height }: { height: number }) =>
      Math.abs(at - 0.5) < ((height / WIDTH) * (9 / 16)) / 2;
    // The order blue, green, red gives exactly these three colours; green, blue, red gives green,
    // green, red. Where no picture reaches, black is expected.
    return layers.find(covers)?.colour ?? [0, 0, 0];
  });
}

/** The same as wanted, but for what a camera's eye would not see; else as it was seen. */
function likened(seen: readonly Colour[], wanted: readonly Colour[]): readonly Colour[] {
  // Compared channel by channel: 239 still passes for 224, 240 does not. An empty list would pass
  // as well, hence the check of the length below.
  const isAlike = seen
    .flat()
    .every((part, index) => Math.abs(part - (wanted.flat()[index] ?? 0)) < 16);
  return seen.length > 0 && isAlike ? wanted : seen;
}

/** Lets a row go over another one, at that share of its height. */
async function drag(page: Page, name: string, over: string, share: number): Promise<void> {
  const [from, to] = await Promise.all(
    [name, over].map((each) => page.locator(`[data-source="${each}"]`).boundingBox()),
  );
  if (!from || !to) throw new Error(`no row ${name} or ${over}`);
  await page.mouse.move(from.x + 60, from.y + from.height / 2);
  await page.mouse.down();
  // Several moves instead of one jump give the page a run of pointer events to follow. A negative
  // share ends above the other row: -1.5 is one and a half row heights over its upper edge.
  await page.mouse.move(to.x + 60, to.y + to.height * share, { steps: 8 });
  await page.mouse.up();
}

test(
  "files that cannot be shown are refused; the others lie in list, preview and stream as the host drags them",
  { timeout: 600_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const refused = (files: string[], words: string) =>
      brings(page, () => dropFiles(page, files), words);
    // One file more than the limit, and the whole drop is refused: no row is left of the first
    // fifty.
    await refused(Array<string>(51).fill(file("red.png")), "一次最多添加50个文件");
    await refused([file("notes.txt")], "当前不支持添加该格式的文件");
    expect(await rows(page)).toEqual([]);
    await refused([file("broken.mp4")], "检测到您添加的视频加载失败，请调整后再重试");
    // The broken film has kept its row. With the file gone, playing reports it missing, and the
    // row must be deleted to leave an empty list for what follows.
    rmSync(file("broken.mp4"));
    await page.getByRole("button", { name: "播放", exact: true }).click();
    await page.getByRole("button", { name: "文件缺失", exact: true }).waitFor(soon);
    await page.locator('[data-source="broken.mp4"]').click();
    await page.keyboard.press("Delete");
    await expect.poll(() => rows(page), soon).toEqual([]);

    await dropFiles(page, Object.keys(pictures).map(file));
    // Dropped as red, green, blue: the last one lies in front, so the smallest covers the least
    // and all three can be seen.
    await expect.poll(() => rows(page), soon).toEqual(["blue.png", "green.png", "red.png"]);
    await makeLive(page);
    await page.getByRole("button", { name: "立即开播" }).click();
    await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);

    // `received` is declared further down, which works because the first call comes after that
    // line.
    const agree = async (names: readonly string[]) => {
      await expect.poll(() => rows(page), soon).toEqual(names);
      const wanted = promised(names);
      const places = { preview: () => previewColours(page, HEIGHTS), stream: received };
      for (const [place, look] of Object.entries(places))
        await expect
          .poll(async () => likened(await look(), wanted), {
            ...soon,
            message: `${place}: ${names.join()}`,
          })
          .toEqual(wanted);
    };
    const received = () => receivedColours(program, HEIGHTS);
    await agree(["blue.png", "green.png", "red.png"]);
    await drag(page, "blue.png", "green.png", 0.8);
    await agree(["green.png", "blue.png", "red.png"]);

    // The group takes the place of red at the back, so the colours stay as they were; its own name
    // has no picture and adds no layer.
    await page.locator('[data-source="red.png"]').click({ button: "right" });
    await page.getByRole("menuitem", { name: "分组" }).hover();
    await page.getByRole("menuitem", { name: "新建分组" }).click();
    await page.getByRole("dialog").getByRole("button", { name: "确定" }).click();
    await agree(["green.png", "blue.png", "分组", " red.png"]);
    await drag(page, "green.png", "分组", 0.5);
    await agree(["blue.png", "分组", " green.png", " red.png"]);
    await drag(page, "分组", "blue.png", 0.2);
    await agree(["分组", " green.png", " red.png", "blue.png"]);
    // Red leaves the group for the very front and, being the tallest, hides the others at all
    // three heights.
    await drag(page, "red.png", "分组", -1.5);
    const arranged = ["red.png", "分组", " green.png", "blue.png"];
    await agree(arranged);

    // viewers see nothing of a screen before the host has pointed at one
    await page.getByRole("button", { name: "添加元素" }).click();
    const chooser = await program.window(WindowType.CREATE_SOURCE, soon.timeout);
    await chooser.getByRole("button", { name: "桌面共享", exact: true }).click(soon);
    const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
    const screens = editor.getByRole("button", { name: "显示器" });
    await screens.getByText("请选择").waitFor(soon);
    // The new row has no entry in `pictures`, so the colours asked for are those from before it
    // was added.
    await agree(["桌面共享", ...arranged]);
    await screens.click();
    await editor.getByRole("option").first().click(soon);
    const wanted = promised(arranged);
    // `likened` hands back something other than `wanted` only if the colours differ clearly, so
    // this waits until the screen has changed the picture at one of the heights at least.
    await expect.poll(async () => likened(await received(), wanted), soon).not.toEqual(wanted);
  },
);
