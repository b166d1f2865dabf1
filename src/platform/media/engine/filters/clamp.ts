export function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}

/** 0 up to `from`, 1 from `to` on, smooth between them. */
export function smoothStep(value: number, from: number, to: number): number {
  const x = clamp((value - from) / (to - from || 1e-6), 0, 1);
  return x * x * (3 - 2 * x);
}
