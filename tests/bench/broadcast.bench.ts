import { execFile } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, beforeAll, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import type { Statistics } from "#platform/media/protocol.ts";

import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { hold, median, note } from "./figure.ts";
import { type Receiver, startReceiver } from "./receiver.ts";
import { soundAfterPicture } from "./soundAfterPicture.ts";

/**
 * A live that goes on for a while, judged by what a receiver has got: no picture late, sound with its
 * picture at both ends, memory without a trend. `BENCH_MINUTES` is its length; the figures that count are
 * those of ten minutes on a machine that does nothing else.
 */
const MINUTES = Number(process.env["BENCH_MINUTES"] ?? 1);
/** Players, encoders and caches are warm after so many milliseconds. */
const SETTLING = 10_000;
/** The film flashes and beeps at once, so often; each end of the live is judged by several of them. */
const SECONDS_BETWEEN_FLASHES = 2;
const SECONDS_OF_AN_END = 20;

vi.setConfig({ testTimeout: MINUTES * 60_000 + 300_000 });
const folder = mkdtempSync(join(tmpdir(), "on-air-"));
const [film, received] = [join(folder, "film.mp4"), join(folder, "received.flv")];
let studio: ProbeStudio;
let receiver: Receiver;
let before: Statistics;
let after: Statistics;
const memory: number[] = [];
const run = promisify(execFile);

beforeAll(
  async () => {
    const now = `lt(mod(t,${SECONDS_BETWEEN_FLASHES}),0.2)`;
    const flash = `color=black:s=320x240:r=50:d=6,drawbox=t=fill:color=white:enable='${now}'`;
    const beep = `aevalsrc='${now}*sin(2*PI*1000*t)/2':s=48000:d=6`;
    const inputs = ["-f", "lavfi", "-i", flash, "-f", "lavfi", "-i", beep];
    await run("ffmpeg", ["-v", "error", ...inputs, "-c:v", "libx264", "-pix_fmt", "yuv420p", film]);
    studio = await startProbeStudio();
    await studio.ask("join");
    await studio.command(
      { do: "createScene", uuid: "scene", name: "one" },
      { do: "setCurrentScene", scene: "scene" },
      { do: "setSound", source: "default-microphone", sound: { muted: true } },
      ...added("camera", SourceType.CAMERA, {}),
      ...added("film", SourceType.MEDIA, { is_local_file: true, local_file: film, looping: true }),
      ...added("text", SourceType.TEXT, { text: "hello", font: { size: 48 } }),
      { do: "setTransform", scene: "scene", source: "text", transform: { x: 50, y: 900 } },
    );
    receiver = await startReceiver(received);
    const word = await studio.ask("goOnAir", "bench");
    await studio.ask("startPush", { word, address: receiver.address });
    while (receiver.arrivals.length < 50) await sleep(50);
    await sleep(SETTLING);
    before = await studio.ask("statistics");
    for (const end = Date.now() + MINUTES * 60_000; Date.now() < end; await sleep(1000))
      memory.push((await studio.ask("statistics")).memoryUsed);
    after = await studio.ask("statistics");
    await studio.ask("stopPush", 0);
    await sleep(2000);
  },
  MINUTES * 60_000 + 300_000,
);
afterAll(async () => {
  receiver?.stop();
  await studio?.stop();
  rmSync(folder, { recursive: true });
});

function added(uuid: string, type: SourceType, settings: object): Command[] {
  return [
    { do: "createSource", uuid, type, name: uuid, settings: { ...settings } },
    { do: "addItem", scene: "scene", source: uuid },
  ];
}

test("broadcast pictures", () => {
  const lost = (name: "renderDropedFrames" | "encodeDropedFrames") => after[name] - before[name];
  const late = [lost("renderDropedFrames"), lost("encodeDropedFrames")];
  const arrivals = receiver.arrivals.slice(50);
  const silences = arrivals.map((time, at) => time - (arrivals[at - 1] ?? time));
  note(`composed late ${late[0]}, encoder too slow ${late[1]}`);
  note(`${arrivals.length} pictures received, ${Math.max(...silences)} ms the longest silence`);
  const value = late[0]! + late[1]! + (after.outputs[0]?.droppedFrames ?? 0);
  hold({ name: "broadcast pictures", value, bound: 0, unit: `late or left out in ${MINUTES} min` });
});

test("broadcast sound", async () => {
  const offsets = (await soundAfterPicture(received)).filter((offset) => offset !== undefined);
  const count = Math.floor(SECONDS_OF_AN_END / SECONDS_BETWEEN_FLASHES);
  const [start, end] = [offsets.slice(0, count), offsets.slice(-count)].map(median);
  note(`${offsets.length} flashes; sound comes ${start} ms later at the start, ${end} at the end`);
  const value = Math.max(Math.abs(start!), Math.abs(end!));
  hold({ name: "broadcast sound", value, bound: 40, unit: "ms from its picture at the worse end" });
});

test("broadcast memory", () => {
  const fifth = Math.ceil(memory.length / 5);
  const [early, late] = [memory.slice(fifth, 2 * fifth), memory.slice(-fifth)].map(median);
  note(`${Math.round(early! / 1e6)} MB early, ${Math.round(late! / 1e6)} MB at the end`);
  const unit = "times as much at the end as early on";
  hold({ name: "broadcast memory", value: late! / early!, bound: 1.1, unit });
});
