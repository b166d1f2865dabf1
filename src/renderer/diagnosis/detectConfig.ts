import type { DiagnosisMessageKind, DiagnosisSolutionAction } from "#common/diagnosis.ts";
import type { TipTag, ExceptionActionType, TipLevel } from "#common/exceptions.ts";
import { isSameString } from "#common/text.ts";
import { isVersionInRange } from "#common/version.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** What the service says about findings: which are told, how, and what mends them. */

/** What holds for some versions of the program; the first one that suits counts. */
export interface PhaseEntry {
  enable?: unknown;
  minVersion?: string;
  maxVersion?: string;
  /** What stands for a name in descriptions; without it `{PLACE_HOLDER}`. */
  regex?: string;
  options?: Readonly<Record<string, unknown>>;
}

/** How a tip is told. */
export interface TipDialog {
  type?: string;
  level?: TipLevel;
  order?: number;
  /** Whether it has a button for the fix. */
  enableAction?: boolean;
  /** Seconds. */
  duration?: number;
  title?: string;
  content?: string;
  actionText?: string;
}

interface TipConfig {
  type: number | string;
  title?: string;
  desc?: string;
  tags?: readonly TipTag[];
  /** A tip without it is only listed. */
  dialogConfig?: TipDialog;
}

/** A finding before a live. */
export interface BeforeLiveTip extends TipConfig {
  actionType?: DiagnosisSolutionAction;
  /** JSON. */
  actionParams?: unknown;
}

export interface DetectAction {
  type: number | string;
  /** Said when it has been carried out. */
  actionTip?: string;
  tipType?: DiagnosisMessageKind;
}

/** An exception of a running live. */
export interface DuringLiveTip extends TipConfig {
  actionType?: ExceptionActionType;
  showInStatusBar?: boolean;
  statusBarDesc?: string;
  tipLevel?: TipLevel;
  /** Under which heading of the review it stands. */
  reviewType?: string | number;
  reviewData?: readonly ReviewAdvice[];
}

export interface ReviewAdvice {
  suggestionType?: string | number;
  [field: string]: unknown;
}

/** A heading of the review after a live. */
export interface ReviewHeading {
  type: number | string;
  desc?: string;
  /** The advice of all its troubles stands together. */
  needMerge?: boolean;
  mergeSeparator?: string;
}

export interface BeforeLiveEntry extends PhaseEntry {
  detectTipConfig?: readonly BeforeLiveTip[];
  detectActionConfig?: readonly DetectAction[];
}

export interface DuringLiveEntry extends PhaseEntry {
  detectTipConfig?: readonly DuringLiveTip[];
}

export interface AfterLiveEntry extends PhaseEntry {
  reviewConfig?: readonly ReviewHeading[];
}

/** The entries that hold for this version. */
export interface MatchedConfigs {
  beforeLiveDetect?: BeforeLiveEntry | undefined;
  duringLiveDetect?: DuringLiveEntry | undefined;
  afterLiveReview?: AfterLiveEntry | undefined;
}

export const suits = (entry: PhaseEntry | undefined): boolean =>
  isSameString(entry?.enable, true) && isVersionInRange(appInfo.version, entry ?? {});

export function getMatchedConfigs(record: unknown): MatchedConfigs {
  try {
    const lists = record as Readonly<
      Record<keyof MatchedConfigs, readonly PhaseEntry[] | undefined>
    >;
    return {
      beforeLiveDetect: lists.beforeLiveDetect?.find(suits),
      duringLiveDetect: lists.duringLiveDetect?.find(suits),
      afterLiveReview: lists.afterLiveReview?.find(suits),
    };
  } catch (error) {
    rendererLogger.info("[getMatchedConfigs] error: ", error);
    return {};
  }
}
