import { type Size, WINDOW_BORDER_MARGIN } from "#common/windows/mainWindowSize.ts";
import type { Rectangle } from "#platform/desktop/main/contract.ts";
import type { Bounds, Desk, PageData, WindowRow } from "#shell/windows/windowTable.ts";

/** Where and how large a window of that row opens. */
export interface WindowPlace extends Size {
  minWidth: number;
  minHeight: number;
  x?: number;
  y?: number;
}

const SMALL_MINIMUM = { width: 350, height: 300 };

export function planPlace(row: WindowRow, data: PageData, desk: Desk): WindowPlace {
  const wished: Bounds = typeof row.size === "function" ? row.size(data, desk) : row.size;
  const least = typeof row.minimum === "function" ? row.minimum(data, desk) : row.minimum;
  const minimum = withMargin(row.shrinks && desk.smallWindows ? SMALL_MINIMUM : (least ?? wished));
  const size = row.page ?? withMargin(wished);
  const { screen } = desk;
  const smallest = row.page ? { width: 0, height: 0 } : minimum;
  const width = Math.round(Math.min(Math.max(size.width, smallest.width), screen.width));
  const height = Math.round(Math.min(Math.max(size.height, smallest.height), screen.height));
  const place = {
    width,
    height,
    minWidth: Math.min(width, minimum.width),
    minHeight: Math.min(height, minimum.height),
  };
  if (row.page) return { ...place, ...overMiddle(desk.workbench ?? desk.screen, place) };
  const { x, y } = wished;
  if (x === undefined || y === undefined) return place;
  return { ...place, ...keptWithin(desk.workAreaAt({ x, y }), { x, y, width, height }) };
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

function overMiddle(what: Rectangle, { width, height }: Size): { x: number; y: number } {
  return {
    x: Math.ceil(what.x + what.width / 2 - width / 2),
    y: Math.ceil(what.y + what.height / 2 - height / 2),
  };
}

function withMargin({ width, height }: Size): Size {
  return { width: width + 2 * WINDOW_BORDER_MARGIN, height: height + 2 * WINDOW_BORDER_MARGIN };
}
