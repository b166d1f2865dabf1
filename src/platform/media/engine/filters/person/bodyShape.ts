import type { BodyPoint } from "#platform/media/engine/filters/person/findPeople.ts";
import type { Net } from "#platform/media/engine/filters/person/net.ts";

/** Points of a body by what they are; of two the left one in the person's own eyes first. */
const SHOULDERS = [11, 12] as const;
const HIPS = [23, 24] as const;
const EARS = [7, 8] as const;
const FEET = [27, 28, 29, 30];
const HEAD = 11;

const NOWHERE: BodyPoint = [0, 0, 0];

type Body = readonly BodyPoint[];

function middle(body: Body, [a, b]: readonly [number, number]): BodyPoint {
  return between(body[a] ?? NOWHERE, body[b] ?? NOWHERE, 0.5);
}

function between([ax, ay, a]: BodyPoint, [bx, by, b]: BodyPoint, part: number): BodyPoint {
  return [ax + (bx - ax) * part, ay + (by - ay) * part, Math.min(a, b)];
}

/** Higher than any picture: what reaches so far does the same to every row. */
const ENDLESS = 20_000;

/** Adds what makes waist and body slimmer; strengths from 0 to 1 by the items' names. */
export function shapeBody(net: Net, body: Body, strengths: Readonly<Record<string, number>>): void {
  const { ThinWaist = 0, ThinBody = 0, OneStepBeauty = 0 } = strengths;
  const [waist, slim] = [ThinWaist + 0.5 * OneStepBeauty, ThinBody + 0.5 * OneStepBeauty];
  const [top, low] = [middle(body, SHOULDERS), middle(body, HIPS)];
  const torso = Math.hypot(low[0] - top[0], low[1] - top[1]);
  if (torso < 1) return;
  const [[ax, ay], [bx, by]] = [body[SHOULDERS[0]] ?? NOWHERE, body[SHOULDERS[1]] ?? NOWHERE];
  const wide = Math.max(Math.hypot(ax - bx, ay - by), 0.55 * torso);
  const still = { dx: 0, dy: 0, higher: 0 };
  if (waist > 0) {
    const [x, y] = between(top, low, 0.66);
    // across the spine, to the right
    const [ux, uy] = [(low[1] - top[1]) / torso, (top[0] - low[0]) / torso];
    // arms that hang beside it stay straight
    const [along, across] = [0.65 * wide, 0.42 * torso];
    net.pull({ ...still, x, y, along, across, ux, uy, wider: -0.5 * waist });
  }
  if (slim > 0) {
    // all rows alike, so that door frames and shelves behind stay upright; the head keeps its width
    const [x, y] = between(top, low, 0.45);
    const upright = { ...still, ux: 1, uy: 0 };
    net.pull({ ...upright, x, y, along: 1.25 * wide, across: ENDLESS, wider: -0.28 * slim });
    const head = middle(body, EARS);
    const [along, across] = [0.5 * wide, 0.6 * torso];
    net.pull({ ...upright, x: head[0], y: head[1], along, across, wider: 0.28 * slim });
  }
}

/** Where rows of a result come from: [place in the result, place in the source], from 0 to 1, downwards. */
export type RowPlan = readonly (readonly [to: number, from: number])[];

/**
 * Legs grow upwards from the feet, and what is above the head makes room. `from`: where they begin, if the
 * host has said so.
 */
export function longLegs(body: Body, height: number, strength: number, from?: number): RowPlan {
  const y = (point: number) => (body[point]?.[1] ?? 0) / height;
  const hip = from ?? middle(body, HIPS)[1] / height;
  const foot = Math.min(1, Math.max(...FEET.map(y)));
  const head = Math.max(0.01, Math.min(...body.slice(0, HEAD).map((_, i) => y(i))) - 0.09);
  if (hip >= foot || head >= hip) return [];
  const more = Math.min(0.16 * strength * (foot - hip), 0.6 * head);
  return growing([
    [0, 0],
    [head - more, head],
    [hip - more, hip],
    [foot, foot],
    [1, 1],
  ]);
}

/** Areas between lines of the host that each have a strength; the picture shows what fits of the longer one. */
export interface Segments {
  readonly position: readonly number[];
  readonly intensity: readonly number[];
  readonly startpos: number;
}

export function stretchedSegments({ position, intensity, startpos }: Segments): RowPlan {
  const [first = 0] = position;
  const plan: [number, number][] = [
    [0, 0],
    [first, first],
  ];
  let to = first;
  for (const [i, more] of intensity.entries()) {
    const [from = 0, end = from] = position.slice(i);
    to += (1 + more) * (end - from);
    plan.push([to, end]);
  }
  const length = to + 1 - (position.at(-1) ?? 0);
  plan.push([length, 1]);
  // one that has become shorter is filled up above the first line
  const moved = Math.max(-startpos, 1 - length);
  return growing(
    plan.map(([place, from], i) => [i === 0 ? Math.min(0, moved) : place + moved, from]),
  );
}

/** Without steps that take no room. */
function growing(plan: RowPlan): RowPlan {
  return plan.filter(([to], i) => i === 0 || to > (plan[i - 1]?.[0] ?? 0));
}
