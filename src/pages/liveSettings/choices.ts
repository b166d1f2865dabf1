/*
 * Pure functions over the stream setting: they decide which sizes and rates can be picked, what
 * else a new size changes, and how short a delay may be. They read no store and alter no argument.
 * The panel draws the offers, and the settings store applies the partial change that
 * changeResolution returns.
 */
import {
  type GlobalStreamSetting,
  FrameRate,
  Resolution,
  ResolutionValue,
} from "#common/streamSettings.ts";

/** What a host can choose on this machine, and what one choice brings with it. */

type Setting = Readonly<GlobalStreamSetting>;
type Change = Partial<GlobalStreamSetting>;

const isLarge = (resolution: Resolution) =>
  resolution === Resolution.RESOLUTION_1080X1920 || resolution === Resolution.RESOLUTION_4K;

export interface Choice<Value> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean;
}

export function offeredResolutions(setting: Setting, has4K: boolean): Choice<Resolution>[] {
  const { maxResolution, has1080 } = setting;
  // A limit of 0 means no limit, while 720 takes 1080P off the list. A missing has1080 keeps the
  // entry but disables it. 4K depends on has4K alone.
  const may1080 = maxResolution === 0 || maxResolution === ResolutionValue.RESOLUTION_VALUE_1080;
  return [
    ...(has4K ? [{ value: Resolution.RESOLUTION_4K, label: "4K" }] : []),
    ...(may1080
      ? [{ value: Resolution.RESOLUTION_1080X1920, label: "1080P", disabled: !has1080 }]
      : []),
    { value: Resolution.RESOLUTION_720X1280, label: "720P" },
  ];
}

export function offeredRates(setting: Setting): Choice<FrameRate>[] {
  const { has1080, has30fps, has60fps, maxFps, resolutionType } = setting;
  const may = (rate: number) => maxFps === 0 || maxFps >= rate;
  // Value, frames per second and whether it is offered, highest first. With 1080P, has1080,
  // has30fps and a limit of 25, may(30) is false and may(25) true, so 25 alone is left.
  const rates: [FrameRate, number, boolean][] = [
    [FrameRate.FRAME_60FPS, 60, has60fps && may(60)],
    [FrameRate.FRAME_30FPS, 30, has1080 && has30fps && isLarge(resolutionType) && may(30)],
    [FrameRate.FRAME_25FPS, 25, may(25)],
    [FrameRate.FRAME_20FPS, 20, resolutionType === Resolution.RESOLUTION_720X1280],
  ];
  return rates
    .filter(([, , isOffered]) => isOffered)
    .map(([value, rate]) => ({ value, label: String(rate) }));
}

/** A rate that the new size does not offer gives way; 4K is encoded by the graphics card. */
export function changeResolution(
  { fpsType, has30fps, maxFps }: Setting,
  resolutionType: Resolution,
  has4K: boolean,
): Change {
  const change: Change = { resolutionType };
  // 20 is offered at 720P alone, so a larger size must replace it.
  if (isLarge(resolutionType) && fpsType === FrameRate.FRAME_20FPS) {
    const may30 = has30fps && (maxFps === 0 || maxFps === 30);
    change.fpsType = may30 ? FrameRate.FRAME_30FPS : FrameRate.FRAME_25FPS;
  }
  // 30 is offered at the large sizes alone.
  if (resolutionType === Resolution.RESOLUTION_720X1280 && fpsType === FrameRate.FRAME_30FPS)
    change.fpsType = FrameRate.FRAME_25FPS;
  // Set on entering 4K and not taken back on leaving it.
  if (has4K && resolutionType === Resolution.RESOLUTION_4K) change.openHwEncode = true;
  return change;
}

/** Whether only the graphics card can encode 1080P here. */
export function needsGpu(setting: Setting): boolean {
  // False when neither encoder is enabled for 1080P, and at the other sizes.
  const { cpuEnableFor1080, gpuEnableFor1080, resolutionType } = setting;
  return (
    !cpuEnableFor1080 && gpuEnableFor1080 && resolutionType === Resolution.RESOLUTION_1080X1920
  );
}

/**
 * Zero is below this too but is left as it is, so the delay can be switched off.
 */
const SHORTEST_DELAY = 3;

/** Whole seconds; one or two could not be held. */
export const delayOf = (seconds: number): number =>
  seconds > 0 && seconds < SHORTEST_DELAY ? SHORTEST_DELAY : seconds;
