/*
 * Feeds the browser a drawn camera film and tells from colours in the preview where the picture
 * behind the camera shows through. The first test turns the green screen on, resets its settings,
 * marks a region that must stay, and accepts settings that the service recommends. The second puts
 * a picture from the host's library behind him; it neither signs in nor adds a camera, so it needs
 * the workbench as the first one leaves it. Both look through seenThrough, at the same fixed
 * heights.
 */
import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "../program.ts";
import {
  brings,
  type Colour,
  drawPicture,
  dropFiles,
  mediaFolder,
  previewColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const BEHIND: Colour = [230, 120, 40];
const [WIDTH, HEIGHT] = [720, 1280];
/** In the picture's middle, from the top: lit cloth, the host, his green goods, and cloth in the dark. */
const PLACES = [0.12, 0.4, 0.7, 0.9];

const media = mediaFolder();
const camera = join(media, "camera.y4m");
// Set as the module loads, so before the hooks and the tests run. The first switch puts a fake
// camera in place of a real one, the second names the film that it plays, which beforeAll has yet
// to write.
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${camera}`,
].join(" ");

/** A host before a green cloth that a lamp lights from above; before him lies something green. */
function drawCamera(x: number, y: number): Colour {
  // The shapes are tried from front to back, and the first that fits gives the colour: the goods
  // hide the host, and he hides the cloth. The goods lie around y = 0.7, which is the third of the
  // places.
  if (Math.abs(x - 0.5) < 0.15 && Math.abs(y - 0.7) < 0.08) return [30, 160, 60];
  // An ellipse around (0.5, 0.55). In the middle column it reaches from y = 0.23 to 0.87, so the
  // places 0.12 and 0.9 fall on the cloth, and 0.4 on the host's face.
  if (Math.hypot((x - 0.5) / 0.32, (y - 0.55) / 0.32) < 1)
    return y < 0.5 ? [214, 160, 130] : [60, 60, 90];
  // The light falls off downwards: about 0.98 at y = 0.12, which gives [32, 148, 51], and 0.14 at
  // y = 0.9, which gives [5, 21, 7]. Without the limit of 0.9 it would drop below zero at the
  // lower edge.
  const light = 1 - 1.06 * Math.min(y, 0.9) ** 2;
  return [32 * light, 150 * light, 52 * light];
}

beforeAll(async () => {
  // Three bytes for each pixel, row after row: the pixel at x = 1, y = 2 begins at byte 3 * (2 *
  // 720 + 1) = 4323.
  const data = Buffer.alloc(WIDTH * HEIGHT * 3);
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++)
      data.set(drawCamera(x / WIDTH, y / HEIGHT).map(Math.round), 3 * (y * WIDTH + x));
  const picture = join(media, "camera.png");
  await sharp(data, { raw: { width: WIDTH, height: HEIGHT, channels: 3 } }).toFile(picture);
  // Needs the finished PNG, hence the await before it. The call blocks until the film is written,
  // and throws if ffmpeg fails, so no test starts without a camera.
  execFileSync("ffmpeg", ["-v", "error", "-i", picture, "-pix_fmt", "yuv420p", camera]);
  await drawPicture(join(media, "behind.png"), BEHIND, WIDTH, HEIGHT);
  await drawPicture(join(media, "studio.png"), [120, 60, 200], WIDTH, HEIGHT);
});

/** In the workbench's own store. */
const CAMERA = "store.streaming.getCurrentDefaultCamera()";

/** Which of the places show what lies behind the camera. */
async function seenThrough(workbench: Page, behind: Colour = BEHIND): Promise<boolean[]> {
  // A place counts as seen through when each of its three channels is less than 16 away from the
  // colour behind. Against [230, 120, 40], a colour of [240, 110, 40] passes and [250, 120, 40]
  // does not.
  const seen = await previewColours(workbench, PLACES);
  return seen.map((colour) => colour.every((part, i) => Math.abs(part - behind[i]!) < 16));
}

test(
  "a green screen suits itself to a badly lit cloth, leaves alone what the host marks, and takes advice",
  { timeout: 2 * RESTARTS },
  async ({ program }) => {
    const workbench = await signedIn(program);
    await dropFiles(workbench, [join(media, "behind.png")]);
    await workbench.getByText("behind.png", { exact: true }).waitFor(soon);
    await workbench.getByRole("button", { name: "添加元素" }).click();
    const chooser = await program.window(WindowType.CREATE_SOURCE);
    await chooser.getByRole("button", { name: "摄像头", exact: true }).click(soon);
    const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
    // Before the camera covers it, behind.png shows at these places, so four times false also
    // tells that the camera's picture has come.
    await expect.poll(() => seenThrough(workbench), soon).toEqual([false, false, false, false]);

    await editor.getByRole("tab", { name: "绿幕设置" }).click(soon);
    await editor.getByRole("switch", { name: "绿幕直播" }).click();
    // The switch alone removes the lit cloth and also the green goods; the cloth in the dark stays
    // until the settings are reset below.
    await expect.poll(() => seenThrough(workbench), soon).toEqual([true, false, true, false]);
    await editor.getByRole("button", { name: "重置设置" }).click(soon);
    await expect.poll(() => seenThrough(workbench), soon).toEqual([true, false, true, true]);

    // the window waits for a camera that has gone for a moment
    const device = await workbench.evaluate<string>(`${CAMERA}.settings.video_device_id`);
    const plug = (id: string) =>
      workbench.evaluate(`${CAMERA}.setSettings('{"video_device_id":${JSON.stringify(id)}}')`);
    await plug("gone");
    await workbench.getByText("检测到您当前摄像头设备不可用").waitFor(soon);
    await editor.getByRole("button", { name: "区域设置" }).click(soon);
    const regions = await program.window(WindowType.MATTING_EDIT, soon.timeout);
    // Only waited for while the camera is away: the window has to open all the same. The switch is
    // pressed once the device is back.
    await regions.getByRole("switch", { name: "开启免抠区域" }).waitFor(soon);
    await plug(device);
    await regions.getByRole("switch", { name: "开启免抠区域" }).click(soon);
    const stage = (await regions
      .locator("#matting-handle-container canvas")
      .first()
      .boundingBox(soon))!;
    // The mouse wants pixels of the page, so shares of the canvas are turned into them: with a
    // canvas that begins at 100 and is 200 wide, 0.3 becomes 160.
    const at = (x: number, y: number) =>
      [stage.x + x * stage.width, stage.y + y * stage.height] as const;
    await regions.mouse.move(...at(0.3, 0.6)); // the camera cuts its film at both ends
    await regions.mouse.down();
    // The box ends at 0.86, so it takes in the goods at 0.7 but not the dark cloth at 0.9. Of the
    // four places only the third changes, from true to false.
    await regions.mouse.move(...at(0.7, 0.86), { steps: 4 });
    await regions.mouse.up();
    await expect.poll(() => seenThrough(workbench), soon).toEqual([true, false, false, true]);
    // both are the camera's: they go when another element is set
    await workbench.getByText("behind.png", { exact: true }).click({ button: "right" });
    await workbench.getByRole("menuitem", { name: "设置" }).click(soon);
    await expect.poll(() => [regions.isClosed(), editor.isClosed()], soon).toEqual([true, true]);
    // The old editor is of the same window type, so this comes after the wait for its closing;
    // otherwise the old window could be taken for the new one.
    const next = await program.window(WindowType.SOURCE_EDIT, soon.timeout);

    const config = { GreenScreenType: "green", GreenScreenSimilarity: "0.123" };
    await program.service("recommendKeying", { account: program.account.name, config });
    const offer = workbench.getByRole("dialog").filter({ hasText: "绿幕参数配置" });
    await offer.getByRole("button", { name: "确定" }).click(soon);
    await expect.poll(() => next.isClosed(), soon).toBe(true);
    const scenes = join(program.scenes, "scenes.json");
    // The recommended 0.123 is stored in thousandths, as 123. The word boundary keeps a longer
    // number such as 1234 from passing. The file is read again and again, as it may be written
    // some time after the click.
    await expect.poll(() => readFileSync(scenes, "utf8"), soon).toMatch(/"similarity":\s*123\b/);
  },
);

test(
  "a picture that the host cuts out for it hangs where the cloth was, and stays in his library",
  { timeout: RESTARTS },
  async ({ program }) => {
    const workbench = await program.window(WindowType.STREAMING);
    await workbench.getByRole("button", { name: "添加元素" }).click();
    const chooser = await program.window(WindowType.CREATE_SOURCE, soon.timeout);
    await chooser.getByRole("tab", { name: "素材中心" }).click(soon);
    await chooser.getByRole("button", { name: "绿幕背景" }).click(soon);
    const library = await program.window(WindowType.GREEM_MATERIAL, soon.timeout);
    await library.getByRole("tab", { name: "自定义上传" }).click(soon);
    const field = library.locator("input[type=file]");
    await field.setInputFiles(join(media, "studio.png"));
    expect(await field.inputValue()).toBe(""); // else the browser takes the same file for no change
    const save = library.getByRole("button", { name: "保存" });
    await brings(library, () => save.click(soon), "素材已上传");
    const own = library.getByRole("figure").filter({ hasText: "studio.png" });
    await own.hover(soon);
    await own.getByRole("button", { name: "使用" }).click();
    // Only the lit cloth at the top is asked about, and against the colour of studio.png:
    // behind.png showing through there would not do.
    const lit = async () => (await seenThrough(workbench, [120, 60, 200]))[0];
    await expect.poll(lit, soon).toBe(true);
  },
);
