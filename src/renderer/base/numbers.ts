/** Nothing unless both are numbers and b is not 0. */
export const safeMultiply = safely((a, b) => a * b);
export const safeDivide = safely((a, b) => a / b);

function safely(calculate: (a: number, b: number) => number) {
  return (a: unknown, b: unknown): number | undefined =>
    typeof a === "number" && typeof b === "number" && b !== 0 ? calculate(a, b) : undefined;
}

type Range = readonly [low: number, high: number];

/** A value of one range as that of another, snapped to whole steps from its low end. */
export function mapRange(
  value: number,
  [inLow, inHigh]: Range,
  [outLow, outHigh]: Range,
  step?: number,
): number {
  const mapped = outLow + ((value - inLow) / (inHigh - inLow)) * (outHigh - outLow);
  const snapped = step ? outLow + Math.round((mapped - outLow) / step) * step : mapped;
  return Math.min(Math.max(snapped, Math.min(outLow, outHigh)), Math.max(outLow, outHigh));
}
