import { maxBy } from "lodash-es";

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
/** It hangs behind the person: beside and above the head it covers so much at least, and clothes do not. */
const LEAST_ABOVE = 0.3;
/** Where a usual skin lies from grey, and how much a colour may go that way: walls and wood do. */
const SKIN = [-0.57, 0.82] as const;
const MOST_SKIN = 0.8;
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
  /** Beside or above the person's head. */
  readonly isAbove: boolean;
}

function samplesOf(picture: Picture): Sample[] {
  const [w, h] = [picture.width / 2, picture.height / 2];
  const samples: Sample[] = [];
  for (let row = 0; row < h; row += STEP)
    for (let column = 0; column < w; column += STEP) {
      const isInside = column > w * BORDER && column < w * (1 - BORDER) && row > h * BORDER;
      const isAbove = !isInside && row < h / 2;
      samples.push({ colour: colourAt(picture, column, row), isBorder: !isInside, isAbove });
    }
  return samples;
}

/** By place in the planes of half the size. */
function colourAt({ y, stride, u, v, halfStride }: Picture, column: number, row: number): Yuv {
  const at = row * halfStride + column;
  return [bytes[y + 2 * row * stride + 2 * column] ?? 0, bytes[u + at] ?? 0, bytes[v + at] ?? 0];
}

/** The mean of the commonest strong colour around the head, if it covers enough to be a cloth. */
function clothIn(picture: Picture): Rgb | undefined {
  const found = new Map<number, { count: number; sum: [number, number, number] }>();
  const above = samplesOf(picture).filter(({ isAbove }) => isAbove);
  const strong = above.filter(({ colour }) => isStrong(colour));
  for (const { colour } of strong) {
    const key = ((colour[1] >> 4) << 4) | (colour[2] >> 4);
    const entry = found.get(key) ?? { count: 0, sum: [0, 0, 0] };
    entry.count++;
    for (const part of [0, 1, 2] as const) entry.sum[part] += colour[part];
    found.set(key, entry);
  }
  const commonest = maxBy([...found.values()], ({ count }) => count);
  if (!commonest) return undefined;
  const { count, sum } = commonest;
  const mean: Yuv = [sum[0] / count, sum[1] / count, sum[2] / count];
  const isCloth = tintOf(mean);
  const share = strong.filter(({ colour }) => isCloth(colour)).length / above.length;
  if (share < LEAST_ABOVE) return undefined;
  const [red, green, blue] = toRgb(mean);
  return [clamp(red, 0, 1), clamp(green, 0, 1), clamp(blue, 0, 1)];
}

function isStrong([, u, v]: Yuv): boolean {
  const strength = Math.hypot(u - 128, v - 128);
  const likeSkin = ((u - 128) * SKIN[0] + (v - 128) * SKIN[1]) / strength;
  return strength >= WEAKEST && likeSkin < MOST_SKIN;
}

/** Whether colours have that of the key, in any strength and light. */
function tintOf([, keyU, keyV]: Yuv): (colour: Yuv) => boolean {
  const strength = Math.hypot(keyU - 128, keyV - 128) || 1;
  return ([, u, v]) => {
    const along = ((u - 128) * (keyU - 128) + (v - 128) * (keyV - 128)) / strength;
    const across = ((u - 128) * (keyV - 128) - (v - 128) * (keyU - 128)) / strength;
    return along > FAINTEST && Math.abs(across) < 0.6 * along;
  };
}

/** What has the cloth's tint is the cloth where it can be nothing else: at the picture's edges. */
function viewOf(picture: Picture, colour: Rgb): ClothView {
  const hasTint = tintOf(toYuv(colour));
  const kinds = { cloth: new Map<number, Tone>(), person: new Map<number, Tone>() };
  const either = new Map<number, Tone>();
  for (const { colour: seen, isBorder } of samplesOf(picture)) {
    const [y, u, v] = seen;
    const isTinted = hasTint(seen);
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
