import { steadyNow } from "#common/steadyNow.ts";

/**
 * How far the machine's clock has been set since this process began, in milliseconds. Times are counted
 * from a process's start, so those of two processes differ by that.
 */
export function clockShift(): number {
  return Date.now() - steadyNow();
}
