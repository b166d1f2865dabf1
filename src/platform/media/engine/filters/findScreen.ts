import { ChromaColor, GreenScreenKind } from "#common/filters.ts";
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import {
  AT_REST,
  type ClothView,
  remainderFor,
  strengthsFor,
  type Tone,
} from "#platform/media/engine/filters/clothStrengths.ts";
import type { Remainder } from "#platform/media/engine/filters/keyTable.ts";
import { type Rgb, toRgb, toYuv, type Yuv } from "#platform/media/engine/filters/yuv.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** Weaker colours than this are no cloth. */
const WEAKEST = 14;
/** A cloth in the dark still has so much of its tint; black hair has less. */
const FAINTEST = 2;
/** The cloth is looked for in this part of the picture along its sides and its top. */
const BORDER = 0.12;
const STEP = 4;
/** The setting's largest value. */
const MOST_EROSION = 3;

/**
 * The green screen's settings for what hangs behind a person: its colour, and strengths that were tried on
 * this very picture. Without any cloth in it those for a plain green one.
 */
export function screenSettings(picture: Picture | undefined): Settings {
  const found = picture && clothIn(picture);
  const colour: Rgb = found ?? [0, 1, 0];
  const [red, green, blue] = colour;
  const isGreen = green > red * 1.15 && green > blue * 1.15;
  const isBlue = blue > red * 1.15 && blue > green * 1.15;
  const kind = isGreen
    ? GreenScreenKind.GREEN
    : isBlue
      ? GreenScreenKind.BLUE
      : GreenScreenKind.OTHER;
  const prefix = kind === GreenScreenKind.GREEN ? "" : `${kind}_`;
  const strengths = found ? strengthsFor(viewOf(picture, found)) : AT_REST;
  const edge = found ? edgeIn(picture, remainderFor(found, strengths)) : 0;
  const { similarity, smoothness, spill, shadow } = strengths;
  const thousandths = { similarity, smoothness, spill, deshadow: shadow };
  return {
    screen_type: kind,
    color_type: found ? ChromaColor.custom : ChromaColor.green,
    color_r: red,
    color_g: green,
    color_b: blue,
    ...Object.fromEntries(
      Object.entries(thousandths).map(([name, part]) => [prefix + name, Math.round(1000 * part)]),
    ),
    // half of a soft edge is the cloth's colour
    [`${prefix}corrosionintensity`]: clamp(Math.floor(edge / 2), 0, MOST_EROSION),
  };
}

interface Sample {
  readonly colour: Yuv;
  readonly isBorder: boolean;
}

function samplesOf(picture: Picture): Sample[] {
  const [w, h] = [picture.width / 2, picture.height / 2];
  const samples: Sample[] = [];
  for (let row = 0; row < h; row += STEP)
    for (let column = 0; column < w; column += STEP) {
      const isInside = column > w * BORDER && column < w * (1 - BORDER) && row > h * BORDER;
      samples.push({ colour: colourAt(picture, column, row), isBorder: !isInside });
    }
  return samples;
}

/** By place in the planes of half the size. */
function colourAt({ y, stride, u, v, halfStride }: Picture, column: number, row: number): Yuv {
  const at = row * halfStride + column;
  return [bytes[y + 2 * row * stride + 2 * column] ?? 0, bytes[u + at] ?? 0, bytes[v + at] ?? 0];
}

/** The mean of the commonest strong colour at the picture's edges. */
function clothIn(picture: Picture): Rgb | undefined {
  const found = new Map<number, { count: number; sum: [number, number, number] }>();
  for (const { colour, isBorder } of samplesOf(picture)) {
    if (!isBorder || Math.hypot(colour[1] - 128, colour[2] - 128) < WEAKEST) continue;
    const key = ((colour[1] >> 4) << 4) | (colour[2] >> 4);
    const entry = found.get(key) ?? { count: 0, sum: [0, 0, 0] };
    entry.count++;
    for (const part of [0, 1, 2] as const) entry.sum[part] += colour[part];
    found.set(key, entry);
  }
  const [commonest] = [...found.values()].toSorted((one, other) => other.count - one.count);
  if (!commonest) return undefined;
  const { count, sum } = commonest;
  const [red, green, blue] = toRgb([sum[0] / count, sum[1] / count, sum[2] / count]);
  return [clamp(red, 0, 1), clamp(green, 0, 1), clamp(blue, 0, 1)];
}

/** What has the cloth's tint is the cloth where it can be nothing else: at the picture's edges. */
function viewOf(picture: Picture, colour: Rgb): ClothView {
  const [, keyU, keyV] = toYuv(colour);
  const strength = Math.hypot(keyU - 128, keyV - 128) || 1;
  const kinds = { cloth: new Map<number, Tone>(), person: new Map<number, Tone>() };
  const either = new Map<number, Tone>();
  for (const { colour: seen, isBorder } of samplesOf(picture)) {
    const [y, u, v] = seen;
    const along = ((u - 128) * (keyU - 128) + (v - 128) * (keyV - 128)) / strength;
    const across = ((u - 128) * (keyV - 128) - (v - 128) * (keyU - 128)) / strength;
    const isTinted = along > FAINTEST && Math.abs(across) < 0.6 * along;
    if (isBorder && !isTinted) continue; // the room beside the cloth
    const tones = isBorder ? kinds.cloth : isTinted ? either : kinds.person;
    // the filter tells no finer steps apart
    const step: Yuv = [(y & ~31) | 16, u | 1, v | 1];
    const key = (step[0] << 16) | (step[1] << 8) | step[2];
    tones.set(key, { colour: step, count: (tones.get(key)?.count ?? 0) + 1 });
  }
  const { cloth, person } = kinds;
  return {
    colour,
    cloth: [...cloth.values()],
    person: [...person.values()],
    either: [...either.values()],
  };
}

/** How many pixels it usually takes from where the cloth is gone to where all is there, at half the size. */
function edgeIn(picture: Picture, remains: Remainder): number {
  const widths: number[] = [];
  for (let row = 0; row < picture.height / 2; row += 2 * STEP) {
    let from: "cloth" | "person" | undefined;
    let width = 0;
    for (let column = 0; column < picture.width / 2; column++) {
      const part = remains(...colourAt(picture, column, row));
      const now = part < 0.1 ? "cloth" : part > 0.9 ? "person" : undefined;
      if (!now) width++;
      else {
        if (from && now !== from) widths.push(width);
        [from, width] = [now, 0];
      }
    }
  }
  return widths.toSorted((a, b) => a - b)[Math.floor(widths.length / 2)] ?? 0;
}
