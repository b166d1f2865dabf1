import { expect, test, vi } from "vitest";

import { settings } from "#common/settings.ts";
import { SourceType } from "#common/sources.ts";
import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import { StandInDevice } from "#platform/media/engine/devices/standIn.ts";
import { newSource } from "#platform/media/programme/programme.ts";

test("a test card's pictures do not stay in the memory once they are on their way", async () => {
  // Without this setting update returns before it draws a card.
  Object.assign(settings, { standInDevices: "1" });
  const made: VideoFrame[] = [];
  const Own = class extends VideoFrame {
    constructor(...args: [CanvasImageSource, VideoFrameInit]) {
      super(...args);
      made.push(this);
    }
  };
  // This has to come before update, which draws the first frame at once.
  vi.stubGlobal("VideoFrame", Own);
  const { port1: page, port2: worker } = new MessageChannel();
  const arrived = new Promise<ReadableStream<VideoFrame>>((resolve) => {
    worker.addEventListener("message", ({ data }) => resolve(data));
    worker.start();
  });
  const tools = {
    source: "card",
    showFeed: () => {},
    closeFeed: () => {},
    openFeed: (_: string, frames: ReadableStream<VideoFrame>) => page.postMessage(frames, [frames]),
  };
  const card = new StandInDevice(tools as unknown as DeviceTools);
  const source = {
    ...newSource("card", SourceType.DECKLINK, "card"),
    settings: { device_hash: "stand-in-card" },
  };
  const seen = { isShown: true, isBesideLive: true, isInCall: false };
  card.update({ source, filters: [], fps: 25, ...seen });
  const reader = (await arrived).getReader();
  // Five are read but four checked, so the latest may still be open.
  for (let count = 0; count < 5; count++) (await reader.read()).value?.close();
  // a closed one has no size
  await expect
    .poll(() => made.slice(0, 4).map(({ codedWidth }) => codedWidth))
    .toEqual([0, 0, 0, 0]);
  card.close();
  vi.unstubAllGlobals();
});
