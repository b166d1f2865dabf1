import { expect, test } from "vitest";

/**
 * A ratio of two things measured in turns in one run: an absolute time means nothing on a machine that
 * others use. It must not be above its bound.
 */
export interface Figure {
  name: string;
  bound: number;
  /** What is divided by what. */
  unit: string;
  measure(): Promise<number>;
}

export function figure({ name, bound, unit, measure }: Figure): void {
  // oxlint-disable-next-line vitest/valid-title -- each figure gives its own
  test(name, async () => {
    const value = Number((await measure()).toPrecision(3));
    if (process.env["BENCH_JSON"]) console.log(JSON.stringify({ name, value, bound, unit }));
    else console.log(`${name}: ${value} (at most ${bound}; ${unit})`);
    expect(value).toBeLessThanOrEqual(bound);
  });
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
