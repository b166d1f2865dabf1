import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, rmSync, writeFileSync } from "node:fs";
import { mkdtemp } from "node:fs/promises";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { LineRate } from "#platform/media/main/lineRate.ts";
import { PacketFeed } from "#platform/media/main/packetFeed.ts";
import { Push } from "#platform/media/main/push.ts";
import type { PushReport } from "#platform/media/main/pushStates.ts";
import { Recorder } from "#platform/media/main/recorder.ts";
import { tell } from "#platform/system/leftovers.ts";
import { findOwnProcesses } from "#platform/system/processes.ts";

import { movedTo, sampleOf } from "./samplePackets.ts";

/** Real ffmpegs, fed as an engine feeds them, four times as fast. */
const LENGTH = 8;
const sample = sampleOf(LENGTH);
const mark = `outputs-test-${process.pid}`;
let folder: string;
let feed: PacketFeed;
/** What the engine sends at the moment. */
let sent = sample;
let sending: NodeJS.Timeout;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "outputs-"));
  feed = new PacketFeed();
  sent = sample;
  feed.take(sample.format);
  const begin = Date.now();
  let next = 0;
  sending = setInterval(() => {
    for (;;) {
      const packet = sent.packets[next % sent.packets.length]!;
      // again and again: on a busy machine an ffmpeg may begin late
      const time = packet.time + Math.floor(next / sent.packets.length) * LENGTH * 1000;
      if (time > (Date.now() - begin) * 4) break;
      feed.take(movedTo(packet, begin + time));
      next++;
    }
  }, 10);
});

afterEach(() => {
  clearInterval(sending);
  rmSync(folder, { recursive: true });
});

const told = (output: Push | Recorder, state: StreamingState) =>
  new Promise<PushReport>((resolve) => {
    output.on("told", (report) => {
      if (report.state === state) resolve(report);
    });
  });

const tellAll = async (signal: NodeJS.Signals) => {
  for (const { pid } of await findOwnProcesses(mark)) tell(pid, signal);
};

/** Also of a file that is still being written. */
async function probe(file: string) {
  const args = ["-v", "error", "-count_packets", "-of", "json"];
  const entries = ["-show_entries", "stream=codec_name,nb_read_packets,width"];
  const { stdout } = await promisify(execFile)("ffprobe", [...args, ...entries, file]);
  const { streams } = JSON.parse(stdout) as {
    streams: { codec_name: string; nb_read_packets: string; width?: number }[];
  };
  const of = (codec: string) => streams.find(({ codec_name }) => codec_name === codec);
  return {
    pictures: Number(of("h264")?.nb_read_packets ?? 0),
    sounds: Number(of("aac")?.nb_read_packets ?? 0),
    width: of("h264")?.width,
  };
}

const picturesIn = async (file: string) => (await probe(file)).pictures;

test.each(["flv", "mp4", "mov", "mkv"])(
  "a recording (%s) cut off in the middle plays, and a second file goes on",
  async (format) => {
    const recorder = new Recorder(feed, mark, folder);
    recorder.set({ RecFormat: format });
    recorder.start(128_000);
    await told(recorder, StreamingState.RECORDING_STARTED);
    const files = () => readdirSync(folder).toSorted();
    const plays = async (index: number) => {
      const { pictures, sounds } = await probe(join(folder, files()[index]!));
      return pictures > 24 && sounds > 40;
    };
    await expect.poll(() => plays(0)).toBe(true);
    await tellAll("SIGKILL");
    await expect.poll(() => plays(1)).toBe(true);
    recorder.stop();
    await told(recorder, StreamingState.RECORDING_STOPPED);
    expect(files()).toHaveLength(2);
    expect([await plays(0), await plays(1)]).toEqual([true, true]);
  },
);

test("a recording ends also when the picture's size changes at that moment", async () => {
  const recorder = new Recorder(feed, mark, folder);
  recorder.start(128_000);
  await told(recorder, StreamingState.RECORDING_STARTED);
  const stopped = told(recorder, StreamingState.RECORDING_STOPPED);
  recorder.stop();
  feed.take(sampleOf(1, "64x48").format);
  await stopped;
  expect(readdirSync(folder)).toHaveLength(1);
});

test("a recording that is slow to end is written whole, and none of its failures", async () => {
  const recorder = new Recorder(feed, mark, folder);
  recorder.start(128_000);
  await told(recorder, StreamingState.RECORDING_STARTED);
  const states: number[] = [];
  recorder.on("told", ({ state }) => states.push(state));
  await tellAll("SIGSTOP"); // as on a busy disk
  recorder.stop();
  await sleep(5000);
  await tellAll("SIGCONT");
  await expect.poll(() => recorder.isActive).toBe(false);
  const { RECORDING_STOPPING, RECORDING_STOPPED } = StreamingState;
  expect(states).toEqual([RECORDING_STOPPING, RECORDING_STOPPED]);
});

test("a folder that cannot be written is told as a failed start", async () => {
  const file = join(folder, "file");
  writeFileSync(file, "");
  for (const path of [file, "/proc/none"]) {
    const recorder = new Recorder(feed, mark, path);
    const failed = told(recorder, StreamingState.RECORDING_STARTED_FAILED);
    recorder.start(128_000);
    expect((await failed).failure?.text).toContain(path);
    expect(recorder.isActive).toBe(false);
  }
});

test("a push waits for its receiver, and comes back when its ffmpeg is killed", async () => {
  const address = await freeAddress();
  const push = new Push(feed, mark);
  const states: number[] = [];
  push.on("told", ({ state }) => states.push(state));
  const started = told(push, StreamingState.STREAMING_STARTED);
  push.start({ address, pictureBitrate: () => 500_000, audioBitrate: 128_000, delay: 0 });
  await once(push, "lost");
  const files = ["1.flv", "2.flv"].map((name) => join(folder, name)) as [string, string];
  const first = received(address, files[0]);
  await started;
  await expect.poll(() => picturesIn(files[0])).toBeGreaterThan(0);
  await tellAll("SIGKILL");
  await first;
  const second = received(address, files[1]);
  await expect.poll(() => picturesIn(files[1])).toBeGreaterThan(20);
  push.stop();
  await told(push, StreamingState.STREAMING_STOPPED);
  await second;
  expect(states.slice(0, 3)).toEqual([0, 104, 1]);
  expect(states.slice(-2)).toEqual([3, 4]);
});

test("a delayed push changes its size with its pictures, on a connection of their own", async () => {
  const address = await freeAddress();
  const files = ["1.flv", "2.flv"].map((name) => join(folder, name)) as [string, string];
  const push = new Push(feed, mark);
  const started = told(push, StreamingState.STREAMING_STARTED);
  const first = received(address, files[0]);
  push.start({ address, pictureBitrate: () => 500_000, audioBitrate: 128_000, delay: 1 });
  await started;
  const small = sampleOf(LENGTH, "64x48");
  feed.take(small.format);
  sent = small;
  await first;
  const second = received(address, files[1]);
  const widths = () => Promise.all(files.map(async (file) => (await probe(file)).width));
  await expect.poll(widths).toEqual([128, 64]);
  push.stop();
  await told(push, StreamingState.STREAMING_STOPPED);
  await second;
});

test("the low rate of a weak line ends with its push", async () => {
  const weak = vi.spyOn(LineRate.prototype, "take").mockReturnValue({ bitrate: 1e5, key: false });
  const address = await freeAddress();
  const push = new Push(feed, mark);
  const rates: (number | undefined)[] = [];
  push.on("rate", ({ bitrate }) => rates.push(bitrate));
  const all = received(address, join(folder, "weak.flv"));
  push.start({ address, pictureBitrate: () => 500_000, audioBitrate: 128_000, delay: 0 });
  await vi.waitUntil(() => rates.length > 0, 90_000);
  push.stop();
  await told(push, StreamingState.STREAMING_STOPPED);
  await all;
  weak.mockRestore();
  expect(rates).toEqual([1e5, undefined]);
});

test("a key that is too long to be sent whole is refused, not cut", async () => {
  const push = new Push(feed, mark);
  const refused = told(push, StreamingState.RTMP_URL_ERROR);
  const address = `rtmp://127.0.0.1/live/${"k".repeat(1100)}`;
  push.start({ address, pictureBitrate: () => 500_000, audioBitrate: 128_000, delay: 0 });
  await refused;
  expect(push.isActive).toBe(false);
});

/** Completes when the first connection to that address has ended. */
function received(address: string, file: string): Promise<unknown> {
  const source = ["-v", "error", "-listen", "1", "-i", address];
  const args = [...source, "-c", "copy", "-flush_packets", "1", file];
  const receiver = spawn("ffmpeg", args);
  return new Promise((resolve) => {
    receiver.on("exit", resolve);
  });
}

async function freeAddress(): Promise<string> {
  const server = createServer().listen(0, "127.0.0.1");
  await new Promise((resolve) => {
    server.once("listening", resolve);
  });
  const address = server.address();
  await new Promise((resolve) => {
    server.close(resolve);
  });
  const port = typeof address === "object" && address ? address.port : 0;
  return `rtmp://127.0.0.1:${port}/live/secret`;
}
