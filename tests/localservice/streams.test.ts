import { execFile, spawn } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { WebSocket } from "ws";

import { LiveRoomStatus, LiveStatus, PushMessageType } from "#common/live.ts";
import type { PushReply } from "#gateway/protocol/pushMessage.ts";

import { type RunningService, startService } from "../serviceControl.ts";
import { Visitor } from "./visitor.ts";

let service: RunningService;
let host: Visitor;
beforeAll(async () => {
  service = await startService();
  host = new Visitor(service);
  await host.signIn();
});
afterAll(() => service.stop());

/** Colour bars in real time until it is stopped. */
function push(address: string) {
  const ffmpeg = spawn(
    "ffmpeg",
    `-loglevel error -re -f lavfi -i testsrc2=s=360x640:r=25 -f lavfi -i sine -c:v libx264 -preset ultrafast -g 25 -pix_fmt yuv420p -c:a aac -f flv ${address}`.split(
      " ",
    ),
    { stdio: "ignore" },
  );
  const ended = new Promise<number | null>((resolve) => ffmpeg.once("exit", resolve));
  return {
    ended,
    stop: () => (ffmpeg.kill("SIGKILL"), ended),
    async pause(time: number) {
      ffmpeg.kill("SIGSTOP");
      await sleep(time);
      ffmpeg.kill("SIGCONT");
    },
  };
}

test("a live is on air exactly while its stream arrives", async () => {
  const { id, topic } = await service.control("createLive", { name: service.name });
  const check = async () => (await host.call("queryLiveCheckInfo", { liveId: id })).data;
  const { pushAddress = "", liveStatus } = await check();
  expect(liveStatus).toBe(LiveStatus.NOTSTART);
  // nobody pushes a live that has not begun
  await push(pushAddress).ended;
  expect((await service.control("state")).pushes).toEqual([]);

  const messages = await follow(topic);
  expect((await host.call("startLive", { liveId: id })).data).toEqual({ result: true });
  const second = await service.control("createLive", { name: service.name });
  expect((await host.call("startLive", { liveId: second.id })).ret[0]).toContain(
    "该用户已经有直播内容",
  );

  const begun = Date.now();
  const stream = push(pushAddress);
  await vi.waitFor(async () => expect((await check()).liveStatus).toBe(LiveStatus.LIVE), 90_000);
  await vi.waitFor(() => expect(messages).toContain("liveVideoStreamRestore"), 90_000);

  // viewers get what was sent
  const watch = `${service.settings.livePlatformAddress}/watch/${id}`;
  const page = (await (await fetch(`${watch}/state`)).json()) as { playlist: string };
  const { recording } = (await service.control("state")).pushes[0]!;
  expect(recording).toContain(page.playlist);
  await vi.waitFor(async () => expect((await fetch(recording)).status).toBe(200), 90_000);
  const { stdout } = await promisify(execFile)("ffprobe", [
    ..."-v error -show_entries stream=codec_name,width,height -of csv=p=0".split(" "),
    recording,
  ]);
  expect(new Set(stdout.split(/\s+/).filter(Boolean))).toEqual(new Set(["h264,360,640", "aac"]));
  const running = new AbortController();
  const address = new URL(page.playlist.replace("index.m3u8", "film.mp4"), watch);
  const film = await fetch(address, running);
  const { value: beginning } = await film.body!.getReader().read();
  expect(Buffer.from(beginning!).toString("latin1", 4, 8)).toBe("ftyp");
  running.abort();
  const picture = await fetch(new URL(`picture/${id}`, service.controlPage));
  expect((await picture.arrayBuffer()).byteLength).toBeGreaterThan(5000);

  const pictures = async () => (await service.control("state")).pushes[0]!.pictures;
  await vi.waitFor(async () => expect(await pictures()).toBeGreaterThan(50), 90_000);
  await stream.pause(3000);
  const before = await pictures();
  await vi.waitFor(async () => expect(await pictures()).toBeGreaterThan(before + 25), 90_000);
  await stream.stop();
  await vi.waitFor(async () => expect((await check()).liveStatus).toBe(LiveStatus.PAUSE), 90_000);
  await vi.waitFor(() => expect(messages.at(-1)).toBe("liveVideoStreamBreak"), 90_000);
  const [seen] = (await service.control("state")).pushes;
  expect(seen!.longestSilence).toBeGreaterThan(2000);
  expect(seen!.longestSilence).toBeLessThan(Date.now() - begun);

  // ended from the console: the program hears of it
  await host.send(`${service.settings.livePlatformAddress}/host/lives/${id}/end`, {});
  await vi.waitFor(() => expect(messages.at(-1)).toBe(PushMessageType.STOPPED), 90_000);
  const detail = (await host.call("fetchLiveDetail", { liveId: id })).data.liveInfoDOString!;
  expect(JSON.parse(detail)).toMatchObject({ roomStatus: LiveRoomStatus.END });
  expect(detail).not.toContain(pushAddress.split("/").at(-1));
});

test("the ingest can fall silent, and refuse", async () => {
  const { id, pushAddress } = await service.control("createLive", { name: service.name });
  await service.control("startLive", { liveId: id });
  const running = async () => (await service.control("state")).pushes.filter(({ until }) => !until);

  await service.control("setIngest", { mood: "silent" });
  const stream = push(pushAddress);
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(await running()).toEqual([]);
  await service.control("setIngest", { mood: "open" });
  await vi.waitFor(async () => expect(await running()).toHaveLength(1), 90_000);
  await service.control("setIngest", { mood: "closed" });
  expect(await stream.ended).not.toBe(0);
  await vi.waitFor(async () => expect(await running()).toEqual([]), 90_000);
  await service.control("setIngest", { mood: "open" });
});

test("a live goes on by the device in reserve", async () => {
  // one live at a time
  for (const { id, roomStatus } of (await service.control("state")).lives)
    if (roomStatus === LiveRoomStatus.LIVING) await service.control("endLive", { liveId: id });
  const plan = { name: service.name, guaranteed: true };
  const { id, topic } = await service.control("createLive", plan);
  await service.control("startLive", { liveId: id });
  const check = async () => (await host.call("queryLiveCheckInfo", { liveId: id })).data;
  const places = async () =>
    JSON.parse((await check()).moreHotStreamUrl!).unitHotStreamInfoList[0].subUnitHotStreamInfoList;
  const lines = async () =>
    (await service.control("state")).pushes
      .filter((one) => one.liveId === id && !one.until)
      .map(({ line }) => line)
      .toSorted();

  const messages = await follow(topic);
  const first = push((await check()).pushAddress!);
  await vi.waitFor(async () => expect(await lines()).toEqual(["main"]), 90_000);
  const second = push((await check()).pushAddress!);
  const pure = push(`${(await places())[0].curInputStreamUrl}-pure`);
  await vi.waitFor(async () => expect(await lines()).toEqual(["main", "pure", "reserve"]), 90_000);

  await first.stop();
  await vi.waitFor(async () => expect(await lines()).toEqual(["pure", "reserve"]), 90_000);
  expect((await check()).liveStatus).toBe(LiveStatus.LIVE);
  expect(await places()).toMatchObject([{ subStreamStatus: false }, { subStreamStatus: true }]);
  await second.stop();
  await vi.waitFor(async () => expect((await check()).liveStatus).toBe(LiveStatus.PAUSE), 90_000);
  const told = [
    "liveVideoStreamRestore",
    PushMessageType.HOT_STREAM_MERGE_SWITCH,
    "liveVideoStreamBreak",
  ];
  await vi.waitFor(() => expect(messages).toEqual(told), 90_000);
  await pure.stop();
  // the other device would stream on into a closed room
  expect((await host.call("endLive", { liveId: id })).data).toEqual({ result: true });
  await vi.waitFor(() => expect(messages).toEqual([...told, PushMessageType.STOPPED]), 90_000);
});

/** The messages that come on the live's topic, as they come: those of its stream by their kind. */
async function follow(topic: string): Promise<unknown[]> {
  const { data } = await host.call("fetchPushToken", { appKey: "H5" });
  const socket = new WebSocket(service.settings.pushAddress);
  const kinds: unknown[] = [];
  const subscribed = new Promise<void>((resolve) => {
    socket.on("message", (text: Buffer) => {
      const reply = JSON.parse(text.toString()) as PushReply;
      if (reply.type === "subscribed") resolve();
      if (reply.type !== "message") return;
      const { msgHeader, msgData } = reply.message;
      kinds.push((msgData as { type?: string }).type ?? msgHeader.subType);
    });
  });
  await new Promise((resolve) => socket.once("open", resolve));
  socket.send(JSON.stringify({ type: "subscribe", topic, token: data.result }));
  await subscribed;
  return kinds;
}
