import type { FaceShape } from "#common/filterSettings.ts";
import type { FacePoints } from "#platform/media/engine/filters/person/findPeople.ts";
import type { Net } from "#platform/media/engine/filters/person/net.ts";

/** A face's own directions and size, so that all that is done to it turns and grows with it. */
export interface Face {
  readonly points: FacePoints;
  /** From the left eye to the right one in the picture. */
  readonly ux: number;
  readonly uy: number;
  /** Its width, also where it is seen from the side. */
  readonly size: number;
  /** How much of each side is seen: 1 from the front, 0 for one that is turned away. */
  readonly left: number;
  readonly right: number;
}

export type Place = readonly [x: number, y: number];

export function placeOf(points: FacePoints, point: number): Place {
  return [points[2 * point] ?? 0, points[2 * point + 1] ?? 0];
}

export function measure(points: FacePoints): Face {
  const far = (from: number, to: number) => {
    const [[ax, ay], [bx, by]] = [placeOf(points, from), placeOf(points, to)];
    return Math.hypot(bx - ax, by - ay);
  };
  const [[ax, ay], [bx, by]] = [placeOf(points, 33), placeOf(points, 263)];
  const eyes = far(33, 263) || 1;
  const [left, right] = [far(234, 1), far(454, 1)];
  const seen = (part: number) => Math.max(0, Math.min(1, (part / (left + right || 1) - 0.16) * 6));
  return {
    points,
    ux: (bx - ax) / eyes,
    uy: (by - ay) / eyes,
    // a face that looks aside is narrow but as high as before
    size: Math.max(far(234, 454), 0.82 * far(10, 152)),
    left: seen(left),
    right: seen(right),
  };
}

/** A point, the middle between two, or so many widths of the face above one. */
type Spot = number | readonly [number, number] | { readonly above: number; readonly by: number };

/** One pull of an item at full strength; lengths are in widths of the face. */
interface Part {
  readonly at: Spot;
  readonly along: number;
  readonly across: number;
  readonly right: number;
  readonly down: number;
  readonly wider: number;
  readonly higher: number;
  /** It counts less when this side is turned away. */
  readonly side?: "left" | "right";
}

type Numbers = readonly [inward: number, down: number, wider?: number, higher?: number];

/** The same on the left side and as its mirror image on the right. */
function both(
  left: Spot,
  right: Spot,
  [along, across]: readonly [number, number],
  [inward, down, wider = 0, higher = 0]: Numbers,
): Part[] {
  const part = { along, across, down, wider, higher };
  return [
    { ...part, at: left, right: inward, side: "left" },
    { ...part, at: right, right: -inward, side: "right" },
  ];
}

function one(
  at: Spot,
  [along, across]: readonly [number, number],
  [right, down, wider = 0, higher = 0]: Numbers,
): Part[] {
  return [{ at, along, across, right, down, wider, higher }];
}

const [LEFT_EYE, RIGHT_EYE] = [
  [159, 145],
  [386, 374],
] as const;

const nose = {
  ThinNose: one([4, 197], [0.2, 0.36], [0, 0, -0.26]),
  Nosewing: both(129, 358, [0.12, 0.12], [0.03, 0]),
  NoseBridge: one([6, 195], [0.13, 0.26], [0, 0, -0.22]),
  NoseTip: one(4, [0.13, 0.12], [0, -0.01, -0.25, -0.12]),
};
const weaker = (parts: readonly Part[], by: number) =>
  parts.map((part) => ({
    ...part,
    right: part.right * by,
    down: part.down * by,
    wider: part.wider * by,
    higher: part.higher * by,
  }));

/** What each item that shapes a face does, by its setting. */
const shapes: Readonly<Record<FaceShape, readonly Part[]>> = {
  ThinFace: [
    ...both(172, 397, [0.34, 0.42], [0.045, 0]),
    ...both(132, 361, [0.3, 0.4], [0.035, 0]),
    ...both(150, 379, [0.3, 0.3], [0.025, -0.012]),
  ],
  LongFace: one([1, 168], [0.95, 1.15], [0, 0, -0.13, -0.13]),
  CutFace: one([1, 168], [0.85, 1.15], [0, 0, -0.13]),
  CutCheek: both([234, 93], [454, 323], [0.32, 0.55], [0.045, 0]),
  ThinMandible: both([58, 172], [288, 397], [0.32, 0.5], [0.048, -0.01]),
  HigherJaw: one(152, [0.34, 0.3], [0, 0.07]),
  VFace: [
    ...both(136, 365, [0.3, 0.34], [0.05, 0]),
    ...both(149, 378, [0.24, 0.26], [0.025, 0]),
    ...one(152, [0.26, 0.24], [0, 0.03]),
  ],
  Calvaria: one({ above: 10, by: 0.42 }, [0.85, 0.5], [0, -0.11]),
  ForeHead: one(10, [0.62, 0.34], [0, -0.06]),
  Philtrum: one([0, 13], [0.36, 0.24], [0, -0.035]),
  BigEye: both(LEFT_EYE, RIGHT_EYE, [0.2, 0.17], [0, 0, 0.3, 0.36]),
  Canthus: both(LEFT_EYE, RIGHT_EYE, [0.24, 0.2], [-0.03, 0]),
  EyeHeight: both(LEFT_EYE, RIGHT_EYE, [0.25, 0.18], [0, -0.03]),
  LowEyelid: both([145, 153], [374, 380], [0.16, 0.1], [0, 0.03]),
  Pupil: both(LEFT_EYE, RIGHT_EYE, [0.075, 0.075], [0, 0, 0.35, 0.35]),
  InnerCanthus: both(133, 362, [0.1, 0.07], [0.03, 0.005]),
  OuterCanthus: both(33, 263, [0.13, 0.11], [-0.03, -0.022]),
  EyeBrowHeight: both(105, 334, [0.26, 0.13], [0, -0.035]),
  EyeBrowThick: both([105, 52], [334, 282], [0.24, 0.1], [0, 0, 0, 0.4]),
  ...nose,
  LongNose: one([4, 2], [0.24, 0.26], [0, 0.045]),
  Nasal: one(168, [0.13, 0.14], [0, 0, -0.2]),
  NoseAll: [
    ...weaker(nose.ThinNose, 0.6),
    ...weaker(nose.Nosewing, 0.5),
    ...weaker(nose.NoseBridge, 0.5),
    ...weaker(nose.NoseTip, 0.4),
  ],
  MouthSize: one([13, 14], [0.36, 0.24], [0, 0, -0.24, -0.2]),
  Lip: [...one(0, [0.24, 0.075], [0, -0.013]), ...one(17, [0.24, 0.085], [0, 0.018])],
  SmileMouth: both(61, 291, [0.15, 0.14], [-0.018, -0.04]),
};
const items = {
  ...shapes,
  /** The whole head with its hair; the chin follows the neck. */
  SmallHead: [
    ...one({ above: 10, by: 0.02 }, [1.25, 1.5], [0, 0, -0.16, -0.16]),
    ...one(152, [0.5, 0.4], [0, -0.03]),
  ],
};

/** They all draw the outline of the face inwards: together they do not do much more than one alone. */
const OUTLINE = ["ThinFace", "CutFace", "CutCheek", "ThinMandible", "VFace"];

export const faceShapeNames = Object.keys(shapes) as FaceShape[];

/** Adds what the strengths ask for, from 0 to 1 by the items' names. */
export function shapeFace(net: Net, face: Face, strengths: Readonly<Record<string, number>>): void {
  const sum = OUTLINE.reduce((all, name) => all + (strengths[name] ?? 0), 0);
  const less = sum > 1 ? (1 + 0.3 * (sum - 1)) / sum : 1;
  for (const [name, parts] of Object.entries(items)) {
    const wanted = (strengths[name] ?? 0) * (OUTLINE.includes(name) ? less : 1);
    if (wanted > 0) for (const part of parts) pullPart(net, face, part, wanted);
  }
}

function pullPart(net: Net, face: Face, part: Part, wanted: number): void {
  const { ux, uy, size } = face;
  const [x, y] = spotOn(face, part.at);
  const strength = wanted * (part.side ? face[part.side] : 1);
  const [right, down] = [part.right * size * strength, part.down * size * strength];
  net.pull({
    x,
    y,
    along: part.along * size,
    across: part.across * size,
    ux,
    uy,
    dx: right * ux - down * uy,
    dy: right * uy + down * ux,
    wider: part.wider * strength,
    higher: part.higher * strength,
  });
}

function spotOn({ points, ux, uy, size }: Face, spot: Spot): Place {
  if (typeof spot === "number") return placeOf(points, spot);
  if ("above" in spot) {
    const [x, y] = placeOf(points, spot.above);
    return [x + uy * spot.by * size, y - ux * spot.by * size];
  }
  const [[ax, ay], [bx, by]] = [placeOf(points, spot[0]), placeOf(points, spot[1])];
  return [(ax + bx) / 2, (ay + by) / 2];
}
