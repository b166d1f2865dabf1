import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { settings } from "#common/settings.ts";
import { SourceType } from "#common/sources.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { textSetting } from "#platform/media/programme/settingValues.ts";
import { newVideoTrack, videoFramesOf } from "#platform/media/trackFrames.ts";

/** How a phone's connection stands. */
const ConnectionState = { CONNECTED: 1, DISCONNECTED: 2, CONNECTING: 3 } as const;
type ConnectionState = (typeof ConnectionState)[keyof typeof ConnectionState];
/** What the callback tells, beside a new state of one phone under the state's own number. */
const Method = { FOUND: "0", FAILED: "4", NOT_TRUSTED: "5" } as const;

interface Phone {
  readonly name: string;
  /** It never connects, and this tells why. */
  readonly failure?: string;
}

/** One that works, and one for each way in which others do not. */
const phones: Readonly<Record<string, Phone>> = {
  "stand-in-phone": { name: "Stand-in phone" },
  "stand-in-phone-2": { name: "Phone with a broken cable", failure: Method.FAILED },
  "stand-in-phone-3": { name: "Phone of somebody else", failure: Method.NOT_TRUSTED },
};
const CONNECTING_TIME = 1000;

/**
 * A phone or a capture card. No way leads to real ones here, so none is ever found, unless the settings
 * ask for some that stand in for them: a moving test card.
 */
export class StandInDevice implements Device {
  readonly #tools: DeviceTools;
  readonly #feed: string;
  #chosen = "";
  #state: ConnectionState = ConnectionState.DISCONNECTED;
  #card: MediaStreamTrack | undefined;
  #connecting: ReturnType<typeof setTimeout> | undefined;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    this.#feed = `stand-in ${tools.source}`;
  }

  update({ source, fps }: DeviceState): void {
    const isPhone = source.type === SourceType.MOBILE_CAMERA;
    const device = textSetting(source.settings[isPhone ? "device_uuid" : "device_hash"]);
    if (device === this.#chosen) return;
    const before = this.#chosen;
    this.#chosen = device;
    if (!settings.standInDevices) return;
    this.#hide();
    if (!isPhone) {
      if (device) this.#show([1920, 1080], fps);
      return;
    }
    if (before) this.#tell(before, ConnectionState.DISCONNECTED);
    if (!device) return;
    this.#tell(device, ConnectionState.CONNECTING);
    this.#connecting = setTimeout(() => {
      const failure = phones[device]?.failure;
      this.#tell(device, failure ? ConnectionState.DISCONNECTED : ConnectionState.CONNECTED);
      if (failure) {
        this.#event(failure, [device]);
        this.#chosen = ""; // the host may try again
      } else this.#show([720, 1280], fps);
    }, CONNECTING_TIME);
  }

  #show(size: [number, number], fps: number): void {
    this.#tools.showFeed(this.#feed);
    this.#card = testCard(size, fps);
    this.#tools.openFeed(this.#feed, videoFramesOf(this.#card));
  }

  #hide(): void {
    clearTimeout(this.#connecting);
    this.#card?.stop();
    this.#tools.closeFeed(this.#feed);
    this.#tools.showFeed(undefined);
  }

  #tell(device: string, state: ConnectionState): void {
    this.#state = state;
    this.#event(String(state), [device]);
  }

  #event(method: string, devices: readonly string[]): void {
    const result = devices.flatMap((device_uuid) => {
      const { name } = phones[device_uuid] ?? {};
      const conn_state = device_uuid === this.#chosen ? this.#state : ConnectionState.DISCONNECTED;
      return name ? [{ device_model: name, device_uuid, conn_state }] : [];
    });
    this.#tools.event(NativeCallbackType.MOBILE_CAMERA_CALLBACK, { method, result });
  }

  refresh(): void {
    this.#event(Method.FOUND, settings.standInDevices ? Object.keys(phones) : []);
  }

  close(): void {
    this.#hide();
  }
}

/** Bars, and a hand that turns once a second, until the track is stopped. */
function testCard([width, height]: [number, number], fps: number): MediaStreamTrack {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  const colours = ["#fff", "#ff0", "#0ff", "#0f0", "#f0f", "#f00", "#00f"];
  // a stream of our own would copy its frames to the worker, and nobody would close them here
  const track = newVideoTrack();
  const writer = track.writable.getWriter();
  const begin = performance.now();
  let count = 0;
  const draw = () => {
    if (!context || track.readyState === "ended") return;
    for (const [index, colour] of colours.entries()) {
      context.fillStyle = colour;
      context.fillRect((index * width) / 7, 0, width / 7 + 1, height);
    }
    const due = begin + (count++ * 1000) / fps;
    const angle = ((due % 1000) / 1000) * 2 * Math.PI;
    const [x, y, length] = [width / 2, height / 2, Math.min(width, height) / 3];
    context.lineWidth = length / 12;
    context.beginPath();
    context.moveTo(x, y);
    context.lineTo(x + length * Math.sin(angle), y - length * Math.cos(angle));
    context.stroke();
    const frame = new VideoFrame(canvas, { timestamp: Math.round(due * 1000) });
    writer.write(frame).catch(() => frame.close()); // stopped meanwhile
    setTimeout(draw, Math.max(0, begin + (count * 1000) / fps - performance.now()));
  };
  draw();
  return track;
}
