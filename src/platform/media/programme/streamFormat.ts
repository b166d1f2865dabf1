import { FrameRate, framesPerSecond, Resolution } from "#common/streamSettings.ts";
import type { StreamSettings } from "#platform/media/programme/programme.ts";
import { isOn } from "#platform/media/programme/settingValues.ts";

/** What the stream settings come to: the base picture's size and how it is encoded. */
export interface StreamFormat {
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  /** Bits a second of the picture. */
  readonly bitrate: number;
  /** By the graphics card, where it can. */
  readonly byCard: boolean;
  readonly audioChannels: 1 | 2;
  readonly audioBitrate: number;
}

/** Upright sizes; turned for a stream in landscape. */
const sizes: Record<Resolution, readonly [width: number, height: number]> = {
  [Resolution.RESOLUTION_1080X1920]: [1080, 1920],
  [Resolution.RESOLUTION_720X1280]: [720, 1280],
  [Resolution.RESOLUTION_360X640]: [360, 640],
  [Resolution.RESOLUTION_608X1080]: [608, 1080],
  [Resolution.RESOLUTION_576X1024]: [576, 1024],
  [Resolution.RESOLUTION_480X864]: [480, 864],
  [Resolution.RESOLUTION_4K]: [2160, 3840],
};

/** Settings come from files and services: a value that is none of the known ones counts as absent. */
export function streamFormat(settings: StreamSettings): StreamFormat {
  const [short, long] =
    sizes[Number(settings["ResolutionType"]) as Resolution] ??
    sizes[Resolution.RESOLUTION_720X1280];
  const fps = framesPerSecond[Number(settings["FpsType"]) as FrameRate] ?? 25;
  const music = Number(settings["AudioMode"]) === 1;
  return {
    ...(isOn(settings["IsLandscape"])
      ? { width: long, height: short }
      : { width: short, height: long }),
    fps,
    // 1.5 Mbit/s for 720 x 1280 at 25 a second; larger pictures need less for each point
    bitrate: Math.round(1.5e6 * ((short * long) / (720 * 1280)) ** 0.75 * (fps / 25) ** 0.5),
    byCard: isOn(settings["PreferGpuEncode"]),
    audioChannels: Number(settings["AudioChannels"]) === 1 ? 1 : 2,
    audioBitrate: music ? 192_000 : 128_000,
  };
}

/** The settings as callers read them, with the size of the base picture. */
export function describedSettings(settings: StreamSettings): StreamSettings {
  const { width, height } = streamFormat(settings);
  return {
    ResolutionType: Resolution.RESOLUTION_720X1280,
    FpsType: FrameRate.FRAME_25FPS,
    IsLandscape: false,
    ...settings,
    base_width: width,
    base_height: height,
  };
}
