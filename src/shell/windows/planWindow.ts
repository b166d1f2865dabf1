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

/** A window that has no more of it covered can still be read and taken hold of. */
const COVERED = 0.1;
/** The host is in the middle of his picture: where there is no room beside it, better an edge of that than his face. */
const COVERED_PICTURE = 0.25;
/** By so much a window's head is seen above another one. */
const HEAD = 48;

/**
 * The nearest place at the left or right, above or below the wished one at which it hides neither the picture nor
 * any of the others, and none hides it. Where there is no room it lies over another one whose head stays free, and
 * over the picture only when there is none beside that either: no corner of the screen is worth the way. Without a
 * wished place: the area's middle.
 */
export function besideOthers(
  { x, y, width, height }: Size & { x?: number; y?: number },
  others: readonly Rectangle[],
  area: Rectangle,
  picture?: Rectangle,
): { x: number; y: number } {
  const middle = centred({ width, height }, area);
  const wished = { ...middle, x: x ?? middle.x, y: y ?? middle.y };
  const stepsTo = (place: Rectangle) => Math.round(distance(place, wished) / GAP);
  const nearest = (
    moves: readonly { x?: number; y?: number }[],
    isGood: (place: Rectangle) => boolean,
  ) =>
    [{}, ...moves]
      .map((move) => ({ ...wished, ...keptWithin(area, { ...wished, ...move }) }))
      .toSorted((a, b) => stepsTo(a) - stepsTo(b))
      .find(isGood);
  // of two that are equally far it is the right one: the host's elements and tools are at the left
  const columnsBeside = (one: Rectangle) => [
    { x: one.x + one.width + GAP },
    { x: one.x - width - GAP },
  ];
  // above and below the picture are the buttons with which he goes on the air
  const columns = picture ? columnsBeside(picture) : [];
  const beside = [
    ...columns,
    ...others.flatMap((one) => [
      ...columnsBeside(one),
      { y: one.y - height - GAP },
      { y: one.y + one.height + GAP },
    ]),
  ];
  const stepped = [{}, ...columns].flatMap((column) =>
    others.map((other) => ({ ...column, y: other.y + HEAD })),
  );
  const leavesPicture = (place: Rectangle, most = COVERED_PICTURE) =>
    !picture || coveredShare(place, picture) <= most;
  const leavesOthers = (place: Rectangle) => others.every((other) => leaves(place, other));
  const leavesHeads = (place: Rectangle) =>
    others.every((other) => leaves(place, other) || place.y - other.y >= HEAD);
  const best =
    nearest(beside, (place) => leavesPicture(place, COVERED) && leavesOthers(place)) ??
    nearest(beside, (place) => leavesPicture(place) && leavesOthers(place)) ??
    nearest(stepped, (place) => leavesPicture(place) && leavesHeads(place)) ??
    nearest(beside, leavesOthers) ??
    nearest(stepped, leavesHeads);
  return keptWithin(area, best ?? wished);
}

/**
 * What the host changes in a window he sees in the picture: the nearest place that leaves it free, then the
 * others, as far as the area has room.
 */
export function besidePicture(
  wished: Rectangle,
  picture: Rectangle,
  others: readonly Rectangle[],
  area: Rectangle,
): { x: number; y: number } {
  const { width, height } = wished;
  const all = [picture, ...others];
  const columns = all.flatMap(({ x, width: taken }) => [x - width - GAP, x + taken + GAP]);
  const rows = all.flatMap(({ y, height: taken }) => [y - height - GAP, y + taken + GAP]);
  const places = [wished.x, ...columns]
    .flatMap((x) => [wished.y, ...rows].map((y) => keptWithin(area, { ...wished, x, y })))
    .map((place) => {
      const there = { ...wished, ...place };
      const hidden = others.reduce((sum, other) => sum + hides(there, other), 0);
      return {
        place,
        hidden: hides(there, picture) * all.length + hidden,
        way: distance(there, wished),
      };
    })
    .toSorted((a, b) => a.hidden - b.hidden || a.way - b.way);
  return places[0]!.place;
}

const hides = (place: Rectangle, other: Rectangle) =>
  Math.max(0, coveredShare(place, other) - COVERED);

const leaves = (place: Rectangle, other: Rectangle) => coveredShare(place, other) <= COVERED;

/** Of the smaller of the two. */
function coveredShare(a: Rectangle, b: Rectangle): number {
  return sharedArea(a, b) / Math.min(a.width * a.height, b.width * b.height);
}

const distance = (a: Rectangle, b: Rectangle) => Math.hypot(a.x - b.x, a.y - b.y);

function overMiddle(what: Rectangle, { width, height }: Size): { x: number; y: number } {
  return {
    x: Math.ceil(what.x + what.width / 2 - width / 2),
    y: Math.ceil(what.y + what.height / 2 - height / 2),
  };
}

function withMargin({ width, height }: Size): Size {
  return { width: width + 2 * WINDOW_BORDER_MARGIN, height: height + 2 * WINDOW_BORDER_MARGIN };
}
