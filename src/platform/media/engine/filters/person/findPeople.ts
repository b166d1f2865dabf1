import { finder } from "#platform/media/engine/filters/person/finder/finder.ts";
import { type Network, SIDES } from "#platform/media/engine/filters/person/finder/messages.ts";
import { floatsAt, pixels } from "#platform/media/engine/filters/person/pixels.ts";
import { type Picture, reserve } from "#platform/media/engine/pixels/picture.ts";

/** x and y of each of a face's 468 points, in the picture's pixels. */
export type FacePoints = Float32Array;

export interface FoundFace {
  readonly points: FacePoints;
  /** How far each point lies behind the others, in the picture's pixels too. */
  readonly depths: Float32Array;
}

/** A square part of a picture, by its middle, its size and its turn. */
export interface Frame {
  readonly x: number;
  readonly y: number;
  readonly size: number;
  readonly turn: number;
}

/** A place in the picture, and how sure it is that it is seen there. */
export type BodyPoint = readonly [x: number, y: number, sureness: number];

const cutting = reserve(256 * 256 * 12);

/** The piece is cut out at once; the answer tells where a place in it lies in the picture. */
async function look(network: Network, picture: Picture, frame: Frame, black = 0) {
  const side = SIDES[network];
  const step = frame.size / side;
  const [right, down] = [Math.cos(frame.turn) * step, Math.sin(frame.turn) * step];
  const x = frame.x - ((right - down) * (side - 1)) / 2;
  const y = frame.y - ((down + right) * (side - 1)) / 2;
  const { y: luma, stride, u, v, halfStride, width, height } = picture;
  const results = await finder.look(network, (input) => {
    pixels.cut(
      ...([luma, stride, u, v, halfStride, width, height, cutting, side, side] as const),
      ...([x, y, right, down, -down, right, black] as const),
    );
    input.set(floatsAt(cutting, input.length));
  });
  const place = (i: number, j: number) =>
    [x + i * right - j * down, y + i * down + j * right] as const;
  /** The answers come in any order and differ in length. */
  const ofLength = (length: number) =>
    results.find((result) => result.length === length) ?? new Float32Array(length);
  return { ofLength, place };
}

const chance = (value: number) => 1 / (1 + Math.exp(-value));
const whole = ({ width, height }: Picture): Frame => ({
  x: width / 2,
  y: height / 2,
  size: Math.max(width, height),
  turn: 0,
});

/** The network for faces answers for so many places in both directions, each with 16 numbers. */
const CELLS = 48;

/** Where faces are, the largest first: the frames in which their points can be found. */
export async function findFaces(picture: Picture): Promise<readonly Frame[]> {
  const { ofLength, place } = await look("face", picture, whole(picture), -1);
  const [boxes, scores] = [ofLength(CELLS * CELLS * 16), ofLength(CELLS * CELLS)];
  const worths = [...scores].flatMap((score, cell) =>
    score < 0.2 ? [] : [{ cell, worth: chance(score) * (boxes[16 * cell + 2] ?? 0) }],
  );
  const frames: Frame[] = [];
  for (const { cell } of worths.toSorted((a, b) => b.worth - a.worth)) {
    const number = (i: number) => boxes[16 * cell + i] ?? 0;
    const middle = (at: number) => ((at + 0.5) * SIDES.face) / CELLS;
    const [left, top] = [middle(cell % CELLS), middle(Math.floor(cell / CELLS))];
    const [x, y] = place(left + number(0), top + number(1));
    // many cells tell of the same face
    const size = (1.5 * Math.max(number(2), number(3)) * whole(picture).size) / SIDES.face;
    if (frames.some((frame) => isSameFace(frame, { x, y, size }))) continue;
    const [leftX, leftY] = place(left + number(4), top + number(5));
    const [rightX, rightY] = place(left + number(6), top + number(7));
    frames.push({ x, y, size, turn: Math.atan2(rightY - leftY, rightX - leftX) });
  }
  return frames;
}

type Around = Omit<Frame, "turn">;

/** Whether both lie around one face. */
export function isSameFace(a: Around, b: Around): boolean {
  return Math.hypot(a.x - b.x, a.y - b.y) < 0.33 * Math.max(a.size, b.size);
}

/** Nothing when there is no face in the frame. */
export async function findPoints(picture: Picture, frame: Frame): Promise<FoundFace | undefined> {
  const { ofLength, place } = await look("points", picture, frame);
  if (chance(ofLength(1)[0] ?? 0) < 0.5) return undefined;
  const flat = ofLength(1404);
  const points = new Float32Array(936);
  const depths = new Float32Array(468);
  for (let i = 0; i < 468; i++) {
    points.set(place((flat[3 * i] ?? 0) - 0.5, (flat[3 * i + 1] ?? 0) - 0.5), 2 * i);
    depths[i] = ((flat[3 * i + 2] ?? 0) * frame.size) / SIDES.points;
  }
  return { points, depths };
}

/** In which a known face is looked for again. */
export function frameOf(points: FacePoints): Frame {
  const at = (i: number) => points[i] ?? 0;
  const turn = Math.atan2(at(527) - at(67), at(526) - at(66));
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let i = 0; i < points.length; i += 2) {
    const x = at(i) * cos + at(i + 1) * sin;
    const y = at(i + 1) * cos - at(i) * sin;
    [left, top] = [Math.min(left, x), Math.min(top, y)];
    [right, bottom] = [Math.max(right, x), Math.max(bottom, y)];
  }
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  return {
    x: x * cos - y * sin,
    y: y * cos + x * sin,
    size: 1.5 * Math.max(right - left, bottom - top),
    turn,
  };
}

/** 33 points of a body, and the frame for the next time. */
export async function findBody(
  picture: Picture,
  frame: Frame = whole(picture),
): Promise<{ points: readonly BodyPoint[]; frame: Frame } | undefined> {
  const { ofLength, place } = await look("body", picture, frame);
  if ((ofLength(1)[0] ?? 0) < 0.5) return undefined;
  const flat = ofLength(195);
  const all = Array.from({ length: 35 }, (_, i): BodyPoint => {
    const [x = 0, y = 0, , seen = 0] = flat.subarray(5 * i);
    return [...place(x, y), chance(seen)];
  });
  // the last two: the middle of the hips, and how far the body reaches from there
  const [[x, y] = [0, 0], [farX, farY] = [0, 0]] = all.splice(33);
  const size = 2.5 * Math.hypot(x - farX, y - farY);
  return {
    points: all,
    frame: { x, y, size, turn: Math.atan2(farY - y, farX - x) + Math.PI / 2 },
  };
}

/** Where a body is by its face, before it has been found once. */
export function bodyFrame({ x, y, size, turn }: Frame): Frame {
  return {
    x: x - 2 * size * Math.sin(turn),
    y: y + 2 * size * Math.cos(turn),
    size: 6 * size,
    turn,
  };
}
