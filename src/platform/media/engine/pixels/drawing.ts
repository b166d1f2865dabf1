import {
  blitter,
  bytes,
  type Picture,
  planesOf,
  reserve,
} from "#platform/media/engine/pixels/picture.ts";
import type { Box, Placement } from "#platform/media/programme/placement.ts";

/** Draws pictures into others by a placement whose `from` is in the source's, `to` in the target's pixels. */

export function isUpright({ rotation }: Placement): boolean {
  return rotation % 360 === 0;
}

/** Part of a picture drawn as it is, only larger or smaller. */
export function upright(from: Box, to: Box): Placement {
  return { from, to, frame: to, pivot: to, mirrorX: false, mirrorY: false, rotation: 0 };
}

/** 1 shows every pixel as it is, 4 and 6 keep more of the details than 2. */
export type Taps = 1 | 2 | 4 | 6;

/** The part of the target that a drawing can touch, on even positions; nothing when it lies outside. */
export interface Area {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** What rounding adds must not make the area larger. */
const TINY = 1e-6;

export function areaOf(
  placement: Placement,
  target: { width: number; height: number },
): Area | undefined {
  const corners = toCorners(placement);
  const [xs, ys] = [corners.map((corner) => corner[0]), corners.map((corner) => corner[1])];
  const x = Math.max(0, evenBelow(Math.min(...xs) + TINY));
  const y = Math.max(0, evenBelow(Math.min(...ys) + TINY));
  const width = Math.min(target.width, evenBelow(Math.max(...xs) + 2 - TINY)) - x;
  const height = Math.min(target.height, evenBelow(Math.max(...ys) + 2 - TINY)) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : undefined;
}

const room = reserve(128 * 1024); // a row of a source and the plan of a target's columns

/**
 * Scales the source into the target, whose alpha becomes the source's or full; the target keeps what
 * lies around the drawing. Only for upright placements. `taps`: how many pixels in a row are mixed; 2 is
 * the quickest way that is smooth.
 */
export function drawScaled(
  target: Picture,
  source: Picture,
  placement: Placement,
  taps: Taps = 2,
): void {
  const { from, to, mirrorX, mirrorY } = placement;
  const sources = planesOf(source);
  for (const [index, [dst, ds, dw, dh]] of planesOf(target).entries()) {
    const k = target.width / dw;
    const across = span(from.x / k, from.width / k, to.x / k, to.width / k, dw, mirrorX);
    const down = span(from.y / k, from.height / k, to.y / k, to.height / k, dh, mirrorY);
    if (across.count <= 0 || down.count <= 0) continue;
    const into = dst + down.first * ds + across.first;
    const plane = sources[index];
    if (!plane) {
      for (let row = 0; row < down.count; row++)
        bytes.fill(255, into + row * ds, into + row * ds + across.count);
      continue;
    }
    const [src, ss, sw, sh] = plane;
    const size = [src, ss, sw, sh, into, ds, across.count, down.count] as const;
    const steps = [across.start, across.step, down.start, down.step, room] as const;
    if (taps === 2) blitter.scale(...size, ...steps);
    else blitter.scaleBy(taps, ...size, ...steps);
  }
}

/** The target's pixels whose centres lie in the box, and where the first one's centre lies in the source. */
function span(
  from: number,
  length: number,
  to: number,
  size: number,
  end: number,
  mirror: boolean,
) {
  const first = Math.max(0, Math.ceil(to - 0.5));
  const count = Math.min(end, Math.ceil(to + size - 0.5)) - first;
  const step = length / size;
  const inside = (first + 0.5 - to) * step;
  const start = (mirror ? from + length - inside : from + inside) - 0.5;
  return { first, count, start: fixed(start), step: fixed(mirror ? -step : step) };
}

/** Draws the source turned into a target that has alpha and covers only that area. */
export function drawTurned(
  target: Picture,
  area: Area,
  source: Picture,
  placement: Placement,
): void {
  const { from, to, mirrorX, mirrorY, rotation, pivot } = placement;
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const sx = ((mirrorX ? -1 : 1) * from.width) / to.width;
  const sy = ((mirrorY ? -1 : 1) * from.height) / to.height;
  const sources = planesOf(source);
  const opaque = source.alpha ? 0 : opaquePlane(source.stride);
  for (const [index, [dst, ds, dw, dh]] of planesOf(target).entries()) {
    const isHalf = dw !== target.width;
    const k = isHalf ? 2 : 1;
    // an opaque source's alpha is one row of full bytes, read again and again
    const [src, ss, sw, sh] = sources[index] ?? [opaque, 0, source.width / k, source.height / k];
    // from the target's pixel centre back to the place in the upright drawing, from there to the source
    const px = area.x / k + 0.5 - pivot.x / k;
    const py = area.y / k + 0.5 - pivot.y / k;
    const x = cos * px + sin * py + pivot.x / k - to.x / k;
    const y = -sin * px + cos * py + pivot.y / k - to.y / k;
    const u = (mirrorX ? from.width : 0) / k + x * sx - 0.5;
    const v = (mirrorY ? from.height : 0) / k + y * sy - 0.5;
    const [cw, ch] = [Math.round(from.width / k), Math.round(from.height / k)];
    const corner = src + Math.round(from.y / k) * ss + (ss ? Math.round(from.x / k) : 0);
    blitter.turn(
      corner,
      ss,
      Math.min(cw, sw),
      Math.min(ch, sh),
      dst,
      ds,
      dw,
      dh,
      fixed(u),
      fixed(v),
      fixed(cos * sx),
      fixed(sin * sx),
      fixed(-sin * sy),
      fixed(cos * sy),
    );
  }
}

let fullRow = { at: 0, length: 0 };

function opaquePlane(length: number): number {
  if (fullRow.length < length) {
    fullRow = { at: reserve(length), length };
    bytes.fill(255, fullRow.at, fullRow.at + length);
  }
  return fullRow.at;
}

/** Lays a picture with alpha over the target, its corner at an even position. */
export function lay(target: Picture, source: Picture, { x, y }: { x: number; y: number }): void {
  const { alpha, halfAlpha } = source;
  const into = planesOf(target);
  for (const [index, [src, ss, sw, sh]] of planesOf(source).slice(0, 3).entries()) {
    const [dst = 0, ds = 0] = into[index] ?? [];
    const k = index ? 2 : 1;
    blitter.blend(src, index ? halfAlpha : alpha, ss, dst + (y / k) * ds + x / k, ds, sw, sh);
  }
}

/** The corners of `to`, turned. */
function toCorners({ to, rotation, pivot }: Placement): [number, number][] {
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [0, 1, 2, 3].map((corner) => {
    const dx = to.x + (corner & 1 ? to.width : 0) - pivot.x;
    const dy = to.y + (corner & 2 ? to.height : 0) - pivot.y;
    return [pivot.x + dx * cos - dy * sin, pivot.y + dx * sin + dy * cos];
  });
}

function evenBelow(value: number): number {
  return 2 * Math.floor(value / 2);
}

function fixed(value: number): number {
  return Math.round(value * 65536);
}
