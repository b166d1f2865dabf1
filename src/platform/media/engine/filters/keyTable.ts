import { clamp, smoothStep } from "#platform/media/engine/filters/clamp.ts";
import { type Rgb, toRgb, toYuv } from "#platform/media/engine/filters/yuv.ts";

/** Which colours of a picture are taken away. All strengths from 0 to 1. */
export interface KeyRule {
  readonly colour: Rgb;
  /** "screen": every shade of the colour, as on a lit cloth; "colour": what lies near that very colour. */
  readonly kind: "screen" | "colour";
  readonly similarity: number;
  /** How softly it fades at its limits. */
  readonly smoothness: number;
  /** How much of the colour's shine on what remains is taken out. */
  readonly spill: number;
  /** How much of the shadows on the cloth go with it. */
  readonly shadow: number;
  /** Yellowish greens remain. */
  readonly keepsYellow: boolean;
}

/** Sizes of the blitter's tables: U/2 and V/2, and Y/32 for what remains. */
const COLOURS = 128 * 128;
const LIGHTS = 8;

export interface KeyTables {
  /** 0 gone, 255 there. */
  readonly keep: Uint8Array;
  /** What is added to U and V. */
  readonly tint: Int8Array;
}

export function keyTables(rule: KeyRule): KeyTables {
  const keep = new Uint8Array(COLOURS * LIGHTS);
  const tint = new Int8Array(COLOURS * 2);
  const remains = remainderOf(rule);
  const [, keyU, keyV] = toYuv(rule.colour);
  const strength = Math.hypot(keyU - 128, keyV - 128) || 1;
  const [alongU, alongV] = [(keyU - 128) / strength, (keyV - 128) / strength];
  for (let colour = 0; colour < COLOURS; colour++) {
    const u = 2 * (colour >> 7) + 1;
    const v = 2 * (colour & 127) + 1;
    for (let light = 0; light < LIGHTS; light++) {
      keep[light * COLOURS + colour] = Math.round(255 * remains(32 * light + 16, u, v));
    }
    const shine = Math.max(0, shineOf(u, v, alongU, alongV)) * rule.spill;
    tint[2 * colour] = clamp(Math.round(-shine * alongU), -128, 127);
    tint[2 * colour + 1] = clamp(Math.round(-shine * alongV), -128, 127);
  }
  return { keep, tint };
}

/** How much remains of a pixel, from 0 to 1. */
export type Remainder = (y: number, u: number, v: number) => number;

export const remainderOf = (rule: KeyRule): Remainder =>
  rule.kind === "screen" ? screenRule(rule) : colourRule(rule);

/** How far a colour goes towards the key, less how far it leaves that direction. */
function shineOf(u: number, v: number, alongU: number, alongV: number): number {
  const along = (u - 128) * alongU + (v - 128) * alongV;
  const across = (u - 128) * alongV - (v - 128) * alongU;
  return along - Math.abs(across);
}

function screenRule(rule: KeyRule): Remainder {
  const [keyY, keyU, keyV] = toYuv(rule.colour);
  const strength = Math.hypot(keyU - 128, keyV - 128) || 1;
  const [alongU, alongV] = [(keyU - 128) / strength, (keyV - 128) / strength];
  const gone = 0.34 * (1 - rule.similarity) ** 1.2 + 0.02;
  const soft = Math.min(gone, 0.02 + 0.6 * rule.smoothness);
  // yellow lies on one side of every green
  const [, yellowU, yellowV] = toYuv([1, 1, 0]);
  const yellowSide = Math.sign((yellowU - 128) * alongV - (yellowV - 128) * alongU);
  return (y, u, v) => {
    const across = (u - 128) * alongV - (v - 128) * alongU;
    let shine = shineOf(u, v, alongU, alongV);
    if (rule.keepsYellow && Math.sign(across) === yellowSide) shine -= 2.5 * Math.abs(across);
    // in a shadow all colours are weaker
    const dark = clamp(1 - (y - 16) / Math.max(40, keyY - 16), 0, 0.9);
    const even = 1 + (rule.shadow * dark * 3) / (1 - dark * 0.5);
    return 1 - smoothStep((shine * even) / strength, gone - soft, gone);
  };
}

function colourRule(rule: KeyRule): Remainder {
  return (y, u, v) => {
    const colour = toRgb([y, u, v]);
    const distance = Math.hypot(...colour.map((part, index) => part - (rule.colour[index] ?? 0)));
    // one step of the table covers an eighth of the light
    return smoothStep(distance, rule.similarity, rule.similarity + Math.max(0.02, rule.smoothness));
  };
}
