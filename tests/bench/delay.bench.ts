import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { RenderMode } from "#common/stream.ts";
import { PacketFeed } from "#platform/media/main/packetFeed.ts";
import { PacketKind } from "#platform/media/programme/packet.ts";

import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { hold, median, note } from "./figure.ts";
import { startReceiver } from "./receiver.ts";

/** How old a picture is when a page and when the viewers' side has it. */
let studio: ProbeStudio;
const original = PacketFeed.prototype.take;
const AGE = "ms from its composition";

beforeAll(async () => {
  studio = await startProbeStudio();
  await studio.ask("join");
  await studio.showCamera();
});
afterAll(() => studio?.stop());

test("delay to the preview", async () => {
  const display = {
    uuid: "preview",
    maker: "bench",
    window: studio.page.id,
    mode: RenderMode.PREVIEW_RENDERING,
    x: 0,
    y: 0,
    width: 360,
    height: 640,
    dpi: 1,
    visible: true,
    background: [0, 0, 0] as const,
  };
  await studio.command({ do: "createDisplay", display });
  await vi.waitFor(async () => {
    expect((await studio.ask("join")).running.engine).toBeGreaterThan(0);
  }, 20_000);
  const ages = (await studio.page.run(`(async () => {
    const port = askEngine({ display: "preview" });
    const ages = [];
    port.onmessage = ({ data }) => {
      ages.push(performance.timeOrigin + performance.now() - data.time);
      port.postMessage("next");
    };
    port.postMessage({ width: 360, height: 640 });
    port.postMessage("next");
    port.postMessage("next");
    await new Promise((resolve) => setTimeout(resolve, 5000));
    port.close();
    return ages;
  })()`)) as number[];
  await studio.command({ do: "removeDisplay", display: "preview" });
  note(`${ages.length} pictures in 5 s`);
  hold({ name: "delay to the preview", value: median(ages), bound: 20, unit: AGE });
});

test("delay to the receiver", async () => {
  const composed: number[] = [];
  const main: number[] = [];
  const take = vi.spyOn(PacketFeed.prototype, "take").mockImplementation(function (
    this: PacketFeed,
    packet,
  ) {
    if (packet.kind === PacketKind.PICTURE) {
      composed.push(packet.time);
      main.push(Date.now() - packet.time);
    }
    original.call(this, packet);
  });
  const receiver = await startReceiver();
  const word = await studio.ask("goOnAir", "bench");
  await studio.ask("startPush", { word, address: receiver.address });
  while (receiver.arrivals.length < 50) await sleep(50);
  await sleep(6000);
  await studio.ask("stopPush", 0);
  take.mockRestore();
  const delays = receiver.arrivals.map((time, at) => time - composed[at]!).slice(50);
  receiver.stop();
  note(`${median(main)} ms of them until main has it`);
  hold({ name: "delay to the receiver", value: median(delays), bound: 150, unit: AGE });
});
