import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StreamingState } from "#common/streamState.ts";
import { LineRate } from "#platform/media/main/lineRate.ts";
import { MediaChannel } from "#platform/media/protocol.ts";
import { findOwnProcesses, listProcesses } from "#platform/system/processes.ts";
import { processMark } from "#platform/system/processMark.ts";

import { type ProbeStudio, startProbeStudio } from "./probeStudio.ts";

/**
 * Every process is killed while a live is on the air; the service that receives it is the judge. The
 * bounds leave room for a busy machine: `npm run bench` gives the exact figures.
 */
let studio: ProbeStudio;
let live: { id: string };
const { CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED } = StreamingState;
const BACK = [CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED];
const last = async () => (await studio.pushes())[0]!;

beforeAll(async () => {
  studio = await startProbeStudio();
  studio.page.on("crashed", () => studio.page.reload());
  await studio.showCamera();
  live = await studio.goLive();
});
afterAll(() => studio?.stop());

/** Pictures come again, in the connection that was there before, with the same scene. */
async function untilItGoesOn(before: { since: number; pictures: number }): Promise<void> {
  await vi.waitFor(
    async () => {
      const now = await last();
      expect(now.since).toBe(before.since);
      expect(now.pictures).toBeGreaterThan(before.pictures + 50);
    },
    { timeout: 90_000, interval: 100 },
  );
  const { programme } = await studio.ask("join");
  expect(programme.scenes[0]?.items.map(({ source }) => source)).toEqual(["camera"]);
}

test("the workbench's page is killed: the engine goes on, and the page steers it again", async () => {
  const before = await last();
  const { engine } = (await studio.ask("join")).running;
  process.kill((await studio.page.processId())!, "SIGKILL");
  await untilItGoesOn(before);
  expect((await studio.ask("join")).running.engine).toBe(engine);
});

test("the engine is killed: the next one goes on in the same stream", async () => {
  const before = await last();
  await studio.ask("killEngine");
  await untilItGoesOn(before);
});

test("the engine is killed and asked what it hears while the next one loads: sound comes, too", async () => {
  const before = await last();
  const engineOf = async () => (await studio.ask("join")).running.engine;
  const engine = await engineOf();
  await studio.ask("killEngine");
  while ((await engineOf()) === engine) {
    studio.ask("request", { ask: "listen", time: 100 }).catch(() => {}); // the old one will not answer
    await sleep(20);
  }
  await untilItGoesOn(before);
  const { sounds } = await last();
  await vi.waitFor(async () => expect((await last()).sounds).toBeGreaterThan(sounds + 50), 90_000);
});

test("all of Chromium is killed: the same stream, and the windows are back", async () => {
  const before = await last();
  const browser = (await listProcesses()).find(
    ({ command }) =>
      command.includes(`--user-data-dir=${studio.folder}`) && !command.includes("--type="),
  );
  process.kill(browser!.pid, "SIGKILL");
  await untilItGoesOn(before);
});

test("ffmpeg is killed: another brings what it had not sent", async () => {
  const before = await last();
  const [push] = await findOwnProcesses(processMark(studio.folder), "push");
  process.kill(push!.pid, "SIGKILL");
  await vi.waitFor(async () => expect((await last()).since).toBeGreaterThan(before.since), 90_000);
  await vi.waitFor(async () => expect((await last()).pictures).toBeGreaterThan(50), 90_000);
});

test("the ingest is gone for 20 seconds: told, tried again, back by itself", async () => {
  const { since } = await last();
  await studio.service.control("setIngest", { mood: "closed" });
  await sleep(20_000);
  expect(studio.told().at(-1)).toBe(CONNECTION_DISCONNECT);
  await studio.service.control("setIngest", { mood: "open" });
  await vi.waitFor(async () => expect((await last()).since).toBeGreaterThan(since), 90_000);
  await vi.waitFor(() => expect(studio.told().slice(-3)).toEqual(BACK), 90_000);
});

test("the host hears of a weak line in each live anew", async () => {
  await studio.endLive(live);
  const weak = vi.spyOn(LineRate.prototype, "take").mockReturnValue({ bitrate: 3e5, key: false });
  const { RTC_RESOLUTION_CHANGED } = NativeCallbackType;
  await studio.ask("join"); // who has not joined is told nothing
  await studio.page.run(`
    globalThis.notices = 0;
    host.on("${MediaChannel.EVENT}", ({ type }) => {
      if (type === ${RTC_RESOLUTION_CHANGED}) notices++;
    });
  `);
  for (const times of [1, 2]) {
    live = await studio.goLive();
    await vi.waitFor(async () => expect(await studio.page.run("notices")).toBe(times), 90_000);
    await studio.endLive(live);
  }
  weak.mockRestore();
});
