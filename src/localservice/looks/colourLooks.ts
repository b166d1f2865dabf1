type Rgb = readonly [red: number, green: number, blue: number];

interface ColourLook {
  /** 1 leaves it as it is. */
  readonly contrast: number;
  readonly saturation: number;
  /** Below 1 the middle tones become lighter. */
  readonly gamma: number;
  /** What black becomes. */
  readonly shade: Rgb;
  /** What white becomes. */
  readonly light: Rgb;
  /** The service marks it as new. */
  readonly isNew?: true;
}

/** Looks for the whole picture, by category and name. */
export const colourLooks: Readonly<Record<string, Readonly<Record<string, ColourLook>>>> = {
  自然: {
    清透: { contrast: 1, saturation: 1.05, gamma: 0.85, shade: [0, 0, 0.02], light: [1, 1, 1] },
    暖阳: {
      contrast: 1.03,
      saturation: 1.1,
      gamma: 0.92,
      shade: [0.03, 0.01, 0],
      light: [1, 0.97, 0.88],
    },
    冷调: {
      contrast: 1.02,
      saturation: 0.9,
      gamma: 0.95,
      shade: [0, 0.01, 0.05],
      light: [0.94, 0.98, 1],
    },
    奶油: {
      contrast: 0.88,
      saturation: 0.85,
      gamma: 0.85,
      shade: [0.08, 0.06, 0.05],
      light: [1, 0.98, 0.93],
      isNew: true,
    },
  },
  胶片: {
    复古: {
      contrast: 0.95,
      saturation: 0.75,
      gamma: 1,
      shade: [0.08, 0.05, 0.03],
      light: [1, 0.94, 0.8],
    },
    青橙: {
      contrast: 1.1,
      saturation: 1.05,
      gamma: 1,
      shade: [0, 0.05, 0.08],
      light: [1, 0.95, 0.86],
    },
    夜色: {
      contrast: 1.15,
      saturation: 0.8,
      gamma: 1.1,
      shade: [0, 0.01, 0.06],
      light: [0.96, 0.97, 1],
    },
    黑白: {
      contrast: 1.08,
      saturation: 0,
      gamma: 0.95,
      shade: [0, 0, 0],
      light: [1, 1, 1],
      isNew: true,
    },
  },
};

/** The styles that every camera has, in the order of their numbers from 1. */
export const cameraStyles: readonly ColourLook[] = [
  { contrast: 0.95, saturation: 0.9, gamma: 0.9, shade: [0.03, 0.03, 0.03], light: [0.98, 1, 1] },
  { contrast: 1.1, saturation: 1.2, gamma: 0.95, shade: [0, 0, 0], light: [1, 0.97, 0.95] },
  { contrast: 1.04, saturation: 1.3, gamma: 0.88, shade: [0, 0, 0], light: [1, 0.98, 0.94] },
  { contrast: 0.92, saturation: 0.75, gamma: 1, shade: [0.04, 0.04, 0.05], light: [0.92, 0.96, 1] },
  { contrast: 1, saturation: 0.95, gamma: 0.78, shade: [0, 0, 0], light: [1, 1, 1] },
  {
    contrast: 0.96,
    saturation: 1.05,
    gamma: 0.9,
    shade: [0.03, 0.02, 0.01],
    light: [1, 0.96, 0.9],
  },
];

function recoloured([red, green, blue]: Rgb, look: ColourLook): Rgb {
  const grey = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  const part = (value: number, i: 0 | 1 | 2) => {
    const saturated = Math.max(0, grey + (value - grey) * look.saturation);
    const lit = 0.5 + (Math.min(1, saturated) ** look.gamma - 0.5) * look.contrast;
    const kept = Math.min(1, Math.max(0, lit));
    return look.shade[i] + (look.light[i] - look.shade[i]) * kept;
  };
  return [part(red, 0), part(green, 1), part(blue, 2)];
}

/** The pixels of a picture that holds all colours: 64 steps of each, blue from tile to tile. */
export function tablePixels(look: ColourLook): { data: Buffer; width: number; height: number } {
  const [steps, tiles] = [64, 8];
  const side = steps * tiles;
  const data = Buffer.alloc(side * side * 3);
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const blue = Math.floor(y / steps) * tiles + Math.floor(x / steps);
      const colour = recoloured([(x % steps) / 63, (y % steps) / 63, blue / 63] as const, look);
      data.set(
        colour.map((value) => Math.round(value * 255)),
        3 * (y * side + x),
      );
    }
  return { data, width: side, height: side };
}

/** A small room with somebody in it, in the look's colours. */
export function colourPicture(look: ColourLook): string {
  const colour = (hex: string) => {
    const parts = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);
    const [red, green, blue] = recoloured(parts as [number, number, number], look).map((value) =>
      Math.round(value * 255),
    );
    return `rgb(${red} ${green} ${blue})`;
  };
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 56" width="112" height="112"><defs><clipPath id="a"><rect width="56" height="56" rx="12"/></clipPath></defs><g clip-path="url(#a)"><rect width="56" height="56" fill="${colour("#b9cdd2")}"/><rect y="38" width="56" height="18" fill="${colour("#9a7350")}"/><circle cx="45" cy="12" r="6" fill="${colour("#f6d98a")}"/><path d="M14 56c0-14 6-18 14-18s14 4 14 18z" fill="${colour("#c8565a")}"/><path d="M18 26c0-14 20-14 20 0 0 8-4 15-10 15s-10-7-10-15z" fill="${colour("#f3c6a5")}"/><path d="M16 28c-2-12 4-17 12-17s14 5 12 17c-2-5-4-8-8-10-4 2-10 2-16 10z" fill="${colour("#4a332b")}"/></g></svg>`;
}
