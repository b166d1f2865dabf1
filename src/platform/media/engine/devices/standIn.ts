import { settings } from "#common/config/settings.ts";
import { SourceType } from "#common/sources/sourceType.ts";
import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { textOf } from "#platform/media/programme/settingValues.ts";

/** How a phone's connection stands, and the callback's method that tells of it. */
const ConnectionState = { CONNECTED: 1, DISCONNECTED: 2 } as const;
type ConnectionState = (typeof ConnectionState)[keyof typeof ConnectionState];
const FOUND = "0";

const phone = { device_model: "Stand-in phone", device_uuid: "stand-in-phone" };

/**
 * A phone or a capture card. No way leads to real ones here, so none is ever found, unless the settings
 * ask for one that stands in for them: a moving test card.
 */
export class StandInDevice implements Device {
  readonly #tools: DeviceTools;
  readonly #feed: string;
  #chosen = "";

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    this.#feed = `stand-in ${tools.source}`;
  }

  update({ source, fps }: DeviceState): void {
    const isPhone = source.type === SourceType.MOBILE_CAMERA;
    const device = textOf(source.settings[isPhone ? "device_uuid" : "device_hash"]);
    if (device === this.#chosen) return;
    this.#chosen = device;
    if (!settings.standInDevices) return;
    this.#tools.closeFeed(this.#feed);
    this.#tools.showFeed(device ? this.#feed : undefined);
    if (device)
      this.#tools.openFeed(this.#feed, testCard(isPhone ? [720, 1280] : [1920, 1080], fps));
    if (isPhone) this.#tell(device ? ConnectionState.CONNECTED : ConnectionState.DISCONNECTED);
  }

  #tell(state: ConnectionState, method = String(state)): void {
    const result = settings.standInDevices ? [{ ...phone, conn_state: state }] : [];
    this.#tools.event(NativeCallbackType.MOBILE_CAMERA_CALLBACK, { method, result });
  }

  refresh(): void {
    const isConnected = this.#chosen !== "";
    this.#tell(isConnected ? ConnectionState.CONNECTED : ConnectionState.DISCONNECTED, FOUND);
  }

  close(): void {
    this.#tools.closeFeed(this.#feed);
    this.#tools.showFeed(undefined);
  }
}

/** Bars, and a hand that turns once a second. */
function testCard([width, height]: [number, number], fps: number): ReadableStream<VideoFrame> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  const colours = ["#fff", "#ff0", "#0ff", "#0f0", "#f0f", "#f00", "#00f"];
  const begin = performance.now();
  let count = 0;
  return new ReadableStream<VideoFrame>(
    {
      async pull(controller) {
        const due = begin + (count++ * 1000) / fps;
        await new Promise((resolve) => setTimeout(resolve, Math.max(0, due - performance.now())));
        if (!context) return;
        for (const [index, colour] of colours.entries()) {
          context.fillStyle = colour;
          context.fillRect((index * width) / 7, 0, width / 7 + 1, height);
        }
        const angle = ((due % 1000) / 1000) * 2 * Math.PI;
        const [x, y, length] = [width / 2, height / 2, Math.min(width, height) / 3];
        context.lineWidth = length / 12;
        context.beginPath();
        context.moveTo(x, y);
        context.lineTo(x + length * Math.sin(angle), y - length * Math.cos(angle));
        context.stroke();
        controller.enqueue(new VideoFrame(canvas, { timestamp: Math.round(due * 1000) }));
      },
    },
    { highWaterMark: 1 },
  );
}
