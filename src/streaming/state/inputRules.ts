import { isCaptureDeviceSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { Resolution } from "#common/streamSettings.ts";

/** Whether what the host's devices deliver is good enough for a start. Plain data in, a verdict out. */

export interface CameraInput {
  /** "1920x1080" */
  resolution: string;
  /** What the device could deliver, when it says so. */
  maxResolution: string;
  /** Holds the device's name. */
  deviceId: string;
}

/** What cameras of a kind can deliver, by a part of their name. */
export interface CameraModel {
  name: string;
  maxResolution: string;
}

export type InputVerdict =
  | "enough"
  /** The model could deliver more: perhaps it hangs on a slow port. */
  | "below-model"
  /** The model delivers all it can. */
  | "at-model"
  | "too-small";

const OUTPUT = {
  [Resolution.RESOLUTION_1080X1920]: 1080 * 1920,
} as Partial<Record<Resolution, number>>;
const PLAIN_OUTPUT = 720 * 1280;

export function judgeCameras(
  cameras: readonly CameraInput[],
  models: readonly CameraModel[],
  output: Resolution,
): InputVerdict {
  if (cameras.length === 0) return "enough";
  const sizes = cameras.map(({ resolution }) => sizeOf(resolution));
  const largest =
    Math.max(...sizes.map(({ width }) => width)) * Math.max(...sizes.map(({ height }) => height));
  if (largest >= (OUTPUT[output] ?? PLAIN_OUTPUT)) return "enough";
  let verdict: InputVerdict = "too-small";
  for (const { deviceId, maxResolution } of cameras) {
    const model = models.find(({ name }) => name && deviceId.includes(name));
    if (!model || !maxResolution) continue;
    if (area(maxResolution) < area(model.maxResolution)) return "below-model";
    verdict = "at-model";
  }
  return verdict;
}

function sizeOf(resolution: string): { width: number; height: number } {
  const [, width = "0", height = "0"] = /(\d+)\s*x\s*(\d+)/i.exec(resolution) ?? [];
  return { width: Number(width), height: Number(height) };
}

function area(resolution: string): number {
  const { width, height } = sizeOf(resolution);
  return width * height;
}

/** A camera that promises no rate and delivers less than 20 pictures a second. */
export function isTooSlow(rate: { max_fps?: number; active_fps?: number } | undefined): boolean {
  return rate?.max_fps === 0 && (rate.active_fps ?? 0) < 20;
}

export interface HeardSound {
  sourceType: SourceType | undefined;
  muted: boolean;
  peak: number;
  peakHold: number;
}

/** Two open microphones hear the same room: viewers would hear an echo. */
export function isHeardTwice(sounds: readonly HeardSound[]): boolean {
  const open = sounds.filter(
    ({ sourceType, muted, peak, peakHold }) =>
      isCaptureDeviceSource(sourceType) && !muted && peak > 0 && peakHold > 0,
  );
  return open.length > 1;
}
