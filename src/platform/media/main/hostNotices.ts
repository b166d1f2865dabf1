import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { ResolutionChangeReason } from "#common/stream.ts";
import { itemsOf, outputScene } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { MediaEvent, Snapshot, Statistics } from "#platform/media/protocol.ts";

/** The live in one second. */
export interface LiveSecond {
  /** Of the whole rate, what the line carries: 0 to 1. */
  readonly lineShare: number;
  readonly size: { readonly width: number; readonly height: number };
  readonly wantedFps: number;
  /** Of the slowest camera that viewers see; 0 without one. */
  readonly cameraFps: number;
  readonly statistics: Pick<
    Statistics,
    | "composedFps"
    | "renderDropedFrames"
    | "encodeDropedFrames"
    | "cpuCurrentProcessUsage"
    | "cpuSystemUsage"
  >;
}

export function liveSecond(
  { programme, running }: Snapshot,
  lineShare: number,
  statistics: Statistics,
): LiveSecond {
  const { width, height, fps } = streamFormat(programme.stream);
  const output = outputScene(programme);
  const cameras = (output ? itemsOf(output) : []).filter(
    ({ source }) => programme.sources[source]?.type === SourceType.CAMERA,
  );
  const rates = cameras.map(({ source }) => running.sources[source]?.activeFps ?? 0);
  const cameraFps = rates.length > 0 ? Math.min(...rates) : 0;
  return { lineShare, size: { width, height }, wantedFps: fps, cameraFps, statistics };
}

/** Below this share viewers see that there is less in the picture. */
const WEAK = 0.7;
/** A second stutters when fewer pictures than this share come, or more than the other are left out. */
const SLOW = 0.8;
const LOST = 0.06;
/** Seconds of a good line after which a weak one is news again. */
const FORGOTTEN = 30;
/** Of so many seconds more than half must stutter: once is an accident. What is done about it needs as long. */
const WATCHED = 10;

/**
 * Finds out when the host, or what lightens the program's work for him, has to hear of the live's health; a new
 * one for each live, in which all is news again.
 */
export class HostNotices {
  /** Seconds of a good line; the host knows of a weak one until there are enough. */
  #good = FORGOTTEN;
  /** Whether each of the last ones stuttered. */
  #seconds: readonly boolean[] = [];
  /** Pictures that were left out since the engine began. */
  #lost = Infinity;

  second(now: LiveSecond): MediaEvent[] {
    return [...this.#line(now), ...this.#machine(now)];
  }

  #line({ lineShare, size }: LiveSecond): MediaEvent[] {
    const isNews = lineShare < WEAK && this.#good >= FORGOTTEN;
    if (lineShare < WEAK) this.#good = 0;
    else if (lineShare === 1) this.#good++;
    const reason = ResolutionChangeReason.RESOLUTION_CHANGE_REASON_BANDWIDTH;
    const type = NativeCallbackType.RTC_RESOLUTION_CHANGED;
    return isNews ? [{ type, owner: "", info: { ...size, reason } }] : [];
  }

  #machine({ statistics, wantedFps, cameraFps }: LiveSecond): MediaEvent[] {
    const { composedFps: fps, cpuCurrentProcessUsage, cpuSystemUsage } = statistics;
    const lost = statistics.renderDropedFrames + statistics.encodeDropedFrames;
    const isStutter = fps < SLOW * wantedFps || lost - this.#lost > LOST * wantedFps;
    this.#lost = lost;
    this.#seconds = [...this.#seconds, isStutter].slice(-WATCHED);
    const stutters = this.#seconds.filter(Boolean).length;
    if (this.#seconds.length < WATCHED || 2 * stutters <= WATCHED) return [];
    this.#seconds = [];
    const info = {
      cpuUsage: cpuCurrentProcessUsage,
      cpuSystemUsage,
      cameraFps,
      targetFps: wantedFps,
      renderFps: fps,
      isSupportHardEnc: false, // pictures are encoded by the processor
    };
    return [{ type: NativeCallbackType.RTC_VIDEO_ALG, owner: "", info }];
  }
}
