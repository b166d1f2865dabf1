import { execFile } from "node:child_process";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { AEC_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import { StreamingState } from "#common/streamState.ts";

import { type ProbeStudio, startProbeStudio } from "./probeStudio.ts";

const run = promisify(execFile);
let studio: ProbeStudio;
beforeAll(async () => {
  studio = await startProbeStudio();
  await studio.command(
    { do: "createScene", uuid: "scene", name: "one" },
    { do: "setCurrentScene", scene: "scene" },
    { do: "setSound", source: "default-microphone", sound: { muted: true } },
  );
});
afterAll(() => studio?.stop());

/** Plays the file without end, its sound cared for as the settings say. */
async function play(uuid: string, file: string): Promise<void> {
  const settings = { is_local_file: true, local_file: file, looping: true };
  await studio.command(
    { do: "createSource", uuid, type: SourceType.MEDIA, name: uuid, settings },
    { do: "createFilter", uuid: `${uuid} care`, type: AEC_FILTER, name: "care" },
    { do: "addFilter", source: uuid, filter: `${uuid} care` },
    { do: "addItem", scene: "scene", source: uuid },
  );
}

/** In seconds: so long the settings take to be heard. */
const SETTLES = 1.5;

/** The recorded loudness in dB under these settings. */
async function loudness(uuid: string, settings: object): Promise<number> {
  const filter = `${uuid} care`;
  await studio.command({ do: "setFilter", filter, settings: { ...settings } });
  const becomes = (state: StreamingState) =>
    vi.waitFor(async () => {
      const { recording } = (await studio.ask("join")).running;
      expect([recording, studio.log.at(-1)]).toEqual([state, expect.anything()]); // the log says why not
    }, 90_000);
  await studio.ask("startRecording");
  await becomes(StreamingState.RECORDING_STARTED);
  await sleep(3000 + 1000 * SETTLES);
  await studio.ask("stopRecording");
  await becomes(StreamingState.RECORDING_STOPPED);
  const folder = join(studio.folder, "recordings");
  const film = join(folder, readdirSync(folder).toSorted().at(-1) ?? "");
  return levelIn(film, SETTLES);
}

/** The file's loudness in dB from that second on. */
async function levelIn(file: string, from = 0): Promise<number> {
  const measure = ["-hide_banner", "-ss", `${from}`, "-i", file, "-af", "volumedetect", "-vn"];
  const { stderr } = await run("ffmpeg", [...measure, "-f", "null", "-"]);
  return Number(/mean_volume: (\S+) dB/.exec(stderr)?.[1]);
}

/** A busy machine plays the file and hears the settings later. Answers the loudness that is as wanted. */
async function untilHeard(
  uuid: string,
  settings: object,
  isWanted: (decibels: number) => boolean,
): Promise<number> {
  let heard = Number.NaN;
  const listen = async () => {
    heard = await loudness(uuid, settings);
    return isWanted(heard) || heard;
  };
  await expect.poll(listen).toBe(true);
  return heard;
}

test(
  "noise goes, the voice stays at one loudness, and the gain is heard",
  { timeout: 600_000 },
  async () => {
    const noise = join(studio.folder, "noise.wav");
    const voice = join(studio.folder, "voice.wav");
    // a fan's: of a hiss the suppression takes away more or less, as chance draws it
    const rumble = "anoisesrc=color=brown:amplitude=0.1:duration=20:sample_rate=48000";
    await run("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", rumble, noise]);
    await run("espeak-ng", ["-v", "cmn", "-w", voice, "大家好，欢迎来到我的直播间。".repeat(6)]);

    await play("noise", noise);
    const own = await levelIn(noise);
    const plain = await untilHeard("noise", {}, (level) => Math.abs(level - own) < 1);
    const less = await untilHeard("noise", { ANS_MODE: 1 }, (level) => plain - level > 4);
    await untilHeard("noise", { ANS_MODE: 3 }, (level) => less - level > 4);
    const raised = { ANS_MODE: 0, AGC_COMPRESSION_DB: 12 };
    await untilHeard("noise", raised, (level) => Math.abs(level - plain - 12) < 1);
    await studio.command({ do: "setSound", source: "noise", sound: { muted: true } });

    await play("voice", voice);
    const spoken = await levelIn(voice);
    await untilHeard("voice", {}, (level) => Math.abs(spoken - level) < 2);
    await untilHeard("voice", { ANS_MODE: 3 }, (level) => Math.abs(spoken - level) < 3);

    const quiet = join(studio.folder, "quiet.wav");
    await run("ffmpeg", ["-v", "error", "-i", voice, "-af", "volume=-20dB", quiet]);
    const change = { settings: { is_local_file: true, local_file: quiet, looping: true } };
    await studio.command({ do: "setSource", source: "voice", change });
    const far = await untilHeard("voice", { ANS_MODE: 0 }, (level) => spoken - level > 17);
    // the voice is still followed when its noise suppression ends
    const care = { AGC_ADPTIVE: true, ANS_MODE: 3 };
    await studio.command({ do: "setFilter", filter: "voice care", settings: care });
    const near = await untilHeard("voice", { ...care, ANS_MODE: 0 }, (level) => level - far > 4);
    expect(near - far).toBeGreaterThan(4);
  },
);
