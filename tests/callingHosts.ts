import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import sharp from "sharp";
import { afterAll, beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { Program, RESTARTS } from "./program.ts";
import { type RunningService, startService } from "./serviceControl.ts";
import {
  type Colour,
  drawPicture,
  dropFiles,
  losePage,
  makeLive,
  mediaFolder,
  soon,
} from "./workbenchHost.ts";

/** Hosts on the air who call each other, and what they and their viewers see and hear. */

const run = promisify(execFile);
const asBytes = { encoding: "buffer", maxBuffer: 1e8 } as const;

/** The service's page with the host's tools. */
export const TOOLS = "live-bench-copy-toolbox";

export interface Manner {
  readonly name: string;
  readonly colour: Colour;
  /** What his microphone hears, in Hz. */
  readonly tone: number;
}
export interface Host extends Manner {
  readonly program: Program;
  readonly page: Page;
  /** With which his program was started. */
  readonly surroundings: NodeJS.ProcessEnv;
}

/** He has signed in and is on the air, with one colour as his picture and one tone as his voice. */
export async function goOnAir(
  service: RunningService,
  manner: Manner,
  media: string,
): Promise<Host> {
  const { name, colour, tone } = manner;
  const [picture, voice] = [join(media, `${name}.png`), join(media, `${name}.wav`)];
  await drawPicture(picture, colour, 720, 1280);
  const sound = `sine=frequency=${tone}:sample_rate=48000:duration=10`;
  await run("ffmpeg", ["-v", "error", "-y", "-f", "lavfi", "-i", sound, voice]);
  await service.control("putAccount", { name, password: "secret" });
  const program = new Program();
  const surroundings = {
    WORKBENCH_SERVICE_PORT: service.settings.servicePort,
    WORKBENCH_INGEST_PORT: service.settings.ingestPort,
    WORKBENCH_BROWSER_SWITCHES: `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${voice}`,
  };
  try {
    await program.start(surroundings);
    await program.signIn({ name, password: "secret" });
    const page = await program.window(WindowType.STREAMING, soon.timeout);
    await makeLive(page);
    await dropFiles(page, [picture]);
    await page.getByText(`${name}.png`).waitFor(soon);
    await page.getByRole("button", { name: "立即开播" }).click();
    await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
    await page.evaluate(noteToasts);
    return { ...manner, program, page, surroundings };
  } catch (error) {
    await program.keepTraces(`${name} goes on the air`);
    await program.stop();
    throw error;
  }
}

export const anna = { name: "anna", colour: [200, 40, 40], tone: 600 } as const;
export const bert = { name: "bert", colour: [40, 60, 200], tone: 1000 } as const;

/** Both are on the air as long as the test file runs, at a service of their own. */
export function annaAndBert() {
  const media = mediaFolder();
  const hosts = {} as { service: RunningService; anna: Host; bert: Host };
  beforeAll(async () => {
    hosts.service = await startService();
    hosts.anna = await goOnAir(hosts.service, anna, media);
    hosts.bert = await goOnAir(hosts.service, bert, media);
  }, 600_000);
  afterAll(async () => {
    await Promise.all([hosts.anna, hosts.bert].map((host) => host?.program.stop()));
    await hosts.service?.stop();
  }, RESTARTS);
  const until = { ...soon, interval: 2000 };
  return {
    hosts,
    media,
    see: (host: Host) => expect.poll(() => viewersSee(hosts.service, host), until),
    hear: (host: Host) => expect.poll(() => viewersHear(hosts.service, host, [anna, bert]), until),
  };
}

export async function endLive({ page }: Pick<Host, "page">): Promise<void> {
  await page.getByRole("button", { name: "暂停/结束直播" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "结束直播" }).click(soon);
}

/** From the page that closes the last one. */
export async function beginNextLive({ page }: Host): Promise<void> {
  await page
    .frameLocator("[aria-label=zdv-ending]")
    .getByRole("button", { name: "返回" })
    .click(soon);
  await makeLive(page, "下一场");
  await page.getByRole("button", { name: "立即开播" }).click(soon);
  await page.getByRole("button", { name: "暂停/结束直播" }).waitFor(soon);
}

/** After his program has died on the air: the same live goes on. */
export async function comeBack(host: Host): Promise<Host> {
  const { program, surroundings } = host;
  await program.start(surroundings);
  const page = await program.window(WindowType.STREAMING, soon.timeout);
  await page.getByRole("dialog").getByRole("button", { name: "继续直播" }).click(soon);
  await page.evaluate(noteToasts);
  return { ...host, page };
}

/** After his workbench's page has died. */
export async function onNextPage(host: Host): Promise<Host> {
  const page = await losePage(host.program, host.page, [TOOLS]);
  await page.evaluate(noteToasts);
  return { ...host, page };
}

/** What the host is told stays only for seconds; the same news may come again while the first still stands. */
const noteToasts = `
  globalThis.told = [];
  const seen = new WeakMap();
  new MutationObserver(() => {
    for (const toast of document.querySelectorAll(".mantine-Notification-root")) {
      if (seen.get(toast) === toast.textContent) continue;
      seen.set(toast, toast.textContent);
      told.push(toast.textContent);
    }
  }).observe(document.body, { childList: true, subtree: true, characterData: true })`;

/** Also when he was told some time ago; then it counts no more, nor does what came before it. */
export async function untilTold({ page }: Pick<Host, "page">, text: string): Promise<void> {
  await expect.poll(() => page.evaluate("told"), soon).toContain(text);
  await page.evaluate(`told.splice(0, told.indexOf(${JSON.stringify(text)}) + 1)`);
}

export const isShown = ({ page }: Pick<Host, "page">, text: string) =>
  page.getByText(text).first().waitFor(soon);

/** His tool for that kind of call opens the list of people. */
export async function openList({ page, program }: Host, tool: string): Promise<Page> {
  await page.frameLocator(`[aria-label=${TOOLS}]`).getByRole("button", { name: tool }).click();
  return program.window(WindowType.LINKMIC_LIST, soon.timeout);
}

/** By his name, in a list that has a search; completes when the list has gone. */
export async function invite(list: Page, name: string): Promise<void> {
  await list.getByLabel("搜索主播").fill(name);
  await list.getByRole("button", { name: "搜索" }).click();
  await list.getByRole("listitem").filter({ hasText: name }).getByRole("button").click();
  await expect.poll(() => list.isClosed(), soon).toBe(true);
}

export async function answer({ page }: Host, button: "接听" | "拒绝"): Promise<void> {
  await page.getByRole("button", { name: button }).click(soon);
}

/** His newest live, and the recording of its newest push: a stream that was broken goes on in another one. */
export async function liveOf(service: RunningService, name: string) {
  const { lives, pushes, accounts } = await service.control("state");
  const account = accounts.find((one) => one.name === name);
  const liveId = lives.find(({ accountId }) => accountId === account?.id)?.id ?? "";
  return { liveId, recording: pushes.find((push) => push.liveId === liveId)?.recording ?? "" };
}

/** The newest picture that his viewers have. */
export async function viewersPicture(service: RunningService, { name }: Manner): Promise<Buffer> {
  const from = ["-live_start_index", "-1", "-i", (await liveOf(service, name)).recording];
  const as = ["-frames:v", "1", "-c:v", "png", "-f", "image2pipe", "-"];
  return (await run("ffmpeg", ["-v", "error", ...from, ...as], asBytes)).stdout;
}

/** Colours of that picture: at the left and the right of its middle. */
export async function viewersSee(service: RunningService, host: Manner): Promise<Colour[]> {
  const { data, info } = await sharp(await viewersPicture(service, host))
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return [0.25, 0.75].map((share) => {
    const row = Math.floor(info.height / 2);
    const at = (row * info.width + Math.floor(share * info.width)) * info.channels;
    return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0];
  });
}

/** Which of these hosts are heard in the newest two seconds that his viewers have. */
export async function viewersHear(
  service: RunningService,
  { name }: Manner,
  hosts: readonly Manner[],
): Promise<string[]> {
  const from = [
    "-live_start_index",
    "-2",
    "-i",
    (await liveOf(service, name)).recording,
    "-t",
    "2",
  ];
  const as = ["-ac", "1", "-ar", "8000", "-f", "f32le", "-"];
  const { stdout } = await run("ffmpeg", ["-v", "error", ...from, ...as], asBytes);
  const samples = new Float32Array(
    stdout.buffer.slice(stdout.byteOffset, stdout.byteOffset + (stdout.length & ~3)),
  );
  return hosts.filter(({ tone }) => loudness(samples, tone) > 0.02).map((host) => host.name);
}

/** Of a tone in pieces of 25 ms: a busy machine stretches its sound by up to 2 %. */
function loudness(samples: Float32Array, tone: number): number {
  const length = 200;
  const pieces = Math.floor(samples.length / length);
  let sum = 0;
  for (let piece = 0; piece < pieces; piece++) {
    let [real, imaginary] = [0, 0];
    for (let at = piece * length; at < (piece + 1) * length; at++) {
      real += samples[at]! * Math.cos((2 * Math.PI * tone * at) / 8000);
      imaginary += samples[at]! * Math.sin((2 * Math.PI * tone * at) / 8000);
    }
    sum += (2 * Math.hypot(real, imaginary)) / length;
  }
  return sum / pieces;
}
