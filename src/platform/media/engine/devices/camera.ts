import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { deviceIdOf } from "#platform/media/engine/devices/namedDevices.ts";
import { playFilm, standInFilm } from "#platform/media/engine/devices/people/people.ts";
import type { SharedCaptures } from "#platform/media/engine/devices/sharedCaptures.ts";
import type { Colours } from "#platform/media/engine/pixels/frames.ts";
import { cameraRate, textSetting } from "#platform/media/programme/settingValues.ts";

/** As the camera gives them: an upright one would lose its top and bottom to a wide size. */
const WHOLE = { resizeMode: "none" } as MediaTrackConstraints;

/** A camera. One that is missing or in use elsewhere is reported and comes by itself once it can. */
export class CameraDevice implements Device {
  readonly #tools: DeviceTools;
  readonly #captures: SharedCaptures;
  #capture: { key: string; device: string; end: () => void } | undefined;
  #failure = "";
  track: MediaStreamTrack | undefined;

  constructor(tools: DeviceTools, captures: SharedCaptures) {
    this.#tools = tools;
    this.#captures = captures;
  }

  update({ source, fps }: DeviceState): void {
    const { settings } = source;
    const device = textSetting(settings["video_device_id"]);
    const [width, height] = sizeIn(settings);
    const frameRate = cameraRate(settings, fps);
    const colours = coloursIn(settings);
    const mode = `${width}x${height}@${Math.round(frameRate)} ${JSON.stringify(colours)}`;
    const key = `camera ${device} ${mode}`;
    if (this.#capture?.key === key) return;
    // opened anew for another size or rate: viewers see its last picture meanwhile
    if (this.#capture?.device !== device) this.#tools.showFeed(undefined);
    this.#capture?.end();
    this.track = undefined;

    const film = standInFilm(device);
    const open = async () => {
      if (film) return playFilm(film);
      // without a choice any camera will do
      const deviceId = device && (await deviceIdOf("videoinput", device));
      return navigator.mediaDevices.getUserMedia({
        video: {
          ...(deviceId && { deviceId: { exact: deviceId } }),
          width: { ideal: width },
          height: { ideal: height },
          frameRate: { ideal: frameRate },
          ...WHOLE,
        },
      });
    };
    const end = this.#captures.use(
      { key, open, colours },
      {
        started: (track) => {
          this.#failure = "";
          this.track = track;
          this.#tools.showFeed(key);
          this.#tools.facts({ maxFps: Math.round(track.getCapabilities().frameRate?.max ?? 0) });
        },
        failed: (error) => this.#fail(error),
      },
    );
    this.#capture = { key, device, end };
  }

  /** Tries go on, but the host hears of a failure once. */
  #fail(error: unknown): void {
    this.track = undefined;
    this.#tools.showFeed(undefined);
    const result =
      error instanceof DOMException && error.name === "NotReadableError" ? "inuse" : "error";
    if (result === this.#failure) return;
    this.#failure = result;
    console.warn("[engine] camera", error);
    this.#tools.event(NativeCallbackType.CAMERA_CONNECT, { method: "CameraConnect", result });
  }

  refresh(): void {
    this.#captures.retry();
  }

  close(): void {
    this.#capture?.end();
    this.#tools.showFeed(undefined);
  }
}

/** Some cameras do not say how they make their colours, or say it wrongly. */
function coloursIn(settings: SourceSettingValues): Colours {
  const matrix = ({ "709": "bt709", "601": "smpte170m" } as const)[
    textSetting(settings["color_space"])
  ];
  const range = textSetting(settings["color_range"]);
  return { ...(matrix && { matrix }), ...(range && { fullRange: range === "full" }) };
}

function sizeIn(settings: SourceSettingValues): [width: number, height: number] {
  const [, width, height] = /^(\d+)x(\d+)$/.exec(textSetting(settings["resolution"])) ?? [];
  // a camera that has less gives what it has
  return [Number(width ?? 1920), Number(height ?? 1080)];
}
