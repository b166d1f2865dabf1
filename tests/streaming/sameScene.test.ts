/*
 * Kills Chromium or the whole program in the middle of a live and checks that viewers and host get
 * back what they had. Pictures and films in plain colours mark the scenes, so a scene is known by
 * the colour at a given height, read from the received stream or from the preview. After a loss
 * the old page is dead, and the helpers return a new one that has to replace it. The later tests
 * start from the sign-in, the live and the director mode that the first has left behind.
 */
import { execFileSync } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { AdjustMode } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { WindowType } from "#common/windowType.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import { type EngineRequest, MediaChannel } from "#platform/media/protocol.ts";
import { listProcesses } from "#platform/system/processes.ts";

import { near } from "../near.ts";
import { type Program, RESTARTS, test } from "../program.ts";
import {
  clickInNotice,
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  previewColours,
  receivedColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const media = mediaFolder();
const RED = [224, 32, 32] as const;
const BLUE = [32, 64, 192] as const;
/**
 * The films below are made with the same colours in hexadecimal: 0x20c040 is 32, 192, 64, and
 * 0x2040c0 is BLUE. They have to be changed together.
 */
const GREEN = [32, 192, 64] as const;

/** The page's own store, as far as it is needed here. */
interface Workbench {
  store: {
    streaming: {
      streamSdk?: {
        getCurrentScene():
          | {
              uuid: string;
              sources: {
                name: string;
                uuid: string;
                isCleared: boolean;
                change(settings: object): void;
              }[];
            }
          | undefined;
      };
    };
  };
}

const seenBy = (program: Program) =>
  expect.poll(() => receivedColours(program, [0.5]), { ...soon, interval: 1000 });
const prepares = (page: Page) => expect.poll(() => previewColours(page, [0.5]), soon);

/** He is back on the air, and all that comes after the first pictures has been done. */
async function untilBack(page: Page): Promise<void> {
  await page.getByText(/^直播中/).waitFor(soon);
  await page.waitForTimeout(3000);
}

async function loseChromium(program: Program): Promise<Page> {
  // Chromium runs as many processes, and its helpers carry a --type= switch. The one without it
  // that names this profile is the browser itself, whose end takes the helpers along.
  const profile = `--user-data-dir=${program.folders.profile}`;
  const [browser] = (await listProcesses()).filter(
    ({ command }) => command.includes(profile) && !command.includes("--type="),
  );
  rmSync(join(program.folders.profile, "DevToolsActivePort")); // the next Chromium's tells that it is there
  process.kill(browser!.pid, "SIGKILL");
  await program.connect();
  const page = await program.window(WindowType.STREAMING);
  // he is told only where viewers have missed something, and reads it whenever it comes
  clickInNotice(page, "程序窗口意外停止", "我知道了").catch(() => {});
  await untilBack(page);
  return page;
}

async function loseProgram(program: Program): Promise<Page> {
  await program.end("SIGKILL");
  await program.start();
  const page = await program.window(WindowType.STREAMING);
  const question = page.getByRole("dialog").filter({ hasText: "直播意外中断，直播间仍未关闭" });
  await question.getByRole("button", { name: "继续直播" }).click();
  await untilBack(page);
  return page;
}

/** The colour in the middle of every picture that viewers have had in this stream. */
async function allColours(program: Program): Promise<number[][]> {
  const [push] = (await program.service("state")).pushes;
  // Reading starts at the first piece of the playlist, where ffmpeg would otherwise begin near its
  // end. At 25 pictures a second, 1500 pictures last 60 seconds, of which 56 are read, four short
  // of what has been counted. With 100 pictures or fewer no time would be left.
  const from = ["-live_start_index", "0", "-t", String(push!.pictures / 25 - 4), "-i"];
  // The middle 2 by 2 pixels are shrunk to a single one of three bytes, so six bytes of output are
  // two pictures. With passthrough ffmpeg neither repeats nor drops a picture, so a single odd one
  // shows up in the result.
  const filter = "crop=2:2,scale=1:1:flags=accurate_rnd,format=rgb24";
  const as = ["-an", "-vf", filter, "-fps_mode", "passthrough", "-f", "rawvideo", "-"];
  const options = { maxBuffer: 1e8, timeout: 60_000 };
  const pixels = execFileSync("ffmpeg", ["-v", "error", ...from, push!.recording, ...as], options);
  return Array.from({ length: pixels.length / 3 }, (_, at) => [
    ...pixels.subarray(3 * at, 3 * at + 3),
  ]);
}

test(
  "whatever dies, viewers have the scene again that they saw, and the host the one that he prepares",
  async ({ program }) => {
    let page = await signedIn(program);
    // Reads page when it is called, so it also finds the tab after page has been replaced.
    const scene = (name: string) => page.getByRole("tab", { name, exact: true });
    // Red goes into the scene that is already there and blue into an added one, which is the
    // current scene when the live begins.
    for (const [name, colour] of Object.entries({ red: RED, blue: BLUE })) {
      const picture = join(media, `${name}.png`);
      await drawPicture(picture, colour, 720, 1280);
      if (name === "blue") await page.getByRole("button", { name: "添加场景" }).click();
      await dropFiles(page, [picture]);
      await page.getByText(`${name}.png`).waitFor(soon);
    }
    const [first, second] = (await page
      .getByRole("tablist")
      .first()
      .getByRole("tab")
      .allInnerTexts()) as [string, string];
    await makeLive(page);
    await goOnAir(page);
    await seenBy(program).toEqual([near(BLUE)]);
    await page.waitForTimeout(6000); // until it is kept

    page = await loseChromium(program);
    await seenBy(program).toEqual([near(BLUE)]);
    const colours = await allColours(program);
    expect(colours).toEqual(colours.map(() => near(BLUE))); // no hole where a picture came later
    page = await loseProgram(program);
    await seenBy(program).toEqual([near(BLUE)]);

    // while he prepares another one
    await page.getByText("导播模式", { exact: true }).click();
    // In director mode this changes the preview alone; viewers stay with blue. The two sides now
    // differ, so a mix-up after a loss would be seen.
    await scene(first).click();
    await prepares(page).toEqual([near(RED)]);
    await page.waitForTimeout(6000);
    page = await loseChromium(program);
    await prepares(page).toEqual([near(RED)]);
    await seenBy(program).toEqual([near(BLUE)]);
    page = await loseProgram(program);
    await prepares(page).toEqual([near(RED)]);
    await seenBy(program).toEqual([near(BLUE)]);
    expect(second).not.toBe(first);
  },
  RESTARTS,
);

test(
  "a film that was over and had gone stays away at the next start",
  async ({ program }) => {
    const film = join(media, "film.mp4");
    const green = ["-f", "lavfi", "-i", "color=0x20c040:s=640x360:r=10:d=2"];
    execFileSync("ffmpeg", ["-v", "error", ...green, film]);
    let page = await program.window(WindowType.STREAMING);
    await page.getByRole("button", { name: "添加场景" }).click(soon);
    await dropFiles(page, [film]);
    await prepares(page).toEqual([near(GREEN)]);
    await page.getByRole("button", { name: "同步至直播画面" }).click();
    await seenBy(program).toEqual([near(GREEN)]);
    const state = () =>
      page.evaluate(() => {
        const { store } = globalThis as unknown as Workbench;
        const scene = store.streaming.streamSdk?.getCurrentScene();
        return scene?.sources.map(({ name, isCleared }) => [name, isCleared]);
      });
    await page.evaluate(() => {
      const { store } = globalThis as unknown as Workbench;
      const [shown] = store.streaming.streamSdk!.getCurrentScene()!.sources;
      shown!.change({ looping: false, clear_on_media_end: true });
    });
    await expect.poll(state, soon).toEqual([["film.mp4", true]]);
    const kept = () => readFileSync(join(program.scenes, "scenes.json"), "utf8");
    // The quote after the bracket asks for a list with an entry; "cleared":[] does not match. The
    // kill has to wait until this is on disk, as SIGKILL leaves no time to save.
    await expect.poll(kept, soon).toMatch(/"cleared":\["/); // some seconds later
    page = await loseProgram(program);
    expect(await state()).toEqual([["film.mp4", true]]);
    await seenBy(program).toEqual([near([0, 0, 0])]);
  },
  RESTARTS,
);

test(
  "slides that he has turned and a film go on where they were, also when the program dies",
  async ({ program }) => {
    const film = join(media, "long.mp4");
    const [blue, green] = ["0x2040c0", "0x20c040"].map(
      (colour) => `-f lavfi -i color=${colour}:s=64x36:r=1:d=600`,
    );
    // Blue lasts 600 seconds and green the next 600. At one picture a second, -g 10 puts key
    // frames at most ten seconds apart, so a seek finds one close to its target. The line is split
    // at spaces, so no part of it may contain one.
    const both = "-filter_complex concat=n=2 -c:v libx264 -g 10 -pix_fmt yuv420p";
    execFileSync("ffmpeg", ["-v", "error", ...`${blue} ${green} ${both}`.split(" "), film]);
    const files = [];
    for (const [name, colour] of Object.entries({ one: BLUE, two: RED })) {
      files.push({ value: join(media, `${name}.png`) });
      await drawPicture(files.at(-1).value, colour, 720, 300);
    }
    let page = await program.window(WindowType.STREAMING);
    await dropFiles(page, [film]);
    await page.getByText("long.mp4").waitFor(soon);
    const shell = await program.shellOf(page);
    const [scene, shown] = await page.evaluate(() => {
      const { store } = globalThis as unknown as Workbench;
      const current = store.streaming.streamSdk!.getCurrentScene()!;
      return [current.uuid, current.sources[0]!.uuid] as const;
    });
    const settings = { files, slide_mode: AdjustMode.MODE_MANUAL };
    const slides = { uuid: "slides", type: SourceType.SLIDERSHOW, name: "slides", settings };
    const commands: Command[] = [
      { do: "createSource", ...slides },
      { do: "addItem", scene, source: "slides" },
    ];
    await shell.evaluate(({ post }, [channel, sent]) => post(channel, sent), [
      MediaChannel.COMMANDS,
      commands,
    ] as const);
    // The slides lie across the top and are read at 0.05; the film shows below them and is read at
    // 0.5.
    const shows = () => expect.poll(() => previewColours(page, [0.05, 0.5]), soon);
    await shows().toEqual([near(BLUE), near(BLUE)]);
    // 700,000 milliseconds is 100 seconds into the green half. After the restart the film would
    // have to play for ten minutes from its start to be green again, so green proves that its
    // position was kept.
    const turns: EngineRequest[] = [
      { ask: "media", source: "slides", action: "next" },
      { ask: "media", source: shown, action: "seek", time: 700_000 },
    ];
    await shell.evaluate(
      ({ post }, [channel, sent]) => {
        for (const turn of sent) post(channel, "request", turn);
      },
      [MediaChannel.OPERATION, turns] as const,
    );
    await shows().toEqual([near(RED), near(GREEN)]);
    page = await loseProgram(program);
    await shows().toEqual([near(RED), near(GREEN)]);
  },
  RESTARTS,
);
