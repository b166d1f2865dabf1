import { execFile } from "node:child_process";
import { rmSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { near } from "../near.ts";
import { Program, RESTARTS } from "../program.ts";
import { type RunningService, startService } from "../serviceControl.ts";
import {
  type Colour,
  drawPicture,
  dropFiles,
  makeLive,
  mediaFolder,
  soon,
} from "../workbenchHost.ts";

const run = promisify(execFile);
const onBusyMachine = { timeout: 600_000 };
const media = mediaFolder();

interface Host {
  readonly name: string;
  readonly colour: Colour;
  /** What his microphone hears, in Hz. */
  readonly tone: number;
  readonly program: Program;
  page: Page;
}
const anna = { name: "anna", colour: [200, 40, 40], tone: 600 } as const;
const bert = { name: "bert", colour: [40, 60, 200], tone: 1000 } as const;
let service: RunningService;
let hosts: { anna: Host; bert: Host };
const programs: Program[] = [];

/** He has signed in and is on the air, with one colour as his picture and one tone as his voice. */
async function goOnAir(host: Omit<Host, "program" | "page">): Promise<Host> {
  const { name, colour, tone } = host;
  const [picture, voice] = [join(media, `${name}.png`), join(media, `${name}.wav`)];
  await drawPicture(picture, colour, 720, 1280);
  const sound = `sine=frequency=${tone}:sample_rate=48000:duration=10`;
  await run("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", sound, voice]);
  await service.control("putAccount", { name, password: "secret" });
  const program = new Program();
  programs.push(program);
  await program.start({
    WORKBENCH_SERVICE_PORT: service.settings.servicePort,
    WORKBENCH_INGEST_PORT: service.settings.ingestPort,
    WORKBENCH_BROWSER_SWITCHES: `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${voice}`,
  });
  const login = (await program.window(WindowType.LOGIN, soon.timeout)).frameLocator("iframe");
  await login.getByLabel("账号").fill(name);
  await login.getByLabel("密码").fill("secret");
  await login.getByRole("button", { name: "登录" }).click();
  const page = await program.window(WindowType.STREAMING, soon.timeout);
  await makeLive(page);
  await dropFiles(page, [picture]);
  await page.getByText(`${name}.png`).waitFor(soon);
  await page.getByRole("button", { name: "立即开播" }).click();
  await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
  await page.evaluate(noteToasts);
  return { ...host, program, page };
}

beforeAll(async () => {
  service = await startService();
  hosts = { anna: await goOnAir(anna), bert: await goOnAir(bert) };
}, onBusyMachine.timeout);

afterAll(async () => {
  await Promise.all(programs.map((program) => program.stop()));
  await service?.stop();
  rmSync(media, { recursive: true, force: true });
}, RESTARTS);

async function recordingOf({ name }: Host): Promise<string> {
  const { lives, pushes, accounts } = await service.control("state");
  const account = accounts.find((one) => one.name === name);
  const live = lives.find(({ accountId }) => accountId === account?.id);
  return pushes.find(({ liveId }) => liveId === live?.id)?.recording ?? "";
}

/** Colours of the newest picture that viewers have: at the left and the right of its middle. */
async function viewersSee(host: Host): Promise<Colour[]> {
  const from = ["-live_start_index", "-1", "-i", await recordingOf(host)];
  const as = ["-frames:v", "1", "-c:v", "png", "-f", "image2pipe", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const { stdout } = await run("ffmpeg", ["-v", "error", ...from, ...as], options);
  const { data, info } = await sharp(stdout)
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return [0.25, 0.75].map((share) => {
    const row = Math.floor(info.height / 2);
    const at = (row * info.width + Math.floor(share * info.width)) * info.channels;
    return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0];
  });
}

/** Which hosts are heard in the newest two seconds that viewers have. */
async function viewersHear(host: Host): Promise<string[]> {
  const from = ["-live_start_index", "-2", "-i", await recordingOf(host), "-t", "2"];
  const as = ["-ac", "1", "-ar", "8000", "-f", "f32le", "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const { stdout } = await run("ffmpeg", ["-v", "error", ...from, ...as], options);
  const samples = new Float32Array(
    stdout.buffer.slice(stdout.byteOffset, stdout.byteOffset + (stdout.length & ~3)),
  );
  return [anna, bert]
    .filter(({ tone }) => {
      let [real, imaginary] = [0, 0];
      for (const [at, sample] of samples.entries()) {
        real += sample * Math.cos((2 * Math.PI * tone * at) / 8000);
        imaginary += sample * Math.sin((2 * Math.PI * tone * at) / 8000);
      }
      return (2 * Math.hypot(real, imaginary)) / samples.length > 0.005;
    })
    .map(({ name }) => name);
}

/** What the host is told stays only for seconds. */
const noteToasts = `
  globalThis.told = [];
  new MutationObserver(() => {
    for (const toast of document.querySelectorAll(".mantine-Notification-root"))
      if (!told.includes(toast.textContent)) told.push(toast.textContent);
  }).observe(document.body, { childList: true, subtree: true, characterData: true })`;
const untilTold = ({ page }: Host, text: string) =>
  expect.poll(() => page.evaluate("told"), soon).toContain(text);
const isShown = ({ page }: Host, text: string) => page.getByText(text).first().waitFor(soon);

test(
  "two hosts call each other: the viewers of both see and hear both, and a killed program ends the call",
  async () => {
    const { anna: one, bert: other } = hosts;
    const tools = one.page.frameLocator("[title=live-bench-copy-toolbox]");
    await tools.getByRole("button", { name: "主播连线" }).click();
    const list = await one.program.window(WindowType.LINKMIC_LIST);
    await list.getByLabel("搜索主播").fill("bert");
    await list.getByRole("button", { name: "搜索" }).click();
    await list.getByRole("button", { name: "邀请连麦" }).click();
    await isShown(one, "呼叫中");
    await isShown(other, "向你发起连线邀请");
    await other.page.waitForTimeout(600); // its buttons take no press meant for what lay there
    await other.page.getByRole("button", { name: "接听" }).click();
    await untilTold(one, "bert已接受");

    const until = { timeout: 60_000, interval: 2000 };
    await expect.poll(() => viewersSee(one), until).toEqual([near(anna.colour), near(bert.colour)]);
    await expect
      .poll(() => viewersSee(other), until)
      .toEqual([near(bert.colour), near(anna.colour)]);
    await expect.poll(() => viewersHear(one), until).toEqual(["anna", "bert"]);
    await expect.poll(() => viewersHear(other), until).toEqual(["anna", "bert"]);

    await one.page.getByRole("button", { name: "静音", exact: true }).click();
    await isShown(other, "麦克风已关");
    await expect.poll(() => viewersHear(one), until).toEqual(["anna"]);

    await other.program.end("SIGKILL");
    await untilTold(one, "bert已挂断");
    await expect.poll(() => viewersSee(one), until).toEqual([near(anna.colour), near(anna.colour)]);
    expect(await one.page.locator("#linkmicPanel").count()).toBe(0);
  },
  onBusyMachine.timeout,
);
