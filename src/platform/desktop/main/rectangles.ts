import type { Rectangle } from "#platform/desktop/main/contract.ts";

type Point = { x: number; y: number };
type Size = { width: number; height: number };

/** The bounds after one or two edges were dragged that far; never smaller than the minimum. */
export function dragEdge(from: Rectangle, edge: string, by: Point, minimum: Size): Rectangle {
  const width = Math.max(
    minimum.width,
    from.width + (edge.includes("e") ? by.x : 0) - (edge.includes("w") ? by.x : 0),
  );
  const height = Math.max(
    minimum.height,
    from.height + (edge.includes("s") ? by.y : 0) - (edge.includes("n") ? by.y : 0),
  );
  return {
    x: edge.includes("w") ? from.x + from.width - width : from.x,
    y: edge.includes("n") ? from.y + from.height - height : from.y,
    width,
    height,
  };
}

export function centred(size: Size, within: Rectangle): Rectangle {
  return {
    x: Math.round(within.x + (within.width - size.width) / 2),
    y: Math.round(within.y + (within.height - size.height) / 2),
    width: size.width,
    height: size.height,
  };
}

/** The nearest place at which no part of the window is off the screen. */
export function keptWithin(
  area: Rectangle,
  { x, y, width, height }: Rectangle,
): { x: number; y: number } {
  return {
    x: Math.round(Math.max(area.x, Math.min(x, area.x + area.width - width))),
    y: Math.round(Math.max(area.y, Math.min(y, area.y + area.height - height))),
  };
}

export function isSame(a: Rectangle, b: Rectangle): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}

export function sharedArea(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(0, width) * Math.max(0, height);
}

/** Zero for a point inside. */
export function distance({ x, y }: Point, to: Rectangle): number {
  const dx = Math.max(to.x - x, 0, x - (to.x + to.width));
  const dy = Math.max(to.y - y, 0, y - (to.y + to.height));
  return Math.hypot(dx, dy);
}
