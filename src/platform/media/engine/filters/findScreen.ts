import { ChromaColor } from "#common/filters/chromaColor.ts";
import { GreenScreenKind } from "#common/filters/greenScreenKind.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { toRgb, type Yuv } from "#platform/media/engine/filters/yuv.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** Weaker colours than this are no cloth. */
const WEAKEST = 14;
/** The cloth is looked for in this part of the picture along its sides and its top. */
const BORDER = 0.12;
const STEP = 4;

/**
 * The green screen's settings for what hangs behind a person: its colour, and strengths at rest. Without
 * any cloth in the picture those for a plain green one.
 */
export function screenSettings(picture: Picture | undefined): Settings {
  const cloth = picture && clothIn(picture);
  const colour = cloth ? toRgb(cloth).map((part) => clamp(part, 0, 1)) : [0, 1, 0];
  const [red = 0, green = 0, blue = 0] = colour;
  const isGreen = green > red * 1.15 && green > blue * 1.15;
  const isBlue = blue > red * 1.15 && blue > green * 1.15;
  const kind = isGreen
    ? GreenScreenKind.GREEN
    : isBlue
      ? GreenScreenKind.BLUE
      : GreenScreenKind.OTHER;
  const prefix = kind === GreenScreenKind.GREEN ? "" : `${kind}_`;
  const strengths = {
    similarity: 400,
    smoothness: 80,
    spill: 100,
    deshadow: 0,
    corrosionintensity: 0,
  };
  return {
    screen_type: kind,
    color_type: cloth ? ChromaColor.custom : ChromaColor.green,
    color_r: red,
    color_g: green,
    color_b: blue,
    ...Object.fromEntries(Object.entries(strengths).map(([name, value]) => [prefix + name, value])),
  };
}

/** The mean of the commonest strong colour at the picture's edges. */
function clothIn({ y, stride, u, v, halfStride, width, height }: Picture): Yuv | undefined {
  const [w, h] = [width / 2, height / 2];
  const found = new Map<number, { count: number; sum: [number, number, number] }>();
  for (let row = 0; row < h; row += STEP)
    for (let column = 0; column < w; column += STEP) {
      const isInside = column > w * BORDER && column < w * (1 - BORDER) && row > h * BORDER;
      if (isInside) continue;
      const at = row * halfStride + column;
      const colour: Yuv = [
        bytes[y + 2 * row * stride + 2 * column] ?? 0,
        bytes[u + at] ?? 0,
        bytes[v + at] ?? 0,
      ];
      if (Math.hypot(colour[1] - 128, colour[2] - 128) < WEAKEST) continue;
      const key = ((colour[1] >> 4) << 4) | (colour[2] >> 4);
      const entry = found.get(key) ?? { count: 0, sum: [0, 0, 0] };
      entry.count++;
      for (const part of [0, 1, 2] as const) entry.sum[part] += colour[part];
      found.set(key, entry);
    }
  const [commonest] = [...found.values()].toSorted((one, other) => other.count - one.count);
  if (!commonest) return undefined;
  const { count, sum } = commonest;
  return [sum[0] / count, sum[1] / count, sum[2] / count];
}
