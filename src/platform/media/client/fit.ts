import { type Box, fitted, type Point, type Size } from "#platform/media/programme/placement.ts";

/** The point of the picture that is seen at that point of the box. */
export function intoPicture(point: Point, picture: Size, box: Box): Point {
  const { x, y, scale } = fitted(picture, box);
  return { x: (point.x - x) / scale, y: (point.y - y) / scale };
}
