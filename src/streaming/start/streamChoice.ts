import { AudioChannels, AudioMode } from "#common/sound.ts";
import {
  type FpsValue,
  FrameRate,
  Resolution,
  type ResolutionValue,
} from "#common/streamSettings.ts";
import { MAX_FRAME_RATE_BY_FPS, MIN_RESOLUTION_BY_VALUE } from "#renderer/base/tables/stream.ts";

/**
 * How the host streams, by what he chose last, what he may have and what the service allows him.
 * Nothing (undefined) stands for no choice; 0 is a frame rate and a resolution like any other.
 */

export function chooseFrameRate(about: {
  /** The host's last choice. */
  cached: FrameRate | undefined;
  /** What the engine streams with now. */
  current: FrameRate | undefined;
  has1080: boolean;
  has60fps: boolean;
  /** Pictures a second that the service allows at most. */
  limit: unknown;
}): FrameRate {
  const { cached, current, has1080, has60fps, limit } = about;
  const isSpecial = has60fps && cached === FrameRate.FRAME_60FPS;
  const wanted = has1080 || isSpecial ? (cached ?? FrameRate.FRAME_25FPS) : current;
  if (wanted === undefined) return FrameRate.FRAME_25FPS;
  const most = MAX_FRAME_RATE_BY_FPS[Number(limit) as FpsValue] as FrameRate | undefined;
  const allowed = Math.min(wanted, most ?? wanted) as FrameRate;
  const isRefused =
    (allowed === FrameRate.FRAME_60FPS && !has60fps) ||
    (allowed === FrameRate.FRAME_30FPS && !has1080);
  return isRefused ? FrameRate.FRAME_25FPS : allowed;
}

export function chooseResolution(about: {
  cached: Resolution | undefined;
  current: Resolution | undefined;
  has1080: boolean;
  has4k: boolean;
  /** Lines that the service allows at most. */
  limit: unknown;
}): Resolution {
  const { cached, current, has1080, has4k, limit } = about;
  const wanted = has1080 ? (cached ?? Resolution.RESOLUTION_1080X1920) : current;
  if (wanted === undefined) return Resolution.RESOLUTION_720X1280;
  const most = MIN_RESOLUTION_BY_VALUE[Number(limit) as ResolutionValue] as Resolution | undefined;
  const allowed = Math.max(wanted, most ?? wanted) as Resolution;
  const isRefused =
    (allowed === Resolution.RESOLUTION_1080X1920 && !has1080) ||
    (allowed === Resolution.RESOLUTION_4K && !has4k);
  return isRefused ? Resolution.RESOLUTION_720X1280 : allowed;
}

export function chooseAudio(about: {
  /** What the host chose. */
  chosen: { mode: AudioMode | undefined; channels: AudioChannels | undefined };
  current: unknown;
  /** What the service makes the host's default. */
  hasDualChannel: boolean;
  hasMusicMode: boolean;
}): { audioMode: AudioMode; audioChannels: AudioChannels } {
  const { chosen, current, hasDualChannel, hasMusicMode } = about;
  const isMusic = hasMusicMode || hasDualChannel || Number(current) > 0;
  return {
    audioMode: chosen.mode ?? (isMusic ? AudioMode.MUSIC_MODE : AudioMode.NOMAL_MODE),
    audioChannels:
      chosen.channels ?? (hasDualChannel ? AudioChannels.DOUBLE : AudioChannels.SINGLE),
  };
}
