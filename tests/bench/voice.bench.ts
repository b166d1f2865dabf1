import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, beforeAll, test } from "vitest";

import { SourceType } from "#common/sources.ts";

import { end } from "../display.ts";
import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { startSoundServer, type TestSoundServer } from "../soundServer.ts";
import { hold, median, note } from "./figure.ts";
import { startReceiver } from "./receiver.ts";
import { soundAfterPicture } from "./soundAfterPicture.ts";

const BETWEEN_BEEPS = 2000;
const SECONDS = 30;

const folder = mkdtempSync(join(tmpdir(), "voice-"));
let server: TestSoundServer;
let studio: ProbeStudio;

beforeAll(async () => {
  server = await startSoundServer();
  process.env["PULSE_SERVER"] = server.address;
  await server.plugBeeping("microphone");
  studio = await startProbeStudio([], []);
  await studio.ask("join");
  const settings = { color: 0xffffff, width: 720, height: 1280 };
  await studio.command(
    { do: "createScene", uuid: "scene", name: "one" },
    { do: "setCurrentScene", scene: "scene" },
    { do: "createSource", uuid: "lamp", type: SourceType.COLOR, name: "lamp", settings },
    { do: "addItem", scene: "scene", source: "lamp" },
  );
  await light(false);
});
afterAll(async () => {
  await studio?.stop();
  await server?.stop();
  rmSync(folder, { recursive: true });
});

const light = (visible: boolean) =>
  studio.command({ do: "setFlags", scene: "scene", source: "lamp", flags: { visible } });

test.each([
  ["quiet", 0],
  ["busy", availableParallelism()],
])("voice on a %s machine", async (name, loops) => {
  const received = join(folder, `${name}.flv`);
  const receiver = await startReceiver(received);
  const word = await studio.ask("goOnAir", name);
  await studio.ask("startPush", { word, address: receiver.address });
  while (receiver.arrivals.length < 50) await sleep(50);
  const others = Array.from({ length: loops }, () => spawn(process.execPath, ["-e", "for (;;);"]));
  /** By how much the lamp went on after the beep. */
  const late: number[] = [];
  for (const until = Date.now() + SECONDS * 1000; Date.now() < until; await light(false)) {
    await sleep(BETWEEN_BEEPS - (Date.now() % BETWEEN_BEEPS) + 1);
    late.push(Date.now() % BETWEEN_BEEPS);
    await light(true);
    await sleep(300);
  }
  await studio.ask("stopPush", 0);
  await Promise.all(others.map((each) => end(each)));
  await sleep(1000);
  receiver.stop();
  const offsets = (await soundAfterPicture(received)).flatMap((offset, turn) =>
    offset === undefined ? [] : offset + (late[turn] ?? 0),
  );
  note(`the voice comes after the lamp by ${offsets.join(", ")} ms`);
  const unit = "ms from a lamp that goes on to the sound of that moment";
  hold({ name: `voice on a ${name} machine`, value: median(offsets), bound: 60, unit });
});
