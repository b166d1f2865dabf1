/*
 * Changes the live's settings in their window and measures on the receiving side what became of
 * them: ffprobe reads the recording of the current push, and sampled colours tell which picture
 * has arrived. The test goes on air twice, with a pause between, because the settings are locked
 * while the live runs. The sound measured in the first round is kept and compared with that of the
 * second, so the order of the rounds matters.
 */
import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "./program.ts";
import {
  type Colour,
  dropFiles,
  drawPicture,
  makeLive,
  mediaFolder,
  receivedColours,
  signedIn,
  soon,
} from "./workbenchHost.ts";

// With this switch Chromium offers a made-up camera, so the camera added in the second round needs
// no hardware.
process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";
const media = mediaFolder();

const run = promisify(execFile);
const RED: Colour = [200, 40, 40];
const GREEN: Colour = [40, 160, 60];
/** Seconds; more than viewers are behind anyway. */
const DELAY = 12;

async function choose(settings: Page, name: string, choice: string): Promise<void> {
  // Exact names keep a choice such as 30 from also matching a longer option that contains it.
  await settings.getByRole("combobox", { name, exact: true }).click();
  await settings.getByRole("option", { name: choice, exact: true }).click();
}
const turnTo = (settings: Page, tab: string) => settings.getByRole("tab", { name: tab }).click();

/**
 * The part of ffprobe's JSON that is read here. Times and sizes of packets come as strings and
 * must become numbers before they are added or subtracted. Width and height belong to pictures and
 * channels to sound, hence the optional fields.
 */
interface Probed {
  streams: { codec_type: string; width?: number; height?: number; channels?: number }[];
  packets: { codec_type: string; pts_time: string; size: string }[];
}

/** What the service has received last, on the live's own line or the second one beside it. */
async function received(program: Program, line = "main") {
  const { pushes } = await program.service("state");
  // A push with its until set is passed over, so that after a pause the new push is measured and
  // not the earlier one.
  const push = pushes.find((each) => each.line === line && !each.until);
  // the stream has no end: two seconds of it are enough
  const options = ["-v", "error", "-live_start_index", "-2", "-read_intervals", "%+2"];
  const shown = ["-show_streams", "-show_packets", "-of", "json"];
  const args = [...options, ...shown, push?.recording ?? ""];
  // The packet list can outgrow the default output limit of execFile, which would end the process,
  // so the limit is raised. If there is no push to read yet, the call rejects, and expect.poll
  // takes that as a reason to ask again.
  const { stdout } = await run("ffprobe", args, { maxBuffer: 1e8 });
  const { streams, packets } = JSON.parse(stdout) as Probed;
  // When no stream is of the kind, the spread adds nothing: the fields are undefined and the
  // packet list is empty.
  const ofKind = (kind: string) => ({
    ...streams.find(({ codec_type }) => codec_type === kind),
    packets: packets.filter(({ codec_type }) => codec_type === kind),
  });
  const [picture, sound] = [ofKind("video"), ofKind("audio")];
  const times = picture.packets.map(({ pts_time }) => Number(pts_time));
  const steps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  // The median step gives the frame rate, so a single gap does not shift it. Steps of 0.033, 0.033
  // and 0.2 seconds give 0.033, and 1 / 0.033 rounds to 30. With fewer than two packets the step
  // is 0 and the rate Infinity, which matches no expected rate.
  const step = steps.toSorted((a, b) => a - b)[Math.floor(steps.length / 2)] ?? 0;
  const bytes = sound.packets.reduce((sum, { size }) => sum + Number(size), 0);
  // The sound's length is worked out from its packets, at 1024 samples each and 48,000 samples a
  // second. So 94 packets last about 2.005 seconds, and 32,000 bytes in them make about 127.7
  // thousand bits a second.
  return {
    size: `${picture.width}x${picture.height}`,
    rate: Math.round(1 / step),
    channels: sound.channels,
    /** Thousand bits a second of the sound: noise needs all that it may have. */
    soundRate: (bytes * 8) / ((sound.packets.length * 1024) / 48_000) / 1000,
  };
}

test(
  "what the host sets is what his viewers get, and stays as it is while he is on air",
  { timeout: 500_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    // map gives a list of unknown length; the cast tells the compiler that there are three paths,
    // so that none of them counts as possibly undefined.
    const [noise, red, green] = ["noise.mp4", "red.png", "green.png"].map((name) =>
      join(media, name),
    ) as [string, string, string];
    const hiss =
      "anoisesrc=amplitude=0.5:duration=300:sample_rate=48000,aformat=channel_layouts=stereo";
    const black = "color=black:s=160x90:r=5:d=300";
    // The two generated inputs become one film of 300 seconds. Its picture is small, black and
    // slow, so it costs little to encode beside the noise.
    await run("ffmpeg", [
      "-v",
      "error",
      "-f",
      "lavfi",
      "-i",
      hiss,
      "-f",
      "lavfi",
      "-i",
      black,
      noise,
    ]);
    await drawPicture(red, RED, 1080, 1920);
    await drawPicture(green, GREEN, 1080, 1920);
    await dropFiles(page, [noise]);
    await page.getByText("noise.mp4", { exact: true }).waitFor(soon);
    // Dropped after the film, because the middle of the picture is expected to show this red and
    // not the film's black.
    await dropFiles(page, [red]);
    await makeLive(page);

    await page.getByRole("button", { name: "直播设置" }).click();
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING);
    await choose(settings, "输出分辨率", "1080P");
    await choose(settings, "帧率", "30");
    await turnTo(settings, "音频");
    await choose(settings, "音频模式", "音乐模式");
    await turnTo(settings, "推流");
    await settings.getByRole("textbox", { name: "推流延迟" }).fill(String(DELAY));
    await settings.getByRole("textbox", { name: "推流延迟" }).press("Enter");

    await page.getByRole("button", { name: "立即开播" }).click(soon);
    // his viewers wait, and so do his settings
    await page.getByRole("button", { name: /^直播倒计时/ }).waitFor(soon);
    await expect.poll(() => settings.getByLabel("推流延迟").isDisabled(), soon).toBe(true);
    expect(await page.getByText("直播已暂停").isVisible()).toBe(false);
    // Each try starts a process of its own, so the poll asks every two seconds. The size is
    // upright: 1080P is 1080 wide and 1920 high here.
    await expect
      .poll(() => received(program), { ...soon, interval: 2000 })
      .toMatchObject({ size: "1080x1920", rate: 30, channels: 2 });
    // One point is asked for, halfway, and its colour is taken out of the list.
    const middle = async () => (await receivedColours(program, [0.5]))[0];
    await expect.poll(middle, soon).toEqual(isNear(RED));
    await dropFiles(page, [green]);
    // The clock starts when the drop has returned, so the measured span is rather too short than
    // too long. Green that is seen after more than 12,000 ms has therefore really been held back.
    const changedAt = Date.now();
    await expect.poll(middle, { ...soon, interval: 500 }).toEqual(isNear(GREEN));
    expect(Date.now() - changedAt).toBeGreaterThan(DELAY * 1000);
    // Taken while the first settings still hold, as the sound mode is changed further down.
    const music = await received(program);

    // Controls by the tab they are on: the loop opens the tab before it looks for them.
    const locked = {
      视频: ["输出分辨率", "帧率"],
      音频: ["音频模式", "双声道"],
      推流: ["推流延迟"],
      讲解设置: ["无贴片模式"],
    };
    for (const [tab, names] of Object.entries(locked)) {
      await turnTo(settings, tab);
      for (const name of names) {
        const control = settings.getByLabel(name).and(settings.locator("input")); // not its hint
        // The name is part of the comparison so that a failure tells which control could still be
        // changed.
        expect([name, await control.first().isDisabled()]).toEqual([name, true]);
      }
    }

    await page.getByRole("button", { name: "暂停/结束直播" }).click();
    await page.getByRole("button", { name: "暂停直播" }).click();
    await turnTo(settings, "视频");
    // The lock may open some time after the pause, so one control is waited for before the values
    // are changed.
    await expect
      .poll(() => settings.getByRole("combobox", { name: "帧率" }).isEnabled(), soon)
      .toBe(true);
    await choose(settings, "输出分辨率", "720P");
    await choose(settings, "帧率", "20");
    await turnTo(settings, "音频");
    await choose(settings, "音频模式", "标准模式");
    // force passes over Playwright's check that the input itself would receive the click; uncheck
    // still fails if the switch does not end up off.
    await settings.getByRole("switch", { name: "双声道" }).uncheck({ force: true });
    await turnTo(settings, "推流");
    await settings.getByRole("textbox", { name: "推流延迟" }).fill("0");
    await turnTo(settings, "讲解设置");
    await settings.getByRole("switch", { name: "无贴片模式" }).check({ force: true });
    // the second stream is the camera without what lies above it
    await page.getByRole("button", { name: "添加元素", exact: true }).click();
    const kinds = await program.window(WindowType.CREATE_SOURCE, soon.timeout);
    await kinds.getByRole("button", { name: "摄像头", exact: true }).click(soon);
    await (await program.window(WindowType.SOURCE_EDIT, soon.timeout)).close();
    await dropFiles(page, [red]);
    await page.getByRole("button", { name: "继续直播" }).click(soon);
    await page.getByRole("dialog").getByRole("button", { name: "立即开播" }).click(soon);
    // These are the values chosen during the pause: 720P upright, 20 frames a second, and one
    // channel since 双声道 is off.
    await expect
      .poll(() => received(program), { ...soon, interval: 2000 })
      .toMatchObject({ size: "720x1280", rate: 20, channels: 1 });
    await expect
      .poll(() => received(program, "pure"), { ...soon, interval: 2000 })
      .toMatchObject({ size: "720x1280" });
    const speech = await received(program);
    // The same noise is measured in both rounds, so the quotient shows what the settings leave to
    // the sound. Rates of 192 and 128 would give 1.5 and pass, while equal rates give 1 and fail.
    expect(music.soundRate / speech.soundRate).toBeGreaterThan(1.2);
  },
);

/**
 * closeTo passes below a difference of 10 to the power of minus the precision, halved: 10^1.7 / 2
 * is about 25. A part of 200 may thus be received as anything from about 175 to 225, and RED and
 * GREEN, 160 apart in their first part, cannot be mixed up. The constant may stand below the test
 * because the test's body runs after the whole module has been evaluated.
 */
const isNear = (colour: Colour) => colour.map((part) => expect.closeTo(part, -1.7) as number);
