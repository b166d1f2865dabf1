/*
 * Works the tool windows as a host would and checks the effect in the engine or in the preview,
 * not just in the window that was clicked. The mixer and sound tests read the engine's state from
 * the workbench page's global store; the filter test reads the colour in the middle of the
 * preview. Media are made on the spot with ffmpeg and sharp, in colours and tones that make each
 * expected result unmistakable.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { expect } from "vitest";

import { MediaPlayState } from "#common/media.ts";
import { WindowType } from "#common/windowType.ts";

import { near } from "../near.ts";
import { test } from "../program.ts";
import {
  drawPicture,
  dropFiles,
  mediaFolder,
  previewColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

// Set while the file loads, before a test asks for its program. The switch makes Chromium offer
// made-up cameras and microphones, so the machine needs none.
process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";
const media = mediaFolder();
const films = { tone: join(media, "tone.mp4"), table: join(media, "table.png") };
const pictures = { green: join(media, "green.png"), blue: join(media, "blue.png") };

/** The sounds of the programme as the engine has them. */
const sounds = (workbench: Page) =>
  workbench.evaluate(() => {
    interface Control {
      getVolLevels(): { peak?: number };
      toJs(): { name: string; muted: boolean; syncOffset: { cur_sync?: number } };
    }
    // The function runs inside the page, so it can use nothing from this module but types, which
    // are gone by then.
    const { store } = globalThis as unknown as {
      store: { streaming: { streamSdk: { volControls: Control[] } } };
    };
    return store.streaming.streamSdk.volControls.map((control) => {
      const { name, muted, syncOffset } = control.toJs();
      return { name, muted, offset: syncOffset.cur_sync, level: control.getVolLevels().peak ?? 0 };
    });
  });

test("the mixer's meter moves with a film, which alone falls silent", async ({ program }) => {
  // Split at spaces below, so no argument in here may contain one; the path of the film is passed
  // apart for that reason.
  const parts = "-f lavfi -i sine=440:d=60 -f lavfi -i color=gray:s=160x90:r=5:d=60 -c:v libx264";
  execFileSync("ffmpeg", ["-v", "error", ...parts.split(" "), films.tone]);
  const workbench = await signedIn(program);
  await dropFiles(workbench, [films.tone]);
  await workbench.getByRole("button", { name: "混音器" }).click(soon);
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL, soon.timeout);
  const film = mixer.getByRole("region", { name: "tone.mp4", exact: true });
  // Undefined until a sound of that name exists, which the poll takes as a failed try and repeats.
  const levelOf = async (name: string) =>
    (await sounds(workbench)).find((sound) => sound.name === name)?.level;
  await expect.poll(() => levelOf("tone.mp4"), soon).toBeGreaterThan(0.05);
  await film.locator("i").waitFor(soon); // the mark at the last peak

  // a slider under the hand keeps its value, whatever is told meanwhile
  const slider = film.getByRole("slider");
  // The middle of the thumb, measured anew at each call because the thumb moves with the mouse.
  const thumb = async () => {
    const { x, y, width, height } = (await slider.boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  const [x, y] = await thumb();
  await mixer.mouse.move(x, y);
  await mixer.mouse.down();
  await mixer.mouse.move(x - 60, y, { steps: 4 });
  // it follows picture by picture
  await expect.poll(async () => Math.abs((await thumb())[0] - (x - 60)), soon).toBeLessThan(7);
  const held = await slider.getAttribute("aria-valuenow");
  // The film's volume is changed behind the slider's back. The others are muted so that the mixer
  // shows a visible sign that news has reached it; without that sign an unchanged slider would
  // prove nothing.
  await workbench.evaluate(`for (const control of store.streaming.streamSdk.volControls) {
    if (control.name === "tone.mp4") control.setVolume(5);
    else control.setMuted(true);
  }`);
  const voices = mixer.getByRole("button", { name: "取消静音" });
  await voices.first().waitFor(soon);
  expect(await slider.getAttribute("aria-valuenow")).toBe(held);
  // The button is released only now: the value under the hand has to win over the 5 set meanwhile.
  await mixer.mouse.up();
  const volume = () =>
    workbench.evaluate(
      `store.streaming.streamSdk.volControls.find(({ name }) => name === "tone.mp4").volumeInfo.volume`,
    );
  await expect.poll(volume, soon).toBe(Number(held));
  // Everything sounds again before the next step, otherwise the count of muted sounds below would
  // include these.
  await workbench.evaluate(`for (const control of store.streaming.streamSdk.volControls)
    control.setMuted(false)`);
  await expect.poll(() => voices.count(), soon).toBe(0);

  await film.getByRole("button", { name: "tone.mp4 静音" }).click();
  await expect.poll(() => levelOf("tone.mp4"), soon).toBe(0);
  // Exactly one muted sound: the button has silenced the film and left the others alone.
  expect((await sounds(workbench)).filter(({ muted }) => muted)).toHaveLength(1);

  await mixer.getByRole("button", { name: "高级设置" }).click();
  const more = mixer.getByRole("region", { name: "tone.mp4 高级设置" });
  const offset = more.getByRole("textbox", { name: "偏移" });
  // Saving brings up a question, and the answer decides: after "取消" the field goes back to 0,
  // after "确认" the typed offset reaches the engine.
  const change = async (typed: string, answer: string) => {
    await more.getByRole("button", { name: "修改" }).click();
    await offset.fill(typed);
    await more.getByRole("button", { name: "保存" }).click();
    await mixer.getByRole("button", { name: answer, exact: true }).click();
  };
  await change("300", "取消");
  await expect.poll(() => offset.inputValue(), soon).toBe("0");
  await change("500", "确认");
  const offsets = async () => (await sounds(workbench)).map((sound) => sound.offset);
  // Three sounds with the film last: the offset of 500 is its own and the other two stay at 0.
  await expect.poll(offsets, soon).toEqual([0, 0, 500]);
  await mixer.close();
});

test("music goes round while its window is closed; a short sound goes on where it was paused", async ({
  program,
}) => {
  // Three seconds each, long enough for a poll to catch which file is playing and short enough to
  // wait for the round. The tone gives the name, so 300 becomes 300.mp3.
  const songs = [300, 600].map((tone) => {
    const song = join(media, `${tone}.mp3`);
    const parts = ["-f", "lavfi", "-i", `sine=${tone}:d=3`];
    execFileSync("ffmpeg", ["-v", "error", ...parts, song]);
    return song;
  });
  const workbench = await program.window(WindowType.STREAMING);
  // The sources of the current scene as the engine has them; the file in a source's settings tells
  // which song is on.
  const heard = () =>
    workbench.evaluate(() => {
      interface Source {
        name: string;
        MediaGetState(): number;
        getPropertyAndSettingValueByName(name: string): unknown;
      }
      const { store } = globalThis as unknown as {
        store: { streaming: { streamSdk: { getCurrentScene(): { sources: Source[] } } } };
      };
      return store.streaming.streamSdk.getCurrentScene().sources.map((source) => ({
        name: source.name,
        state: source.MediaGetState(),
        file: source.getPropertyAndSettingValueByName("input"),
      }));
    });
  const tools = workbench.frameLocator("iframe[aria-label=live-bench-copy-toolbox]");

  await tools.getByRole("button", { name: "音乐播放" }).click(soon);
  const player = await program.window(WindowType.AUDIO_PLAYER, soon.timeout);
  await player.getByRole("button", { name: "添加音乐" }).waitFor(soon);
  await chooseFiles(player, songs);
  await player.getByRole("button", { name: "播放" }).first().click(soon);
  const music = async () => (await heard()).find(({ name }) => name === "背景音乐")?.file;
  await expect.poll(music, soon).toBe(songs[0]);
  await player.close();
  // The window is closed by now. The second song shows that the list goes on without it, and the
  // first one coming back shows that it starts over.
  await expect.poll(music, soon).toBe(songs[1]);
  await expect.poll(music, soon).toBe(songs[0]);

  await tools.getByRole("button", { name: "氛围音效" }).click();
  const board = await program.window(WindowType.ATMOSPHERE_AUDIO_MATERIAL, soon.timeout);
  const sound = board.getByRole("button", { name: "倒计时" });
  // Undefined means that the scene has no such source, either not yet or no longer.
  const effect = async () => (await heard()).find(({ name }) => name.endsWith("氛围音效"))?.state;
  const press = async () => {
    // refused until it has been fetched; once it is on, a press would stop it
    if ((await sound.getAttribute("aria-pressed")) !== "true") await sound.click();
    return effect();
  };
  // Each try may press the button, so tries are a second apart to let a press take effect before
  // the next look.
  await expect.poll(press, { ...soon, interval: 1000 }).toBe(MediaPlayState.PLAYING);
  // Presses when the sound is on, to pause it, or when its source is gone, to start it again. Once
  // paused, the button is off but the source is still there, so a further try leaves it alone.
  const pause = async () => {
    const isOn = (await sound.getAttribute("aria-pressed")) === "true";
    // on a busy machine it has been heard before the press: it begins anew
    if (isOn || (await effect()) === undefined) await sound.click();
    return effect();
  };
  await expect.poll(pause, { ...soon, interval: 1000 }).toBe(MediaPlayState.PAUSED);
  const goesOn = () => expect.poll(effect, soon).toBe(MediaPlayState.PLAYING); // for seconds
  // The poll begins before the click, since the sound is short and might be over if watching began
  // only after the click had returned.
  await Promise.all([goesOn(), sound.click()]);
  await expect.poll(effect, soon).toBeUndefined(); // gone when it has been heard
});

test("the order of filters changes the picture, and each source has filters of its own", async ({
  program,
}) => {
  await drawPicture(pictures.green, [0, 255, 0], 200, 200);
  await drawPicture(pictures.blue, [0, 0, 255], 720, 1280);
  await drawGreenToRed(films.table);
  const workbench = await program.window(WindowType.STREAMING);
  // Blue goes in first and is waited for, so that green comes to lie on top of it. The middle of
  // the preview is then green, and blue shows there only when green has become transparent.
  await dropFiles(workbench, [pictures.blue]);
  await workbench.getByText("blue.png", { exact: true }).waitFor(soon);
  await dropFiles(workbench, [pictures.green]);
  const middle = async () => (await previewColours(workbench, [0.5]))[0];
  await expect.poll(middle, soon).toEqual(near([0, 255, 0]));

  const editors = () => program.pages.filter((page) => page.url().includes(WindowType.FILTER_EDIT));
  // Remembers which editors are open before the click and returns the one that was not among them.
  // Two calls must not overlap, or each could take the other's window.
  const editorOf = async (name: string) => {
    const open = editors();
    await workbench.getByText(name, { exact: true }).first().click({ button: "right" });
    await workbench.getByRole("menuitem", { name: "滤镜", exact: true }).click();
    const isNew = (page: Page) => !open.includes(page);
    await expect.poll(() => editors().some(isNew), soon).toBe(true);
    return editors().find(isNew)!;
  };
  const editor = await editorOf("green.png");
  await add(editor, "应用LUT");
  const path = editor.getByPlaceholder("路径");
  await path.fill(films.table);
  await path.press("Enter");
  // The table turns (0, 255, 0) into (255, 0, 0).
  await expect.poll(middle, soon).toEqual(near([255, 0, 0]));
  await add(editor, "色度键"); // nothing green is left for it
  await expect.poll(middle, soon).toEqual(near([255, 0, 0]));
  // Now the key comes before the table: it still meets green and removes it, so the blue picture
  // behind shows through.
  await editor.getByRole("button", { name: "上移" }).click();
  await expect.poll(middle, soon).toEqual(near([0, 0, 255]));

  const other = await editorOf("blue.png");
  await add(other, "模糊");
  // The first two words are the navigation's own heading and button; the filters follow in their
  // order. The blur stands only in the other editor's list.
  expect(await listIn(editor)).toEqual(["效果", "增加", "色度键", "应用LUT"]);
  expect(await listIn(other)).toEqual(["效果", "增加", "模糊"]);
});

/** As in the file chooser: with their paths. */
async function chooseFiles(page: Page, files: string[]): Promise<void> {
  // The browser's own protocol puts the files into the page's first file input by path. The
  // document has to be asked for first, because node numbers are given out per session and the
  // query starts from its root.
  const session = await page.context().newCDPSession(page);
  const { root } = await session.send("DOM.getDocument");
  const selector = { nodeId: root.nodeId, selector: "input[type=file]" };
  const { nodeId } = await session.send("DOM.querySelector", selector);
  await session.send("DOM.setFileInputFiles", { nodeId, files });
  await session.detach();
}

/**
 * Cut at white space, so a filter name that contained a space would come out as two entries.
 */
const listIn = async (editor: Page) =>
  (await editor.getByRole("navigation").innerText()).split(/\s+/);

/** Under its own name. */
async function add(editor: Page, kind: string): Promise<void> {
  // The suggested name is confirmed as it stands. Waiting for the heading makes sure that the
  // filter exists before the caller looks at the picture.
  await editor.getByRole("button", { name: "增加" }).click(soon);
  await editor.getByRole("menuitem", { name: kind, exact: true }).click();
  await editor.getByRole("button", { name: "确认" }).click();
  await editor.getByRole("heading", { name: kind }).waitFor(soon);
}

/** A colour table of 64 steps in 8 by 8 tiles that gives green to red. */
async function drawGreenToRed(path: string): Promise<void> {
  // Eight tiles of 64 pixels make 512. Within a tile the row stands for the green of the input;
  // its column and the tile itself are ignored, so red and blue have no influence.
  const side = 512;
  const data = Buffer.alloc(side * side * 3);
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      // Spreads rows 0 to 63 over 0 to 255: row 0 gives 0, row 32 gives 129 once the buffer drops
      // the fraction, row 63 gives 255.
      const green = ((y % 64) * 255) / 63;
      data.set([green, 0, 0], (y * side + x) * 3);
    }
  await sharp(data, { raw: { width: side, height: side, channels: 3 } })
    .png()
    .toFile(path);
}
