import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";

import { findOwnProcesses, listProcesses } from "#platform/system/processes.ts";
import { processMark } from "#platform/system/processMark.ts";

import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { hold, note } from "./figure.ts";

/**
 * How long the viewers' picture stands still when a process dies. A busy machine makes everything
 * slow, so the bounds are stretched by how long a bare Chromium takes to start in the same run.
 */
const USUAL_START = 0.35;
let studio: ProbeStudio;
let slowness: number;

beforeAll(async () => {
  studio = await startProbeStudio();
  studio.page.on("crashed", () => studio.page.reload());
  await studio.showCamera();
  const start = await bareStart();
  slowness = Math.max(1, start / USUAL_START);
  note(`Chromium alone starts in ${start.toFixed(2)} s`);
});
afterAll(() => studio?.stop());

async function bareStart(): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), "bare-"));
  const begin = Date.now();
  const options = ["--headless", "--no-sandbox", "--remote-debugging-port=0"];
  const bare = spawn("chromium", [...options, `--user-data-dir=${profile}`, "about:blank"], {
    stdio: ["ignore", "ignore", "pipe"],
  });
  await new Promise<void>((resolve) => {
    bare.stderr.on("data", (text: Buffer) => {
      if (text.includes("DevTools listening")) resolve();
    });
  });
  const seconds = (Date.now() - begin) / 1000;
  const ended = new Promise((resolve) => bare.once("exit", resolve));
  bare.kill();
  await ended;
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  return seconds;
}

async function killAll(processes: readonly { pid: number }[]): Promise<void> {
  expect(processes).toHaveLength(1);
  for (const { pid } of processes) process.kill(pid, "SIGKILL");
}

const faults: [name: string, seconds: number, kill: () => Promise<void>][] = [
  ["the workbench's page", 0.15, async () => killAll([{ pid: (await studio.page.processId())! }])],
  ["the engine", 0.5, () => studio.ask("killEngine")],
  [
    "all of Chromium",
    2,
    async () => {
      const all = await listProcesses();
      const own = all.filter(({ command }) => command.includes(studio.folder));
      await killAll(
        own.filter(({ command }) => /chromium/.test(command) && !/--type=/.test(command)),
      );
    },
  ],
];

test.each(faults)("standstill, %s killed", async (name, bound, kill) => {
  const live = await studio.goLive();
  onTestFinished(() => studio.endLive(live));
  const before = (await studio.pushes())[0]!;
  await kill();
  const after = await vi.waitFor(
    async () => {
      const now = (await studio.pushes())[0]!;
      expect(now.pictures).toBeGreaterThan(before.pictures + 60);
      return now;
    },
    { timeout: 60_000, interval: 100 },
  );
  expect(after.since).toBe(before.since);
  const value = after.longestSilence / 1000;
  hold({ name: `standstill, ${name} killed`, value, bound: bound * slowness, unit: "s" });
});

test("standstill, ffmpeg killed", async () => {
  const live = await studio.goLive();
  onTestFinished(() => studio.endLive(live));
  const before = (await studio.pushes())[0]!;
  await killAll(await findOwnProcesses(processMark(studio.folder), "push"));
  const after = await vi.waitFor(
    async () => {
      const now = (await studio.pushes())[0]!;
      expect(now.since).toBeGreaterThan(before.since);
      expect(now.pictures).toBeGreaterThan(60);
      return now;
    },
    { timeout: 60_000, interval: 100 },
  );
  const last = (await studio.pushes())[1]!.lastPicture;
  const value = (after.since - last) / 1000;
  hold({ name: "standstill, ffmpeg killed", value, bound: slowness, unit: "s" });
});
