import { FrameRate, framesPerSecond, Resolution } from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { DegradeEntry } from "#windows/roomStatus.ts";

/** Actions of the performance degrade, keyed by these strings in the remote performance setting. */
export const DegradeAction = {
  CLOSE_EXTERNAL_APP: "closeExternalApp",
  LOW_CAMERA_FPS_TIPS: "lowCameraFpsTips",
  SWITCH_H265_CODEC: "switchH265Codec",
  LOWER_FRAME_RATE: "lowerFrameRate",
  CLOSE_CURRENT_APP_FEATURE: "closeCurrentAppFeature",
  LOWER_RESOLUTION: "lowerResolution_V1",
} as const;
export type DegradeAction = (typeof DegradeAction)[keyof typeof DegradeAction];

/** Which step of doing with less comes next on a machine that cannot keep up. */

export interface DegradeStep {
  readonly name: string;
  readonly entry: DegradeEntry;
}

/** What the engine tells with its call for less. Pictures a second, and per cent of all processors. */
export interface LoadFigures {
  readonly cpuUsage: number;
  readonly cpuSystemUsage: number;
  readonly cameraFps: number;
  readonly targetFps: number;
  readonly renderFps: number;
  readonly isSupportHardEnc: unknown;
}

/** What the host has set, and who he is. */
export interface Situation {
  readonly resolution: unknown;
  readonly encodesOnAdapter: boolean;
  readonly hasMakeup: boolean;
  readonly hasBlurAi: boolean;
  readonly anchorLevel: number;
  readonly userIds: readonly string[];
}

/** Those that are switched on, the mildest first. */
export function stepsOf(
  setting: Readonly<Record<string, DegradeEntry>> | undefined,
): readonly DegradeStep[] {
  return Object.entries(setting ?? {})
    .filter(([, { enable }]) => isSameString(enable, true))
    .map(([name, entry]) => ({ name, entry }))
    .toSorted((one, other) => (one.entry.level ?? 0) - (other.entry.level ?? 0));
}

/** "pass": it does not fit, the next one is tried at once. "spend": it was its turn, and nothing comes of it. */
export type Verdict = "apply" | "pass" | "spend";

type Rule = (entry: DegradeEntry, figures: LoadFigures, situation: Situation) => Verdict;

const USUAL_LIMIT = 0.7;
/** Per cent of all processors beyond which no camera is to blame for the pictures that it does not give. */
const OVERLOADED = 90;

const rules: Readonly<Partial<Record<string, Rule>>> = {
  /** The load is other programs'. */
  [DegradeAction.CLOSE_EXTERNAL_APP]: ({ perf }, { cpuUsage }) =>
    perf?.currentCpu !== undefined && cpuUsage < perf.currentCpu ? "apply" : "pass",
  [DegradeAction.LOW_CAMERA_FPS_TIPS]({ perf, tooltip }, { cameraFps, cpuSystemUsage }) {
    const { minFpsForCamera: least } = perf ?? {};
    const isSlow = least !== undefined && cameraFps > 0 && cameraFps < least;
    return isSlow && cpuSystemUsage < OVERLOADED && tooltip ? "apply" : "pass";
  },
  [DegradeAction.SWITCH_H265_CODEC]: ({ tooltip }, { isSupportHardEnc }, { encodesOnAdapter }) =>
    tooltip && isSameString(isSupportHardEnc, true) && !encodesOnAdapter ? "apply" : "pass",
  [DegradeAction.LOWER_FRAME_RATE]: () => "apply",
  [DegradeAction.CLOSE_CURRENT_APP_FEATURE]({ perf }, figures, { hasMakeup, hasBlurAi }) {
    const limit = Number(perf?.fpsLimit) || USUAL_LIMIT;
    // a machine may be so busy that the camera gives nothing: then only the target counts
    const wanted = Math.min(figures.cameraFps || Infinity, figures.targetFps);
    // in thousandths: 0.7 x 20 is less than 14
    const least = Math.round(1000 * limit * wanted);
    if (1000 * figures.renderFps >= least) return "pass";
    const isCostly = (perf?.closeMeizhuang && hasMakeup) || (perf?.closeBlurAI && hasBlurAi);
    return isCostly ? "apply" : "spend";
  },
  [DegradeAction.LOWER_RESOLUTION]({ maxAnchorLevel, blackUidList = [] }, _, situation) {
    if (!isSameString(situation.resolution, Resolution.RESOLUTION_1080X1920)) return "pass";
    const isSpared =
      (textOf(maxAnchorLevel) !== "" && situation.anchorLevel > Number(maxAnchorLevel)) ||
      situation.userIds.some((id) => blackUidList.some((spared) => isSameString(spared, id)));
    return isSpared ? "spend" : "apply";
  },
};

export const judge = (
  { name, entry }: DegradeStep,
  figures: LoadFigures,
  situation: Situation,
): Verdict => rules[name]?.(entry, figures, situation) ?? "spend";

/** The service names pictures a second, or the stream setting's own number. */
export function frameRateOf(wanted: unknown): FrameRate | undefined {
  const number = Number(wanted);
  if (textOf(wanted) === "" || Number.isNaN(number)) return undefined;
  const all = Object.values(FrameRate);
  return (
    all.find((rate) => rate === number) ?? all.findLast((rate) => framesPerSecond[rate] <= number)
  );
}
