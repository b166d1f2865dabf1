import { minBy } from "lodash-es";

import { clamp } from "#platform/media/engine/filters/clamp.ts";
import { type Remainder, remainderOf } from "#platform/media/engine/filters/keyTable.ts";
import type { Rgb, Yuv } from "#platform/media/engine/filters/yuv.ts";

/** Pixels of much the same colour. */
export interface Tone {
  readonly colour: Yuv;
  readonly count: number;
}

/** What is seen in a picture with a cloth. */
export interface ClothView {
  readonly colour: Rgb;
  /** The cloth in all its light and shadow. */
  readonly cloth: readonly Tone[];
  readonly person: readonly Tone[];
  /** More of the cloth, or its shine on the person. */
  readonly either: readonly Tone[];
}

/** All from 0 to 1. */
export interface Strengths {
  readonly similarity: number;
  readonly smoothness: number;
  readonly shadow: number;
  readonly spill: number;
}

/** For a cloth that is lit evenly. */
export const AT_REST: Strengths = { similarity: 0.4, smoothness: 0.08, shadow: 0, spill: 0.1 };
const MOST_SPILL = 0.8;
/** Less cloth than this is no reason for stronger settings. */
const GENTLY = 0.002;

/** What is tried, from the gentlest to what takes most away. */
const similarities = Array.from({ length: 15 }, (_, step) => 0.25 + 0.05 * step);
const smoothnesses = [AT_REST.smoothness, 0.04, 0.14];
const shadows = [0, 0.15, 0.3, 0.45, 0.6];
const attempts = shadows.flatMap((shadow) =>
  similarities.map((similarity): Strengths => ({ ...AT_REST, similarity, shadow })),
);

export const remainderFor = (colour: Rgb, strengths: Strengths): Remainder =>
  remainderOf({ kind: "screen", colour, keepsYellow: false, ...strengths });

/** The gentlest strengths with which the cloth goes and the person stays, tried on their own colours. */
export function strengthsFor({ colour, cloth, person, either }: ClothView): Strengths {
  const cost = (attempt: Strengths) => {
    const remains = remainderFor(colour, attempt);
    const lost = 1 - share(person, remains);
    return share(cloth, remains) + 2 * lost + GENTLY * (attempt.similarity + attempt.shadow);
  };
  const found = minBy(attempts, cost) ?? AT_REST;
  const softer = smoothnesses.map((smoothness) => ({ ...found, smoothness }));
  const best = minBy(softer, cost) ?? found;
  const remains = remainderFor(colour, best);
  const shining = sum(either, remains);
  const all = shining + sum(person, remains);
  const spill = clamp(AT_REST.spill + (2 * shining) / Math.max(1, all), 0, MOST_SPILL);
  return { ...best, spill };
}

const sum = (tones: readonly Tone[], remains: Remainder) =>
  tones.reduce((all, { colour, count }) => all + count * remains(...colour), 0);

/** Of nothing everything remains. */
function share(tones: readonly Tone[], remains: Remainder): number {
  const all = tones.reduce((total, { count }) => total + count, 0);
  return all > 0 ? sum(tones, remains) / all : 1;
}
