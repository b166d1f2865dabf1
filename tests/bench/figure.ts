import { expect } from "vitest";

/**
 * A figure compares two things measured in turns in one run: an absolute time means nothing on a
 * machine that others use.
 */
export interface Figure {
  name: string;
  value: number;
  bound: number;
  /** What the value counts, or what is divided by what. */
  unit: string;
}

const isForPrograms = Boolean(process.env["BENCH_JSON"]);

/** Says for human eyes how a figure came about. */
export function note(text: string): void {
  if (!isForPrograms) console.log(text);
}

/** Prints a figure; it must not be above its bound. */
export function hold({ name, value, bound, unit }: Figure): void {
  const rounded = Number(value.toPrecision(3));
  if (isForPrograms) console.log(JSON.stringify({ name, value: rounded, bound, unit }));
  else console.log(`${name}: ${rounded} ${unit} (at most ${bound})`);
  expect(value).toBeLessThanOrEqual(bound);
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
