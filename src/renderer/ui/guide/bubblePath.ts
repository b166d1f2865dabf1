import { clamp } from "lodash-es";

import type { Side } from "#renderer/base/tables/fixedNames.ts";

export interface Bubble {
  width: number;
  height: number;
  /** Half the arrow's base, and its height. */
  arrowSize?: number;
  borderRadius?: number;
  /** Of the arrow's tip. */
  arrowRadius?: number;
  /** No arrow when it is absent. */
  arrowPosition?: { x: number; y: number } | undefined;
  /** The side nearest to the position when it is absent. */
  arrowSide?: Side | undefined;
}

/** Where the arrow sits: never on a rounded corner. */
export function bubbleArrow(bubble: Bubble): { side: Side; x: number; y: number } | undefined {
  const { width, height, arrowSize = 8, borderRadius = 16, arrowPosition, arrowSide } = bubble;
  if (!arrowPosition) return undefined;
  const edge = arrowSize + borderRadius;
  const { x: px, y: py } = arrowPosition;
  const x = clamp(px, edge, width - edge);
  const y = clamp(py, edge, height - edge);
  if (arrowSide) return { side: arrowSide, x, y };

  const vertical = y <= height - y ? "top" : "bottom";
  const horizontal = x <= width - x ? "left" : "right";
  const toVertical = Math.min(y, height - y);
  const toHorizontal = Math.min(x, width - x);
  // near a corner both are alike after the clamping: the position itself decides
  const isVertical =
    toVertical === toHorizontal
      ? (vertical === "top" ? py : height - py) < (horizontal === "left" ? px : width - px)
      : toVertical < toHorizontal;
  return { side: isVertical ? vertical : horizontal, x, y };
}

/** A rounded box with an arrow on one side, as the data of an SVG path. */
export function bubblePath(bubble: Bubble): string {
  const {
    width: w,
    height: h,
    arrowSize: a = 8,
    borderRadius: r = 16,
    arrowRadius: t = 2,
  } = bubble;
  const arrow = bubbleArrow(bubble);
  /** The arrow on its edge; (dx, dy) leads along the edge, clockwise, and (dy, -dx) out of the box. */
  const drawn = (side: Side, x: number, y: number, dx: number, dy: number) => {
    if (arrow?.side !== side) return "";
    const at = (along: number, out: number) =>
      `${x + along * dx + out * dy} ${y + along * dy - out * dx}`;
    return `L${at(-a, 0)}L${at(-t, a - t)}Q${at(0, a)} ${at(t, a - t)}L${at(a, 0)}`;
  };
  const { x = 0, y = 0 } = arrow ?? {};
  return [
    `M${r} 0${drawn("top", x, 0, 1, 0)}L${w - r} 0Q${w} 0 ${w} ${r}`,
    `${drawn("right", w, y, 0, 1)}L${w} ${h - r}Q${w} ${h} ${w - r} ${h}`,
    `${drawn("bottom", x, h, -1, 0)}L${r} ${h}Q0 ${h} 0 ${h - r}`,
    `${drawn("left", 0, y, 0, -1)}L0 ${r}Q0 0 ${r} 0Z`,
  ].join("");
}
