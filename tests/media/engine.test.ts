import { execFile } from "node:child_process";
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { AdjustMode, MediaPlayState } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { StreamingState } from "#common/streamState.ts";
import { Background } from "#platform/desktop/main/backgroundPage.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import type { Sound, Transform } from "#platform/media/programme/programme.ts";
import { MediaChannel, type MediaEvent } from "#platform/media/protocol.ts";

import { near } from "../near.ts";
import { type ProbeStudio, startProbeStudio } from "./probeStudio.ts";

// films are made playable when nobody else wants the processors: here that is when the other tests are over
vi.mock("node:os", async (original) => ({
  ...(await original<typeof import("node:os")>()),
  setPriority: () => {},
}));

/** What the engine makes of a programme, taken from the recorded stream. */
let studio: ProbeStudio;
let films: Record<"red" | "tone" | "broken", string>;

beforeAll(async () => {
  studio = await startProbeStudio();
  process.env["TMPDIR"] = studio.folder; // what the engine hands over goes with the test
  films = {
    red: join(studio.folder, "red.png"),
    tone: join(studio.folder, "tone.m4a"),
    broken: join(studio.folder, "broken.mp4"),
  };
  await ffmpeg("-f lavfi -i color=red:s=100x50 -frames:v 1 FILE", films.red);
  await ffmpeg("-f lavfi -i sine=440:d=60 -af volume=4 -ac 2 FILE", films.tone);
  writeFileSync(films.broken, "no film");
  await studio.command(
    { do: "createScene", uuid: "scene", name: "one" },
    { do: "setCurrentScene", scene: "scene" },
  );
});
afterAll(() => studio?.stop());

/**
 * `FILE` in the options stands for the file's path. Never blocking: main runs in this process, and an
 * engine that cannot reach it counts as dead.
 */
async function ffmpeg(options: string, file: string): Promise<Buffer> {
  const parts = options.split(" ").map((part) => (part === "FILE" ? file : part));
  const { stdout } = await run("ffmpeg", ["-v", "error", "-y", ...parts], { encoding: "buffer" });
  return stdout;
}
const run = promisify(execFile);

function added(
  uuid: string,
  type: SourceType,
  settings: object,
  transform: Partial<Transform> = {},
): Command[] {
  return [
    { do: "createSource", uuid, type, name: uuid, settings: { ...settings } },
    { do: "addItem", scene: "scene", source: uuid },
    { do: "setTransform", scene: "scene", source: uuid, transform },
  ];
}

/** Completes when every one of the sources has a picture. */
async function untilSeen(...sources: string[]): Promise<void> {
  await vi.waitFor(async () => {
    const { running } = await studio.ask("join");
    for (const source of sources) expect(running.sources[source]?.width).toBeGreaterThan(0);
  }, 90_000);
}

/** Records for a moment, in whose middle something may happen; completes with the file. */
async function recorded(seconds: number, happen?: () => Promise<unknown>): Promise<string> {
  const state = async () => (await studio.ask("join")).running.recording;
  await studio.ask("startRecording");
  await vi.waitFor(
    async () => expect(await state()).toBe(StreamingState.RECORDING_STARTED),
    90_000,
  );
  await sleep(seconds * 500);
  await happen?.();
  await sleep(seconds * 500);
  await studio.ask("stopRecording");
  await vi.waitFor(
    async () => expect(await state()).toBe(StreamingState.RECORDING_STOPPED),
    90_000,
  );
  const folder = join(studio.folder, "recordings");
  return join(folder, readdirSync(folder).toSorted().at(-1) ?? "");
}

/** The highest samples of the last half second. */
async function peaksOf(film: string): Promise<[left: number, right: number]> {
  const samples = await ffmpeg("-sseof -0.6 -i FILE -vn -f s16le -ac 2 -ar 8000 -", film);
  const peaks: [number, number] = [0, 0];
  for (let at = 0; at + 4 <= samples.length; at += 4)
    for (const side of [0, 1] as const)
      peaks[side] = Math.max(peaks[side], Math.abs(samples.readInt16LE(at + 2 * side)));
  return peaks;
}

/** In the last picture, however long before the sound's end a busy machine has made it. */
async function colourAt(film: string, x: number, y: number): Promise<number[]> {
  const filter = `scale=flags=accurate_rnd,format=rgb24,crop=1:1:${x}:${y}`;
  return [...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, film))].slice(-3);
}

/** How a recording ends; a busy machine shows and plays things later, so ask until it is as wanted. */
async function leaves(x = 360, y = 640, loudness = 50) {
  const film = await recorded(1.5);
  const isLoud = Math.max(...(await peaksOf(film))) > loudness;
  return { colour: await colourAt(film, x, y), isLoud };
}

/** The programme's colour there at this moment. */
async function shownAt(x: number, y: number): Promise<number[]> {
  const picture = await studio.ask("snapshot", { width: 720, type: "image/png" });
  const filter = `format=rgb24,crop=1:1:${x}:${y}`;
  return [...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, picture))];
}

/** What the program offers to take and its browser cannot play, or not all of it. */
test.for<[of: string, options: string, name: string]>([
  ["a recording", "-c:v libx264 -c:a aac -f flv FILE", "recording.flv"],
  ["a telephone's", "-c:v libx265 -x265-params log-level=error -c:a aac FILE", "telephone.mp4"],
  ["an old one", "-c:v mpeg4 -c:a mp3 FILE", "old.avi"],
  ["one with a cinema's sound", "-c:v libx264 -c:a ac3 FILE", "cinema.mkv"],
])("%s is seen and heard", async ([, options, name]) => {
  const film = join(studio.folder, name);
  const parts = "-f lavfi -i color=blue:s=320x240:r=25:d=20 -f lavfi -i sine=440:d=20 -af volume=4";
  await ffmpeg(`${parts} -ac 2 -pix_fmt yuv420p ${options}`, film);
  await studio.command(
    ...added(name, SourceType.MEDIA, { is_local_file: true, local_file: film, looping: true }),
  );
  await untilSeen(name);
  const blue = near([0, 0, 255]);
  await expect.poll(() => leaves(160, 120, 3000)).toEqual({ colour: blue, isLoud: true });
  await studio.command({ do: "removeItem", scene: "scene", source: name });
});

test("layers stand where the programme places them, in their colours and their order", async () => {
  const yellow = 0x00_ff_ff; // red in the low byte
  await studio.command(
    ...added(
      "picture",
      SourceType.IMAGE,
      { file: films.red },
      { x: 100, y: 200, scaleX: 4, scaleY: 4 },
    ),
    ...added(
      "area",
      SourceType.COLOR,
      { color: yellow, width: 100, height: 100 },
      { x: 400, y: 300 },
    ),
    ...added(
      "turned",
      SourceType.IMAGE,
      { file: films.red },
      { x: 600, y: 600, scaleX: 2, scaleY: 2, rotation: 90 },
    ),
  );
  await untilSeen("picture", "area", "turned");
  const film = await recorded(1);
  const probe = [
    "-v",
    "error",
    "-of",
    "csv=p=0",
    "-show_entries",
    "stream=codec_name,width,height",
  ];
  expect((await run("ffprobe", [...probe, film])).stdout).toContain("h264,720,1280");
  const [red, black] = [
    [255, 0, 0],
    [0, 0, 0],
  ];
  expect(await colourAt(film, 104, 204)).toEqual(near(red));
  expect(await colourAt(film, 494, 350)).toEqual(near([255, 255, 0])); // above the picture
  expect(await colourAt(film, 92, 300)).toEqual(near(black));
  expect(await colourAt(film, 300, 406)).toEqual(near(black));
  expect(await colourAt(film, 504, 790)).toEqual(near(red)); // 100 wide, 200 high, to the left of its corner
  expect(await colourAt(film, 608, 700)).toEqual(near(black));
});

test("a change that never reaches the engine is seen with the next one", async () => {
  const send = vi.spyOn(Background.prototype, "send");
  const sent = send.getMockImplementation()!;
  const isLost = new Promise<void>((resolve) => {
    send.mockImplementation(function (this: Background, channel, ...args) {
      if (channel === MediaChannel.CHANGE) {
        send.mockRestore();
        resolve();
      } else sent.call(this, channel, ...args);
    });
  });
  const settings = { color: 0xff_00_00, width: 100, height: 100 };
  await studio.command({ do: "setSource", source: "area", change: { settings } });
  await isLost;
  await studio.command({
    do: "setFlags",
    scene: "scene",
    source: "turned",
    flags: { visible: false },
  });
  await expect.poll(() => shownAt(494, 350)).toEqual(near([0, 0, 255]));
  await expect.poll(() => shownAt(504, 790)).toEqual(near([0, 0, 0]));
});

test("a screen is shown without a question, and a camera records what it gives", async () => {
  await studio.page.run(`globalThis.told = []; host.on("media:event", (event) => told.push(event));
    undefined`);
  await studio.command(
    ...added("camera", SourceType.CAMERA, {}, { y: 2000 }),
    ...added("screen", SourceType.DESKTOP_CAPTURE, {}, { y: 2000 }),
    ...added("pulled out", SourceType.DESKTOP_CAPTURE, { monitor_id: "5" }, { y: 2000 }),
  );
  await untilSeen("camera", "screen");
  const sources = async () => (await studio.ask("join")).running.sources;
  expect((await sources())["screen"]?.width).toBe(1920);
  await expect.poll(sources).toMatchObject({ "pulled out": { isLost: true, width: 0 } });
  await studio.ask("recordCamera", "camera");
  const told = (await studio.page.run("told")) as MediaEvent[];
  const clip = told.find(({ type }) => type === NativeCallbackType.VIDEO_RECORD)?.info;
  const { video_path: path } = clip as { video_path: string };
  const length = ["-v", "error", "-of", "csv=p=0", "-show_entries", "stream=codec_name,duration"];
  expect((await run("ffprobe", [...length, path])).stdout).toMatch(/^h264,(9|10|11)\./);
});

test("what cannot be shown is told, and the rest of the picture stays", async () => {
  const told: MediaEvent[] = [];
  await studio.page.run(
    `globalThis.told = []; host.on("media:event", (event) => told.push(event)); undefined`,
  );
  await studio.command(
    ...added("missing", SourceType.IMAGE, { file: "/nowhere.png" }),
    ...added("unreachable", SourceType.IMAGE, { file: "http://nowhere.invalid/picture.png" }),
    ...added("broken", SourceType.MEDIA, { is_local_file: true, local_file: films.broken }),
  );
  await vi.waitFor(async () => {
    told.push(...((await studio.page.run("told.splice(0)")) as MediaEvent[]));
    const failed = (owner: string, type: NativeCallbackType, method: string) =>
      expect(told).toContainEqual(
        expect.objectContaining({ owner, type, info: expect.objectContaining({ method }) }),
      );
    failed("missing", NativeCallbackType.INPUT_IMAGE, "SourceLoadFailed");
    failed("unreachable", NativeCallbackType.INPUT_IMAGE, "SourceLoadFailed");
    failed("broken", NativeCallbackType.INPUT_MEDIA, "MediaError");
  }, 90_000);
  expect(await shownAt(110, 210)).toEqual(near([255, 0, 0]));
});

test("a film that begins again shows its pictures again", async () => {
  const film = join(studio.folder, "round.mp4");
  const blue = "drawbox=c=blue:t=fill:enable=gt(t\\,0.5)";
  const as = "-pix_fmt yuv420p FILE";
  await ffmpeg(`-f lavfi -i color=red:s=100x100:r=25:d=1,${blue} ${as}`, film);
  await studio.command(
    ...added(
      "round",
      SourceType.MEDIA,
      { is_local_file: true, local_file: film, looping: true },
      { x: 0, y: 1000 },
    ),
  );
  const filter = "format=rgb24,crop=2:2:50:1050,scale=1:1";
  const lastRound = `-sseof -1.5 -i FILE -vf ${filter} -f rawvideo -`;
  const showsBoth = async () => {
    const pixels = await ffmpeg(lastRound, await recorded(4));
    const reds = pixels.filter((_, index) => index % 3 === 0);
    return Math.max(...reds) > 200 && Math.min(...reds) < 50;
  };
  await expect.poll(showsBoth).toBe(true);
});

test("a film goes when it has ended; a setting beside its file does not begin it again, being endless does", async () => {
  const film = join(studio.folder, "short.mp4");
  await ffmpeg("-f lavfi -i color=red:s=100x100:r=25:d=1 -pix_fmt yuv420p FILE", film);
  const settings = { is_local_file: true, local_file: film };
  await studio.command(...added("short", SourceType.MEDIA, settings, { x: 300, y: 1000 }));
  await untilSeen("short");
  const media = async () => (await studio.ask("join")).running.sources["short"]?.media;
  await vi.waitFor(async () => expect(await media()).toBe(MediaPlayState.ENDED), 90_000);
  await studio.command({
    do: "setSource",
    source: "short",
    change: { settings: { ...settings, restart_on_activate: false } },
  });
  await sleep(500);
  expect(await media()).toBe(MediaPlayState.ENDED);
  await expect.poll(() => shownAt(350, 1050)).toEqual(near([0, 0, 0]));
  await studio.command({
    do: "setSource",
    source: "short",
    change: { settings: { ...settings, looping: true } },
  });
  await vi.waitFor(async () => expect(await media()).toBe(MediaPlayState.PLAYING), 90_000);
});

test("a carousel's next film fades in over the last picture of the one before", async () => {
  const [first, second] = ["black", "white"].map((name) => join(studio.folder, `${name}.mp4`));
  for (const [colour, file] of [
    ["black", first],
    ["white", second],
  ] as const)
    await ffmpeg(`-f lavfi -i color=${colour}:s=100x100:r=25:d=1 -pix_fmt yuv420p FILE`, file!);
  const playlist = [first, second].map((value) => ({ value }));
  const settings = { playlist, transition: "fade", transition_speed: 800 };
  await studio.command(...added("carousel", SourceType.VLC_VIDEO, settings, { x: 500, y: 1000 }));
  await untilSeen("carousel");
  const filter = "format=gray,crop=2:2:550:1050,scale=1:1";
  const fades = async () => {
    const seen = [...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, await recorded(4)))];
    const between = seen.filter((level) => level > 60 && level < 190).length;
    return [Math.min(...seen) < 30, Math.max(...seen) > 225, between > 5];
  };
  await expect.poll(fades).toEqual([true, true, true]);
});

test("a carousel passes over a film that cannot be played, and shows no hole for it", async () => {
  const good = join(studio.folder, "good.mp4");
  await ffmpeg(`-f lavfi -i color=white:s=100x100:r=25:d=1 -pix_fmt yuv420p FILE`, good);
  const playlist = [good, films.broken, good, films.broken].map((value) => ({ value }));
  await studio.command(
    ...added("passing", SourceType.VLC_VIDEO, { playlist }, { x: 300, y: 1000 }),
  );
  await untilSeen("passing");
  const filter = "format=gray,crop=2:2:350:1050,scale=1:1";
  const seen = [...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, await recorded(4)))];
  expect(Math.min(...seen)).toBeGreaterThan(225);
});

test("a slide show goes on with its picture when another is added, also one of another size, and after a lost engine", async () => {
  const files = [
    ["black", "100x100"],
    ["white", "100x100"],
    ["gray", "300x200"],
  ].map(([colour, size]) => ({ colour, size, value: join(studio.folder, `${colour}.png`) }));
  for (const { colour, size, value } of files)
    await ffmpeg(`-f lavfi -i color=${colour}:s=${size} -frames:v 1 FILE`, value);
  const settings = { files: files.slice(0, 2), slide_mode: AdjustMode.MODE_MANUAL };
  await studio.command(...added("slides", SourceType.SLIDERSHOW, settings, { y: 200 }));
  await untilSeen("slides");
  await studio.ask("request", { ask: "media", source: "slides", action: "next" });
  await expect.poll(() => shownAt(75, 251)).toEqual(near([255, 255, 255]));
  const film = await recorded(3, () =>
    studio.command({ do: "setSource", source: "slides", change: { settings: { files } } }),
  );
  const filter = "format=gray,crop=2:2:74:250,scale=1:1";
  const seen = [...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, film))];
  const running = async () => (await studio.ask("join")).running;
  await expect.poll(async () => (await running()).sources["slides"]?.width).toBe(300);
  expect(Math.min(...seen)).toBeGreaterThan(225);

  const { engine } = await running();
  await studio.ask("killEngine");
  await expect.poll(async () => (await running()).engine).toBeGreaterThan(engine);
  await expect.poll(() => shownAt(75, 251)).toEqual(near([255, 255, 255]));
});

const playing = (film = "") => ({ is_local_file: true, local_file: film });

test("a camera that is opened anew and a film that gives way to another or begins again leave no hole", async () => {
  const whites = ["first.mp4", "second.mp4"].map((name) => join(studio.folder, name));
  const white = "-f lavfi -i color=white:s=100x100:r=25:d=9 -pix_fmt yuv420p FILE";
  for (const film of whites) await ffmpeg(white, film);
  const short = join(studio.folder, "again.mp4");
  await ffmpeg(white.replace("d=9", "d=1"), short);
  const transform = { x: 0, y: 0, scaleX: 0.1, scaleY: 0.1 };
  await studio.command(
    { do: "setTransform", scene: "scene", source: "camera", transform },
    ...added(
      "again",
      SourceType.MEDIA,
      { ...playing(short), clear_on_media_end: false },
      { x: 500 },
    ),
  );
  const media = async () => (await studio.ask("join")).running.sources["again"]?.media;
  await vi.waitFor(async () => expect(await media()).toBe(MediaPlayState.ENDED), 90_000);
  await studio.command(...added("changed", SourceType.MEDIA, playing(whites[0]), { x: 300 }));
  await untilSeen("changed");
  await sleep(1000);
  const opened = { settings: { frame_interval: 666_667 } };
  const file = await recorded(3, async () => {
    await studio.command(
      { do: "setSource", source: "camera", change: opened },
      { do: "setSource", source: "changed", change: { settings: playing(whites[1]) } },
    );
    await studio.ask("request", { ask: "media", source: "again", action: "restart" });
  });
  const darkest = async (area: string) => {
    const filter = `format=gray,crop=${area},scale=1:1`;
    return Math.min(...(await ffmpeg(`-i FILE -vf ${filter} -f rawvideo -`, file)));
  };
  expect(await darkest("192:108:0:0")).toBeGreaterThan(10); // a hole is 0
  expect(await darkest("80:80:310:10")).toBeGreaterThan(225);
  expect(await darkest("80:80:510:10")).toBeGreaterThan(225);
  await studio.command(
    { do: "setTransform", scene: "scene", source: "camera", transform: { y: 2000 } },
    { do: "removeItem", scene: "scene", source: "changed" },
    { do: "removeItem", scene: "scene", source: "again" },
  );
});

test("the microphone is heard without a touch; volume, balance and mute hold", async () => {
  await expect // it beeps twice a second
    .poll(async () => Math.max(...(await peaksOf(await recorded(1.5)))))
    .toBeGreaterThan(300);
  await studio.command(
    { do: "setSound", source: "default-microphone", sound: { muted: true } },
    ...added("tone", SourceType.MEDIA, {
      is_local_file: true,
      local_file: films.tone,
      looping: true,
    }),
  );
  const levels = async (sound: Partial<Sound>) => {
    await studio.command({ do: "setSound", source: "tone", sound });
    await sleep(700);
    return peaksOf(await recorded(1));
  };
  const full = await vi.waitFor(async () => {
    const [level] = await levels({ volume: 100 });
    expect(level).toBeGreaterThan(5000);
    return level;
  }, 90_000);
  await expect.poll(async () => (await levels({ volume: 50 }))[0] / full).toBeCloseTo(0.5, 1);
  const isLeft = async () => {
    const [left, right] = await levels({ volume: 100, balance: 0 });
    return left > 0.8 * full && right < full / 50;
  };
  await expect.poll(isLeft).toBe(true);
  const muted = async () => Math.max(...(await levels({ balance: 50, muted: true })));
  await expect.poll(muted).toBeLessThan(50);
});

test("under a cover nothing of any scene leaves, nor any sound, also from the next engine", async () => {
  await studio.command(
    { do: "createScene", uuid: "other", name: "two" },
    ...added("ground", SourceType.COLOR, { color: 0x00_ff_00, width: 720, height: 1280 }),
    { do: "addItem", scene: "other", source: "ground" },
    { do: "setSound", source: "tone", sound: { muted: false, volume: 100, balance: 50 } },
  );
  const red = near([255, 0, 0]);
  const cover = { upright: films.red, wide: films.broken };
  await studio.command({ do: "setCover", cover: { ...cover, isSilent: true } });
  await expect.poll(() => leaves()).toEqual({ colour: red, isLoud: false });

  const { engine } = (await studio.ask("join")).running;
  await studio.ask("killEngine");
  await studio.command({ do: "setCurrentScene", scene: "other" });
  await vi.waitFor(
    async () => expect((await studio.ask("join")).running.engine).toBeGreaterThan(engine),
    90_000,
  );
  await expect.poll(() => leaves()).toEqual({ colour: red, isLoud: false });
  await studio.command(
    { do: "setCurrentScene", scene: "scene" },
    { do: "setCover", cover: { ...cover, isSilent: false } },
  );
  await expect.poll(() => leaves()).toEqual({ colour: red, isLoud: true });
  await studio.command({ do: "setCover" });
  await expect.poll(() => leaves()).toEqual({ colour: near([0, 255, 0]), isLoud: true });
});

test("a delayed microphone is heard as much later", async () => {
  const microphone = { muted: false, device: "default", volume: 100 };
  await studio.command(
    { do: "setSound", source: "tone", sound: { muted: true } },
    ...added("late", SourceType.AUDIO_INPUT, {}),
    { do: "setSound", source: "default-microphone", sound: { ...microphone, balance: 0 } },
    { do: "setSound", source: "late", sound: { ...microphone, balance: 100 } },
  );
  const delay = (syncOffset: number) =>
    studio.command({ do: "setSound", source: "late", sound: { syncOffset } });
  const PERIOD = 500; // of the beeps
  /** By how many milliseconds those at the right fall back in the middle of a recording. */
  const fallBack = async () => {
    await delay(0);
    const film = await recorded(4, () => delay(200));
    const samples = await ffmpeg("-i FILE -vn -f s16le -ac 2 -ar 8000 -", film);
    const [left = [], right = []] = [0, 1].map((side) => beepsIn(samples, side));
    const lag = (beep: number) => (right.at(beep) ?? Number.NaN) - (left.at(beep) ?? Number.NaN);
    return (lag(-1) - lag(1) + 2 * PERIOD) % PERIOD;
  };
  // a busy machine loses sound now and then, which moves one of the two
  await expect.poll(fallBack).toBeCloseTo(200, -1.7); // within 25
});

/** Milliseconds at which each begins; the first one may be cut off. */
function beepsIn(samples: Buffer, side: number): number[] {
  const begins: number[] = [];
  let heard = -Infinity;
  for (let at = 0; at + 4 <= samples.length; at += 4) {
    if (Math.abs(samples.readInt16LE(at + 2 * side)) < 300) continue;
    const time = at / 32;
    if (time - heard > 100) begins.push(time);
    heard = time;
  }
  return begins;
}
