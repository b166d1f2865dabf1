import { execFile } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, beforeAll, test, vi } from "vitest";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { BODY_BEAUTY_ITEMS, FACE_BEAUTY_ITEMS } from "#common/looks.ts";
import { asPng } from "#localservice/looks/packages.ts";
import { effectProps, propPicture } from "#localservice/looks/props.ts";
import { PacketFeed } from "#platform/media/main/packetFeed.ts";
import { PacketKind } from "#platform/media/programme/packet.ts";

import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { cpuTimeOf } from "./cpuTime.ts";
import { hold, median, note } from "./figure.ts";

/**
 * What a camera's looks cost on top of the same programme without them, as a part of a core at 25 pictures a
 * second. Somebody turns and talks before the camera. Both take turns, since others use the machine too.
 */
const TURNS = 3;
const SECONDS = 6;
/** Networks are loaded and a face is followed after so many milliseconds. */
const SETTLING = 8000;
const people = resolve("src/platform/media/engine/devices/people");
const folder = mkdtempSync(join(tmpdir(), "bench-"));
const camera = join(folder, "camera.mjpeg");
let studio: ProbeStudio;

beforeAll(async () => {
  const film = ["-i", join(people, "portrait.webm"), "-q:v", "3", camera];
  await promisify(execFile)("ffmpeg", ["-v", "error", "-y", ...film]);
  studio = await startProbeStudio([`--use-file-for-fake-video-capture=${camera}`]);
  await studio.showCamera();
  await studio.command(
    { do: "createFilter", uuid: "beauty", type: BEAUTY_FILTER, name: "beauty" },
    { do: "addFilter", source: "camera", filter: "beauty" },
  );
  await studio.goLive();
});
afterAll(async () => {
  await studio?.stop();
  rmSync(folder, { recursive: true });
});

const received = async () =>
  (await studio.pushes()).reduce((sum, { pictures }) => sum + pictures, 0);

/** CPU seconds for a second of 25 pictures. */
async function cost(): Promise<number> {
  const before = await received();
  // a camera from a file unpacks its pictures, which no real one does
  const others = /localservice|Xvfb|openbox|video_capture/;
  const seconds = await cpuTimeOf(() => sleep(SECONDS * 1000), others);
  return (seconds * 25) / ((await received()) - before);
}

const off = { isOpenSkinBeauty: false, isOpenFaceShape: false, isOpenBeautyBody: false };
const skin = { isOpenSkinBeauty: true, blurAlpha: 0.6, uniAlpha: 0.4, resolution: 0.3 };
const face = {
  isOpenFaceShape: true,
  ThinFace: 0.5,
  BigEye: 0.4,
  VFace: 0.3,
  ThinNose: 0.3,
  SmileMouth: 0.2,
};
const makeup = {
  isEnableMakeUp: true,
  MakeUpMaterialPath: resolve("src/platform/media/engine/filters/lipstick"),
};

const set = (settings: object) =>
  studio.command({ do: "setFilter", filter: "beauty", settings: { ...settings } });

async function costOnTop(name: string, look: object): Promise<number> {
  const more: number[] = [];
  for (let turn = 0; turn < TURNS; turn++) {
    await set({ ...off, MakeUpMaterialPath: "" });
    await sleep(1000);
    const plain = await cost();
    await set(look);
    await sleep(SETTLING);
    more.push((await cost()) - plain);
    note(`${name}: ${plain.toFixed(2)} of a core without, ${more.at(-1)?.toFixed(2)} more with`);
  }
  return median(more);
}

test.each([
  ["camera with skin", 0.2, skin],
  ["camera with face shape", 0.2, face],
  ["camera with body", 0.25, { isOpenBeautyBody: true, ThinWaist: 0.6, ThinBody: 0.4 }],
  ["camera with lipstick", 0.25, makeup],
  ["camera with a usual look", 0.35, { ...skin, ...face, ...makeup }],
])("%s", async (name, bound, look) => {
  hold({ name, value: await costOnTop(name, look), bound, unit: "of a core on top" });
});

test("camera with everything at once", async () => {
  const prop = join(folder, "prop");
  mkdirSync(prop);
  writeFileSync(join(prop, "crown.png"), await asPng(propPicture(effectProps["派对"]!["皇冠"]!)));
  const crown = { picture: "crown.png", by: 10, wide: 0.8, down: -0.2 };
  writeFileSync(join(prop, "look.json"), JSON.stringify({ props: [crown] }));
  const items = [
    ...Object.values(FACE_BEAUTY_ITEMS).flat(),
    ...BODY_BEAUTY_ITEMS.map(({ data }) => data),
  ].map(({ propertyName }) => [propertyName, 0.5] as const);
  await set({
    ...skin,
    ...face,
    ...makeup,
    ...Object.fromEntries(items),
    isOpenBeautyBody: true,
    blurAlphaType: 2,
    uniAlphaType: 1,
    mediaAIPath: prop,
  });
  await sleep(2 * SETTLING);

  const times: number[] = [];
  const take = PacketFeed.prototype.take;
  const spy = vi.spyOn(PacketFeed.prototype, "take").mockImplementation(function (
    this: PacketFeed,
    packet,
  ) {
    if (packet.kind === PacketKind.PICTURE) times.push(packet.time);
    take.call(this, packet);
  });
  await sleep(20_000);
  spy.mockRestore();
  const late = times.filter((time, i) => i > 0 && time - times[i - 1]! > 60);
  const name = "late pictures with everything at once";
  hold({ name, value: late.length, bound: 5, unit: `of ${times.length}` });
});
