import { centerOf, type Stage } from "#platform/media/client/preview/stage.ts";
import { type Box, boxOf, type Point } from "#platform/media/programme/placement.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";

/** Where edges come to rest: the picture's own edges and middle, and the edges of other items. */
export interface Lines {
  readonly x: readonly number[];
  readonly y: readonly number[];
}

export function snapLines(stage: Stage, moving: ReadonlySet<Uuid>): Lines {
  const others = stage.items
    .filter((item) => item.visible && !moving.has(item.source))
    .filter((item) => !item.members?.some((member) => moving.has(member.source)))
    .flatMap((item) => boxOf(item, stage.sizeOf) ?? []);
  return {
    x: [0, stage.width / 2, stage.width, ...others.flatMap((box) => [box.x, box.x + box.width])],
    y: [0, stage.height / 2, stage.height, ...others.flatMap((box) => [box.y, box.y + box.height])],
  };
}

/** How far the box must be moved so that an edge or its middle rests on a line. */
export function snapOffset(box: Box, lines: Lines, reach: number): Point {
  const { x, y } = centerOf(box);
  return {
    x: nearest([box.x, x, box.x + box.width], lines.x, reach),
    y: nearest([box.y, y, box.y + box.height], lines.y, reach),
  };
}

/** The smallest way from one of the places to one of the lines; 0 when none is in reach. */
export function nearest(
  places: readonly number[],
  lines: readonly number[],
  reach: number,
): number {
  const ways = places.flatMap((place) => lines.map((line) => line - place));
  const best = ways.reduce((a, b) => (Math.abs(b) < Math.abs(a) ? b : a), Infinity);
  return Math.abs(best) <= reach ? best : 0;
}
