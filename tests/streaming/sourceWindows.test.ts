/*
 * Adds sources through the program's own windows and checks what arrives in the engine's scene and
 * in the preview. The camera is a film of one blue picture, and other programs' windows are ffplay
 * players in plain colours, so a few pixels tell what is shown. Settings are read from the page's
 * store with polls, as they may arrive some time after the click. The tests go on from each other:
 * the first signs in and leaves the camera's editor open, which the second uses and closes.
 */
import { execFileSync, spawn } from "node:child_process";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect, onTestFinished } from "vitest";

import { FilterListAction, CLUT_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "../program.ts";
import { type Colour, mediaFolder, previewColours } from "../workbenchHost.ts";

/** The page's own store, as far as it is needed here. */
interface Workbench {
  /**
   * The fields are optional because the page can be asked before it has built them; the reads
   * below then give undefined, and the polls try again.
   */
  store?: {
    streaming: {
      streamSdk?: {
        KillServerProcess(): void;
        getCurrentScene():
          | {
              sources: {
                name: string;
                selected: boolean;
                getSettings(): string | undefined;
                getSize(): object;
              }[];
            }
          | undefined;
      };
    };
  };
}

/** The camera sees nothing but blue. */
const media = mediaFolder();
const camera = join(media, "camera.y4m");
const blue = "color=0x2040c0:s=1280x720:r=25";
// Runs while the module loads and blocks until the file is written, so it is there before a test
// can open the camera.
execFileSync("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", blue, "-frames:v", "1", camera]);
process.env["WORKBENCH_BROWSER_SWITCHES"] = [
  "--use-fake-device-for-media-stream",
  `--use-file-for-fake-video-capture=${camera}`,
].join(" ");
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1"; // an upright one beside it

/** What the programme has, by its names. */
const sources = (page: Page) =>
  page.evaluate(() => {
    const scene = (globalThis as Workbench).store?.streaming.streamSdk?.getCurrentScene();
    return scene?.sources.map((source) => ({
      name: source.name,
      ...(JSON.parse(source.getSettings() ?? "{}") as Record<string, unknown>),
    }));
  });

/** By way of the window in which sources are chosen. */
async function add(program: Program, workbench: Page, name: string): Promise<Page> {
  await workbench.getByRole("button", { name: "添加元素" }).click();
  const chooser = await program.window(WindowType.CREATE_SOURCE);
  const entry = chooser.getByRole("button", { name, exact: true });
  const more = chooser.getByRole("tab", { name: "素材中心" });
  await more.waitFor(); // the page is drawn later than it is loaded
  // isVisible does not wait, which is why the tab is awaited first. An entry that is not on the
  // tab shown at first is looked for in the other one.
  if (!(await entry.isVisible())) await more.click();
  await entry.click();
  await expect.poll(() => chooser.isClosed()).toBe(true);
  return program.window(WindowType.SOURCE_EDIT);
}

const line = (page: Page) => page.getByRole("textbox", { name: "文本", exact: true });

test("a text, a countdown and a camera are added and set in their windows", async ({ program }) => {
  await program.signIn();
  const workbench = await program.window(WindowType.STREAMING);
  await expect.poll(() => sources(workbench)).toEqual([]);

  const textEditor = await add(program, workbench, "文本");
  await line(textEditor).fill("今晚八点\n\n前 100 名");
  await textEditor.getByRole("button", { name: "加粗" }).click();
  await textEditor.getByRole("button", { name: "添加至画布" }).click();
  // Line breaks go in as \n and are kept as \r\n; the text is also the source's name. Flag 1 comes
  // from the bold button.
  const text = "今晚八点\r\n\r\n前 100 名";
  await expect
    .poll(() => sources(workbench))
    .toMatchObject([{ name: text, text, font: { size: 42, flags: 1 } }]);

  // The returned window is not used: while the text's editor is still closing, it might be that
  // one. The countdown's editor is asked for again after the old one has gone.
  await add(program, workbench, "倒计时");
  await expect.poll(() => textEditor.isClosed()).toBe(true); // one source at a time
  const timerEditor = await program.window(WindowType.SOURCE_EDIT);
  await timerEditor.getByRole("spinbutton", { name: "秒" }).fill("30");
  const timer = async () => (await sources(workbench))?.find(({ name }) => name === "倒计时");
  await expect.poll(timer).toMatchObject({ text: "00:00:30" });
  await timerEditor.getByRole("button", { name: "启动" }).click();
  // Only 10 to 29 match, so 00:00:30, a countdown that has not moved, is not enough.
  const isRunning = { text: expect.stringMatching(/^00:00:[12]\d$/) as string };
  await expect.poll(timer).toMatchObject(isRunning);

  await workbench.getByText("今晚八点").click({ button: "right" });
  await workbench.getByRole("menuitem", { name: "设置" }).click();
  await expect.poll(() => timerEditor.isClosed()).toBe(true);
  const again = await program.window(WindowType.SOURCE_EDIT);
  await expect.poll(() => line(again).inputValue()).toBe("今晚八点\n\n前 100 名");
  await again.getByRole("button", { name: "历史记录" }).click();
  await again.getByText("前 100 名").waitFor();

  await add(program, workbench, "摄像头");
  await expect.poll(() => again.isClosed()).toBe(true);
  const device = expect.stringContaining("camera.y4m") as string;
  await expect
    .poll(() => sources(workbench))
    .toContainEqual(expect.objectContaining({ video_device_id: device }));
});

test("a look that is chosen in the camera's editor is seen; one for a camera that is gone does no harm", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  const editor = await program.window(WindowType.SOURCE_EDIT);
  // The camera's blue has 0x20, which is 32, as its red part. The first poll allows two either way
  // for rounding in the video; more than 45 shows later that the look has been applied.
  const red = async () => (await previewColours(workbench, [0.5]))[0]?.[0];
  await expect.poll(red).toBeOneOf([30, 31, 32, 33, 34]);

  const host = await program.shellOf(editor);
  const tell = (sourceId: string, action: FilterListAction) =>
    host.evaluate((own, message) => own.post("send-to-window-by-type", message), {
      targetType: WindowType.STREAMING,
      fromId: 0,
      event: IpcChannel.EVENT_FILTER_ACTION,
      payload: {
        sourceId,
        filter: {
          name: "通用滤镜",
          type: CLUT_FILTER,
          setting: { is_open_clut: true, clut_id: 4 },
        },
        action,
      },
    });
  // The message for an unknown camera goes first. That the next one takes effect shows that the
  // page still handles messages after it.
  await tell("gone", FilterListAction.DELETE);
  const cameraId = await workbench.evaluate<string>("store.streaming.getCurrentDefaultCamera().id");
  await tell(cameraId, FilterListAction.UPDATE);
  await expect.poll(red).toBeGreaterThan(45);

  // an upright camera fills the screen where the wide one did
  const isFilled = async () =>
    (await previewColours(workbench, [0.02, 0.98])).every((colour) => Math.max(...colour) > 16);
  // The wide picture leaves dark bars at 0.02 and 0.98, so this has to be false first; otherwise
  // the change to the upright camera would prove nothing.
  expect(await isFilled()).toBe(false);
  await editor.getByRole("tab", { name: "基础设置" }).click();
  await editor.getByLabel("设备").first().click();
  await editor.getByRole("option", { name: "Stand-in portrait" }).click();
  await expect.poll(isFilled).toBe(true);
  await expect.poll(() => editor.getByLabel("分辨率").first().innerText()).toBe("720x1280");
  await editor.getByRole("button", { name: "关闭" }).click();
  await expect.poll(() => program.isOpen(WindowType.SOURCE_EDIT)).toBe(false);
});

test("another program's window keeps its last picture while it is minimised, and its name always", async ({
  program,
}) => {
  // The players, wmctrl and xdotool must talk to the display on which the program runs, or neither
  // side would see the other's windows.
  const env = { ...process.env, DISPLAY: program.display, LC_ALL: "C.UTF-8" };
  const open = (colour: string) => {
    const film = ["-f", "lavfi", "-i", `color=${colour}:s=400x300:r=5`];
    const player = spawn("ffplay", ["-v", "quiet", ...film, "-window_title", "other program"], {
      env,
      stdio: "ignore",
    });
    onTestFinished(() => void player.kill());
    return player;
  };
  const windows = () => execFileSync("wmctrl", ["-l"], { env }).toString();
  const handles = () =>
    [...windows().matchAll(/^(0x\w+) .* other program$/gm)].map(([, handle = ""]) => handle);
  const steer = (...order: string[]) => execFileSync("xdotool", order, { env });
  open("0x20c040");
  await expect.poll(handles).toHaveLength(1);

  const workbench = await program.window(WindowType.STREAMING);
  const editor = await add(program, workbench, "窗口共享");
  const choose = async (option: RegExp) => {
    await editor.getByRole("button", { name: "窗口", exact: true }).click();
    const offered = await editor.getByRole("option").allTextContents();
    expect(offered.every((name) => name.includes("other program"))).toBe(true); // none of our own
    await editor.getByRole("option", { name: option }).click();
  };
  // Compares red, green and blue one by one and allows a difference of less than 16. The two
  // players' colours differ by 160 in two of the parts, so neither passes for the other. The
  // boolean lets a test ask for absence too.
  const shows = async ([...wanted]: Colour) => {
    const seen = await previewColours(workbench, [0.5]);
    return wanted.every((part, index) => Math.abs(part - (seen[0]?.[index] ?? 0)) < 16);
  };
  const green: Colour = [32, 192, 64];
  const red: Colour = [192, 32, 64];
  await choose(/other program:$/);
  await expect.poll(() => shows(green)).toBe(true);
  const shared = open("0xc02040"); // of the same name
  await expect.poll(handles).toHaveLength(2);
  await choose(/other program 2:$/);
  await expect.poll(() => shows(red)).toBe(true);

  // it takes the mouse where it is seen, and nowhere else
  const isTakenAt = async (height: number) => {
    // On an upright 720 by 1280 picture a window of 400 by 300 is at most 540 high, about 0.29 to
    // 0.71 of the height. The click at 0.5 hits it, those at 0.15 and 0.85 do not.
    const box = (await workbench.locator("#previewContainer").boundingBox())!;
    await workbench.mouse.click(box.x + box.width / 2, box.y + height * box.height);
    return workbench.evaluate(() => {
      const scene = (globalThis as Workbench).store?.streaming.streamSdk?.getCurrentScene();
      return scene?.sources.find(({ name }) => name.startsWith("本地窗口"))?.selected;
    });
  };
  expect([await isTakenAt(0.15), await isTakenAt(0.5), await isTakenAt(0.85)]).toEqual([
    false,
    true,
    false,
  ]);

  // its title changes, and it is looked for again
  const [, second = ""] = handles();
  steer("set_window", "--name", "page two of other program", second);
  await editor.getByLabel("显示鼠标").click();
  // The old picture would satisfy the poll at once; the wait gives the capture time to lose the
  // window, if a new title could make it do so.
  await workbench.waitForTimeout(3000);
  await expect.poll(() => shows(red)).toBe(true);

  steer("windowminimize", second);
  await workbench.waitForTimeout(3000); // as long as a capture that has failed waits for its next try
  expect(await shows(red)).toBe(true);
  await workbench.evaluate(() => {
    const { store } = globalThis as Workbench;
    const engine = store!.streaming.streamSdk!;
    // The engine object cannot be handed to the test, so it is kept in the page, where isReplaced
    // later compares it with the current one.
    Object.assign(globalThis, { lost: engine });
    engine.KillServerProcess();
  });
  const isReplaced = () =>
    workbench.evaluate(() => {
      const { store, lost } = globalThis as Workbench & { lost?: unknown };
      return store!.streaming.streamSdk !== lost;
    });
  await expect.poll(isReplaced).toBe(true);
  // The window is still minimised and gives no new picture, so the kept one has to outlive the
  // engine.
  await expect.poll(() => shows(red)).toBe(true);
  steer("windowactivate", second);
  steer("windowsize", second, "500", "200");
  const size = () =>
    workbench.evaluate(() => {
      const scene = (globalThis as Workbench).store?.streaming.streamSdk?.getCurrentScene();
      return scene?.sources.find(({ name }) => name.startsWith("本地窗口"))?.getSize();
    });
  await expect.poll(size).toEqual({ width: 500, height: 200 });
  await expect.poll(() => shows(red)).toBe(true);

  // Ended, not minimised: now the last picture has to go as well, since the window itself is gone.
  shared.kill();
  const lost = workbench.getByText("共享的窗口或显示器已关闭或无法识别，请重新选择");
  await lost.waitFor();
  await workbench.waitForTimeout(5000); // as long as two more tries
  // the other one has the title under which it was chosen
  expect([await shows(red), await shows(green)]).toEqual([false, false]);
  // another notice may stand before the first one now: the countdown's end
  await workbench.getByRole("button", { name: "窗口或显示器已关闭", exact: true }).click();
  const again = await program.window(WindowType.SOURCE_EDIT);
  await again.getByRole("button", { name: "窗口", exact: true }).click();
  await again.getByRole("option", { name: /other program:$/ }).click();
  await expect.poll(() => shows(green)).toBe(true);
  // The notice goes once a window that exists has been chosen.
  await lost.waitFor({ state: "hidden" });
});
