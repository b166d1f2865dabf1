export type Rgb = readonly [red: number, green: number, blue: number];

/** What is done to every colour of a picture. */
export interface ColourChange {
  /** 1 leaves it as it is. */
  readonly contrast: number;
  readonly saturation: number;
  /** Below 1 the middle tones become lighter. */
  readonly gamma: number;
  /** Black becomes this grey. */
  readonly lift: number;
  readonly tint: Rgb;
}

/** The looks of a camera's whole picture: every window and the service offer the same ones. */
export const colourLooks: readonly (ColourChange & { readonly label: string })[] = [
  { label: "呼吸", contrast: 0.95, saturation: 0.9, gamma: 0.9, lift: 0.03, tint: [1, 1.01, 1.03] },
  { label: "活力", contrast: 1.1, saturation: 1.2, gamma: 0.95, lift: 0, tint: [1.03, 1, 0.98] },
  {
    label: "活泼",
    contrast: 1.04,
    saturation: 1.3,
    gamma: 0.88,
    lift: 0,
    tint: [1.03, 1.01, 0.97],
  },
  { label: "静谧", contrast: 0.92, saturation: 0.75, gamma: 1, lift: 0.04, tint: [0.97, 1, 1.05] },
  { label: "亮白", contrast: 1, saturation: 0.95, gamma: 0.78, lift: 0, tint: [1, 1, 1.02] },
  {
    label: "邻家",
    contrast: 0.96,
    saturation: 1.05,
    gamma: 0.9,
    lift: 0.02,
    tint: [1.05, 1.01, 0.95],
  },
];

/** A colour in that look; all parts from 0 to 1. */
export function recoloured(colour: Rgb, look: ColourChange): Rgb {
  const { contrast, saturation, gamma, lift, tint } = look;
  const [red, green, blue] = colour.map((part, index) => {
    const lighter = inRange(part * (tint[index] ?? 1)) ** gamma;
    return lift + (1 - lift) * (0.5 + (lighter - 0.5) * contrast);
  }) as [number, number, number];
  const grey = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  const saturated = (part: number) => inRange(grey + (part - grey) * saturation);
  return [saturated(red), saturated(green), saturated(blue)];
}

const inRange = (part: number) => Math.min(1, Math.max(0, part));
