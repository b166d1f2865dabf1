import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Rgb } from "#platform/media/engine/filters/yuv.ts";

interface Look {
  /** 1 leaves it as it is. */
  readonly contrast: number;
  readonly saturation: number;
  /** Below 1 the middle tones become lighter. */
  readonly gamma: number;
  /** Black becomes this grey. */
  readonly lift: number;
  readonly tint: Rgb;
}

/** The looks that a host can choose without a file, in the order of their numbers from 1. */
const table: readonly Look[] = [
  { contrast: 0.95, saturation: 0.9, gamma: 0.9, lift: 0.03, tint: [1, 1.01, 1.03] }, // 呼吸
  { contrast: 1.1, saturation: 1.2, gamma: 0.95, lift: 0, tint: [1.03, 1, 0.98] }, // 活力
  { contrast: 1.04, saturation: 1.3, gamma: 0.88, lift: 0, tint: [1.03, 1.01, 0.97] }, // 活泼
  { contrast: 0.92, saturation: 0.75, gamma: 1, lift: 0.04, tint: [0.97, 1, 1.05] }, // 静谧
  { contrast: 1, saturation: 0.95, gamma: 0.78, lift: 0, tint: [1, 1, 1.02] }, // 亮白
  { contrast: 0.96, saturation: 1.05, gamma: 0.9, lift: 0.02, tint: [1.05, 1.01, 0.95] }, // 邻家
];

export const looks = table.map(
  ({ contrast, saturation, gamma, lift, tint }) =>
    (colour: Rgb): Rgb => {
      const [red, green, blue] = colour.map((part, index) => {
        const lighter = clamp(part * (tint[index] ?? 1), 0, 1) ** gamma;
        return lift + (1 - lift) * (0.5 + (lighter - 0.5) * contrast);
      }) as [number, number, number];
      const grey = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
      const saturated = (part: number) => clamp(grey + (part - grey) * saturation, 0, 1);
      return [saturated(red), saturated(green), saturated(blue)];
    },
);
