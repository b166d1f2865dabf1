/** When too little memory is left for a live; pure. A reading a second, all in megabytes. */

export interface MemoryReading {
  readonly free: number;
  readonly swapFree: number;
}

export interface MemoryLimits {
  readonly warning: number;
  readonly exit: number;
  readonly swapExit: number;
  /** The program may leave before the system ends it. */
  readonly mayExit: boolean;
}

export interface MemoryCounts {
  /** Low readings in a row. */
  readonly low: number;
  /** A reading is looked at for the warning once so many have passed: a warned host is left in peace. */
  readonly ticks: number;
  readonly gate: number;
  readonly critical: number;
  readonly isExiting: boolean;
}

export const NO_READINGS: MemoryCounts = {
  low: 0,
  ticks: 0,
  gate: 1,
  critical: 0,
  isExiting: false,
};

const LOW_IN_A_ROW = 10;
const CRITICAL_IN_A_ROW = 5;
const PEACE = 290;

export function countMemory(
  before: MemoryCounts,
  { free, swapFree }: MemoryReading,
  limits: MemoryLimits,
): { counts: MemoryCounts; isLow: boolean; warns: boolean; exits: boolean } {
  let { low, ticks, gate, critical, isExiting } = before;
  let warns = false;
  ticks++;
  const isLow = free <= limits.warning || swapFree <= limits.warning;
  if (ticks >= gate) {
    low = isLow ? low + 1 : 0;
    warns = low > LOW_IN_A_ROW;
    if (warns) [low, ticks, gate] = [0, 0, gate + PEACE];
  }
  let exits = false;
  if (limits.mayExit && !isExiting) {
    critical = free <= limits.exit || swapFree <= limits.swapExit ? critical + 1 : 0;
    exits = critical > CRITICAL_IN_A_ROW;
    if (exits) [critical, isExiting] = [0, true];
  }
  return { counts: { low, ticks, gate, critical, isExiting }, isLow, warns, exits };
}
