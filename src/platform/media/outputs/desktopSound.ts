import { execFile, spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { promisify } from "node:util";

import { OWN_SOUND } from "#platform/desktop/main/chromium.ts";
import { DESKTOP_SOUND_INPUT } from "#platform/media/protocol.ts";

const MEETING_PLACE = "workbench_others";
const SOURCE = "workbench_desktop";
const SWIFT = "--latency-msec=30";

/**
 * The browser records no speakers, only inputs: where the machine has a sound server, what other programs
 * play on its speakers becomes an input. What this one plays there stays out, or viewers would hear music
 * twice, and hosts in a call themselves. So each stream is taken alone, while somebody records the input.
 * Completes with what takes it away again.
 */
export async function offerDesktopSound(): Promise<() => Promise<void>> {
  try {
    await removeOld(); // a program that was killed left its own
    const [speakers, microphone] = [
      await pactl("get-default-sink"),
      await pactl("get-default-source"),
    ];
    const called = `device.description=${DESKTOP_SOUND_INPUT}`;
    const modules = [
      await load("module-null-sink", `sink_name=${MEETING_PLACE}`, `sink_properties=${called}`),
      await load(
        "module-remap-source",
        `master=${MEETING_PLACE}.monitor`,
        `source_name=${SOURCE}`,
        `source_properties=${called}`,
      ),
    ];
    // on a machine with neither the server takes the new ones for them
    await pactl("set-default-sink", speakers);
    await pactl("set-default-source", microphone);
    const endTaking = takeOthers();
    return async () => {
      endTaking();
      // they ended with the sound server
      for (const module of modules.toReversed())
        await pactl("unload-module", module).catch(() => {});
    };
  } catch {
    return async () => {}; // no sound server, or one without speakers
  }
}

/** Follows the sound server: who begins to play there, and whether somebody wants to hear it. */
function takeOthers(): () => void {
  const taken = new Map<string, () => void>();
  const update = async () => {
    const wanted = await othersNow();
    for (const [stream, end] of taken) if (!wanted.includes(stream)) end();
    for (const stream of wanted)
      if (!taken.has(stream))
        taken.set(
          stream,
          take(stream, () => taken.delete(stream)),
        );
  };

  let turn = Promise.resolve();
  let isWaiting = false;
  const events = spawn("pactl", ["subscribe"], { stdio: ["ignore", "pipe", "ignore"], env });
  events.once("error", () => {});
  createInterface(events.stdout).on("line", (line) => {
    if (isWaiting || !/ on (sink-input|source-output|server) /.test(line)) return;
    isWaiting = true;
    turn = turn.then(() => {
      isWaiting = false;
      return update().catch(() => {}); // the server has ended
    });
  });
  return () => {
    events.kill();
    for (const end of taken.values()) end();
  };
}

/** Ends with that stream, or with this program. */
function take(stream: string, ended: () => void): () => void {
  const listener = spawn("parec", ["--raw", SWIFT, `--monitor-stream=${stream}`], {
    stdio: ["ignore", "pipe", "ignore"],
    env,
  });
  const player = spawn("pacat", ["--raw", SWIFT, `--device=${MEETING_PLACE}`], {
    stdio: ["pipe", "ignore", "ignore"],
    env,
  });
  for (const child of [listener, player]) child.once("error", () => {});
  player.stdin.on("error", () => {}); // it has ended first
  listener.once("close", ended);
  player.once("close", () => listener.kill());
  listener.stdout.pipe(player.stdin);
  return () => listener.kill();
}

/** What other programs play on the speakers; nothing while nobody records it. */
async function othersNow(): Promise<string[]> {
  const [sources, recordings, sinks, speakers] = await Promise.all([
    pactl("list", "short", "sources"),
    pactl("list", "short", "source-outputs"),
    pactl("list", "short", "sinks"),
    pactl("get-default-sink"),
  ]);
  const source = numberOf(sources, SOURCE);
  if (!recordings.split("\n").some((line) => line.split("\t")[1] === source)) return [];
  return othersOn(numberOf(sinks, speakers), await pactl("list", "sink-inputs"));
}

const numberOf = (list: string, name: string) =>
  list
    .split("\n")
    .map((line) => line.split("\t"))
    .find((line) => line[1] === name)?.[0];

/** From all that the server tells of what is played. */
export function othersOn(sink: string | undefined, list: string): string[] {
  const [name, value] = OWN_SOUND.split("=");
  return list
    .split(/^Sink Input #/m)
    .filter((stream) => stream.includes(`\tSink: ${sink}\n`))
    .filter((stream) => !stream.includes(`${name} = "${value}"`))
    .map((stream) => String(Number.parseInt(stream, 10)));
}

async function removeOld(): Promise<void> {
  const ours = [`source_name=${SOURCE}`, `sink_name=${MEETING_PLACE}`];
  for (const line of (await pactl("list", "short", "modules")).split("\n"))
    if (ours.some((name) => line.includes(name)))
      await pactl("unload-module", line.split("\t")[0] ?? "");
}

const load = (module: string, ...settings: string[]) => pactl("load-module", module, ...settings);

const env = { ...process.env, PULSE_PROP: OWN_SOUND, LC_ALL: "C.UTF-8" };

async function pactl(...options: string[]): Promise<string> {
  const { stdout } = await promisify(execFile)("pactl", options, { timeout: 3000, env });
  return stdout.trim();
}
