import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { afterAll, beforeAll, expect, test } from "vitest";

import { tonesIn } from "#platform/media/engine/sound/testTones.ts";
import { DEFAULT_MICROPHONE, DESKTOP_SOUND } from "#platform/media/programme/programme.ts";

import { Program } from "../program.ts";
import { startSoundServer, type TestSoundServer } from "../soundServer.ts";
import { type ProbeStudio, startProbeStudio } from "./probeStudio.ts";

const [VOICE, OTHER_VOICE, PLAYER] = [400, 1000, 1700] as const;
const TONES = [VOICE, OTHER_VOICE, PLAYER];
const RATE = 48_000;

let server: TestSoundServer;
let studio: ProbeStudio;
beforeAll(async () => {
  server = await startSoundServer();
  process.env["PULSE_SERVER"] = server.address;
  studio = await startProbeStudio([], []);
  await studio.command(
    { do: "createScene", uuid: "scene", name: "one" },
    { do: "setCurrentScene", scene: "scene" },
  );
  await studio.goLive();
});
afterAll(async () => {
  await studio?.stop();
  await server?.stop();
});

/** The tones of the last second that the service has received. */
async function received(): Promise<number[]> {
  const [push] = await studio.pushes();
  const from = ["-live_start_index", "-1", "-i", push?.recording ?? "", "-t", "1"];
  const as = ["-vn", "-f", "f32le", "-ac", "1", "-ar", String(RATE), "-"];
  const options = { encoding: "buffer", maxBuffer: 1e8 } as const;
  const { stdout } = await promisify(execFile)("ffmpeg", ["-v", "error", ...from, ...as], options);
  const samples = new Float32Array(new Uint8Array(stdout).buffer);
  // a busy machine's sound is stretched by a few hundredths, which only short pieces bear
  const size = RATE / 100;
  const pieces = Array.from({ length: samples.length / size }, (_, index) =>
    tonesIn(samples.subarray(index * size, (index + 1) * size), TONES, RATE),
  );
  return TONES.filter(
    (tone) => pieces.filter((heard) => heard.includes(tone)).length > pieces.length / 2,
  );
}
const mute = (source: string, muted: boolean) =>
  studio.command({ do: "setSound", source, sound: { muted } });

test("a microphone is heard while it is plugged in, and beside it what other programs play", async () => {
  const pullSpeakers = await server.plugSpeakers("speakers");
  server.play(PLAYER);
  await expect.poll(received).toEqual([PLAYER]);
  const pull = await server.plugMicrophone("first", VOICE);
  await expect.poll(received).toEqual([VOICE, PLAYER]);
  await mute(DESKTOP_SOUND, true);
  await expect.poll(received).toEqual([VOICE]);
  await pull();
  await expect.poll(received).toEqual([]); // nor the speakers in its place
  const pullAgain = await server.plugMicrophone("first", VOICE);
  await expect.poll(received).toEqual([VOICE]);
  await mute(DESKTOP_SOUND, false);
  await mute(DEFAULT_MICROPHONE, true);
  await expect.poll(received).toEqual([PLAYER]);
  await pullSpeakers();
  await server.plugSpeakers("speakers");
  await expect.poll(received).toEqual([PLAYER]);
  await mute(DEFAULT_MICROPHONE, false);
  await expect.poll(received).toEqual([VOICE, PLAYER]);
  await pullAgain();

  await server.restart();
  await server.plugSpeakers("speakers");
  server.play(PLAYER);
  const pullLast = await server.plugMicrophone("first", VOICE);
  await expect.poll(received).toEqual([VOICE, PLAYER]);
  await pullLast();
});

test("the microphone that was chosen is heard again when it comes back, and no other meanwhile", async () => {
  await mute(DESKTOP_SOUND, true);
  await server.plugMicrophone("other", OTHER_VOICE);
  await expect.poll(received).toEqual([OTHER_VOICE]);
  const pull = await server.plugMicrophone("chosen", VOICE);
  await studio.command({
    do: "setSound",
    source: DEFAULT_MICROPHONE,
    sound: { device: "chosen" },
  });
  await expect.poll(received).toEqual([VOICE]);
  await pull();
  await expect.poll(received).toEqual([]);
  await server.plugMicrophone("chosen", VOICE);
  await expect.poll(received).toEqual([VOICE]);
});

const LISTENERS = new Set(["pactl", "pacat"]);
/** The programs that listen to the server, the one that asks for them among them. */
async function listeners(): Promise<string> {
  const list = (await server.pactl("list", "short", "clients")).split("\n");
  const names = list.map((line) => line.split("\t")[2] ?? "").filter((name) => LISTENERS.has(name));
  return names.toSorted((one, other) => one.localeCompare(other)).join(" ");
}

const system = async () => [
  await server.pactl("list", "short", "modules"),
  await server.pactl("get-default-sink"),
  await server.pactl("get-default-source"),
];

test("the system's own sound is left as it is, and a program that is killed leaves nothing there", async () => {
  await expect.poll(listeners).toBe("pacat pactl pactl");
  const before = await system();
  const another = new Program();
  try {
    await another.start();
    await expect.poll(listeners).toBe("pacat pacat pactl pactl pactl");
    expect(await system()).toEqual(before);
    await another.end("SIGKILL");
    await expect.poll(listeners).toBe("pacat pactl pactl");
  } finally {
    await another.stop();
  }
});
