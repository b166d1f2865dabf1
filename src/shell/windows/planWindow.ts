import { type Size, WINDOW_BORDER_MARGIN } from "#common/mainWindow.ts";
import type { Rectangle } from "#platform/desktop/main/contract.ts";
import { centred, keptWithin, sharedArea } from "#platform/desktop/main/rectangles.ts";
import type { Bounds, Desk, PageData, WindowRow } from "#shell/windows/windowTable.ts";

/** Where and how large a window of that row opens. */
export interface WindowPlace extends Size {
  minWidth: number;
  minHeight: number;
  x?: number;
  y?: number;
}

/** Between windows that stand beside each other. */
const GAP = 12;
const SMALL_MINIMUM = { width: 350, height: 300 };

export function planPlace(row: WindowRow, data: PageData, desk: Desk): WindowPlace {
  const wished: Bounds = typeof row.size === "function" ? row.size(data, desk) : row.size;
  const least = typeof row.minimum === "function" ? row.minimum(data, desk) : row.minimum;
  const minimum = withMargin(row.shrinks && desk.smallWindows ? SMALL_MINIMUM : (least ?? wished));
  const size = row.pageSize ?? withMargin(wished);
  const { screen } = desk;
  const smallest = row.pageSize ? { width: 0, height: 0 } : minimum;
  const width = Math.round(Math.min(Math.max(size.width, smallest.width), screen.width));
  const height = Math.round(Math.min(Math.max(size.height, smallest.height), screen.height));
  const place = {
    width,
    height,
    minWidth: Math.min(width, minimum.width),
    minHeight: Math.min(height, minimum.height),
  };
  if (row.besidePicture && desk.picture) {
    const { x: left, y, width: taken } = desk.picture;
    const beside = { x: left + taken + GAP, y };
    return { ...place, ...keptWithin(desk.workAreaAt(desk.picture), { ...beside, width, height }) };
  }
  if (row.pageSize) return { ...place, ...overMiddle(desk.workbench ?? desk.screen, place) };
  const { x, y } = wished;
  if (x === undefined || y === undefined) return place;
  return { ...place, ...keptWithin(desk.workAreaAt({ x, y }), { x, y, width, height }) };
}

/** A window that has less of it covered can still be read and taken hold of. */
const COVERED = 0.25;

/**
 * The place nearest to the wished one at which it hides none of the others and none hides it; where
 * there is no room left, the one that hides least. Without a wished place: the area's middle.
 */
export function besideOthers(
  { x, y, width, height }: Size & { x?: number; y?: number },
  others: readonly Rectangle[],
  area: Rectangle,
): { x: number; y: number } {
  const middle = centred({ width, height }, area);
  const wished = { ...middle, x: x ?? middle.x, y: y ?? middle.y };
  const columns = others.flatMap((other) => [other.x - width - GAP, other.x + other.width + GAP]);
  const rows = others.flatMap((other) => [other.y - height - GAP, other.y + other.height + GAP]);
  const places = [wished.x, ...columns].flatMap((left) =>
    [wished.y, ...rows].map((top) => {
      const place = { x: left, y: top, width, height };
      return { ...place, ...keptWithin(area, place) };
    }),
  );
  const hidden = (place: Rectangle) => {
    const shares = others.map(
      (other) => sharedArea(place, other) / Math.min(width * height, other.width * other.height),
    );
    const most = Math.max(0, ...shares);
    return most <= COVERED ? 0 : most;
  };
  const away = (place: Rectangle) => Math.hypot(place.x - wished.x, place.y - wished.y);
  const [best = wished] = places.toSorted((a, b) => hidden(a) - hidden(b) || away(a) - away(b));
  return { x: best.x, y: best.y };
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
