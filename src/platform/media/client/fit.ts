import type { Box, Point, Size } from "#platform/media/programme/placement.ts";

/** Where a picture lies in a box that it fits into with its proportions kept. */
export function fitted(picture: Size, box: Box): Box & { readonly scale: number } {
  const scale = Math.min(box.width / picture.width, box.height / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  return {
    x: box.x + (box.width - width) / 2,
    y: box.y + (box.height - height) / 2,
    width,
    height,
    scale,
  };
}

/** The point of the picture that is seen at that point of the box. */
export function intoPicture(point: Point, picture: Size, box: Box): Point {
  const { x, y, scale } = fitted(picture, box);
  return { x: (point.x - x) / scale, y: (point.y - y) / scale };
}
