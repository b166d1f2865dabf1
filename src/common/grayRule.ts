import { textOf } from "#common/text.ts";
import { isVersionInRange } from "#common/version.ts";

/** To whom something is released. The names are those of the remote documents. */
export interface GrayRule {
  enable?: boolean;
  versionBlackList?: readonly string[];
  minVersion?: string;
  maxVersion?: string;
  whiteList?: readonly string[];
  blackList?: readonly string[];
  /** The user's bucket, 0 to 99. */
  grayIntevals?: readonly Interval[];
  levelIntervals?: readonly Interval[];
  zirraCrowds?: readonly string[];
  banZirraCrowds?: readonly string[];
}

/** Both ends belong to it. */
export interface Interval {
  min: number;
  max: number;
}

export interface GrayRuleContext {
  id: string;
  /** The main account of a sub-account. */
  mainId: string;
  intervalValue: number;
  level: number;
  version: string;
  /** Crowds the user is known to belong to, or not. */
  zirraCrowds?: Readonly<Record<string, unknown>>;
}

/** Version and user both count. */
export function passesAssetRule(rule: GrayRule, context: GrayRuleContext): boolean {
  return appliesToVersion(rule, context.version) && matchGrayRule(rule, context);
}

export function appliesToVersion(rule: GrayRule, version: string): boolean {
  const { enable = false, versionBlackList = [], minVersion, maxVersion } = rule;
  return (
    enable &&
    !versionBlackList.includes(version) &&
    isVersionInRange(version, { minVersion, maxVersion, expect: true })
  );
}

/** Whether the rule names the user, whatever the version. */
export function matchGrayRule(rule: GrayRule, context: GrayRuleContext): boolean {
  const { whiteList = [], blackList = [], zirraCrowds = [], banZirraCrowds = [] } = rule;
  const { grayIntevals = [], levelIntervals = [] } = rule;
  const { id, mainId, level, intervalValue } = context;
  const isInCrowd = (crowd: string) => textOf(context.zirraCrowds?.[crowd]) === "true";
  const isListed = (list: readonly string[]) =>
    list.includes(id) || (mainId !== "" && list.includes(mainId));

  if (isListed(blackList) || banZirraCrowds.some(isInCrowd)) return false;
  if (isListed(whiteList) || zirraCrowds.some(isInCrowd)) return true;
  return (
    grayIntevals.length > 0 &&
    (levelIntervals.length === 0 || contains(levelIntervals, level)) &&
    (contains(grayIntevals, intervalValue) || isEverybody(grayIntevals))
  );
}

function contains(intervals: readonly Interval[], value: number): boolean {
  return intervals.some(({ min, max }) => min <= value && value <= max);
}

/** Whether the intervals leave no bucket from 0 to 100 out, and name no other. */
function isEverybody(intervals: readonly Interval[]): boolean {
  let reached = -1;
  for (const { min, max } of [...intervals].toSorted((a, b) => a.min - b.min)) {
    if (min < 0 || min > reached + 1) return false;
    reached = Math.max(reached, max);
  }
  return reached === 100;
}
