import { type ChildProcess, execFile, spawn } from "node:child_process";
import { mkdtempSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { constants, setPriority, tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import { vi } from "vitest";

import { end } from "./display.ts";

/** Completes when it is out. */
type Pull = () => Promise<void>;

/** A PulseAudio of one's own, whose microphones and speakers are plugged in and pulled out. */
export interface TestSoundServer {
  /** For PULSE_SERVER. */
  readonly address: string;
  pactl(...options: string[]): Promise<string>;
  /** It hears a tone. */
  plugMicrophone(name: string, tone: number): Promise<Pull>;
  /** It hears a beep that begins with every second one of the machine's clock. */
  plugBeeping(name: string): Promise<Pull>;
  plugSpeakers(name: string): Promise<Pull>;
  /** Another program plays a tone on the default speakers. */
  play(tone: number): void;
  /** All that was plugged in or played is gone. */
  restart(): Promise<void>;
  stop(): Promise<void>;
}

const RATE = 48_000;

/** As a desktop's own is set up, without its hardware. */
const MODULES = [
  "device-restore",
  "stream-restore",
  "default-device-restore",
  "always-sink",
  "intended-roles",
  "suspend-on-idle",
];

export async function startSoundServer(): Promise<TestSoundServer> {
  const folder = mkdtempSync(join(tmpdir(), "sound-"));
  const socket = join(folder, "socket");
  const script = join(folder, "default.pa");
  const modules = [...MODULES, `native-protocol-unix auth-anonymous=1 socket=${socket}`];
  writeFileSync(script, modules.map((module) => `load-module module-${module}\n`).join(""));
  const address = `unix:${socket}`;
  const own = { PULSE_RUNTIME_PATH: folder, PULSE_STATE_PATH: folder, PULSE_SERVER: address };
  const env = { ...process.env, ...own };
  const children: ChildProcess[] = [];
  const start = (program: string, options: readonly string[]) => {
    const child = spawn(program, options, { stdio: "ignore", env });
    children.push(child);
    try {
      setPriority(child.pid!, constants.priority.PRIORITY_HIGHEST); // as a machine's own sound has it
    } catch {
      // only an administrator may
    }
    return child;
  };

  const pactl = async (...options: string[]) => {
    const { stdout } = await promisify(execFile)("pactl", options, { env });
    return stdout.trim();
  };
  const restart = async () => {
    for (const child of children.splice(0).toReversed()) await end(child);
    start("pulseaudio", ["-n", "-F", script, "--exit-idle-time=-1"]);
    await vi.waitFor(() => pactl("info"), 60_000);
  };
  /** `hear`: writes to the microphone's pipe until what it returns is called. */
  const plug = async (name: string, hear: (pipe: string) => () => unknown): Promise<Pull> => {
    const pipe = join(folder, name);
    const called = [`source_name=${name}`, `source_properties=device.description=${name}`];
    const format = ["format=s16le", `rate=${RATE}`, "channels=1"];
    const how = [`file=${pipe}`, ...called, ...format];
    const module = await pactl("load-module", "module-pipe-source", ...how);
    const deafen = hear(pipe);
    return async () => {
      await pactl("unload-module", module);
      await deafen();
    };
  };
  await restart();

  return {
    address,
    pactl,
    plugMicrophone: (name, tone) =>
      plug(name, (pipe) => {
        const ear = start("ffmpeg", ["-y", "-re", ...toneOf(tone), "-f", "s16le", pipe]);
        return () => end(ear);
      }),
    plugBeeping: (name) =>
      plug(name, (pipe) => {
        const ear = start(process.execPath, ["tests/beepByTheClock.mjs", pipe]);
        return () => end(ear);
      }),
    async plugSpeakers(name) {
      const module = await pactl("load-module", "module-null-sink", `sink_name=${name}`);
      return async () => {
        await pactl("unload-module", module);
      };
    },
    play(tone) {
      start("ffmpeg", [...toneOf(tone), "-f", "pulse", "player"]);
    },
    restart,
    async stop() {
      for (const child of children.toReversed()) await end(child);
      await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
}

const toneOf = (tone: number) =>
  `-nostdin -f lavfi -i sine=${tone}:r=48000 -af volume=4`.split(" ");
