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
/** A page that scrolls can be used at this width and height. */
const LEAST = 300;

export function planPlace(row: WindowRow, data: PageData, desk: Desk): WindowPlace {
  const wished: Bounds = typeof row.size === "function" ? row.size(data, desk) : row.size;
  const least = typeof row.minimum === "function" ? row.minimum(data, desk) : row.minimum;
  const minimum = withMargin(row.shrinks && desk.smallWindows ? SMALL_MINIMUM : (least ?? wished));
  const size = row.pageSize ?? withMargin(wished);
  const { screen } = desk;
  const smallest = row.pageSize ? { width: 0, height: 0 } : minimum;
  const room = row.scrolls ? roomBesidePicture(row, desk) : screen;
  const width = Math.round(
    Math.min(Math.max(size.width, smallest.width), screen.width, room.width),
  );
  const height = Math.round(
    Math.min(Math.max(size.height, smallest.height), screen.height, room.height),
  );
  const place = {
    width,
    height,
    minWidth: Math.min(width, minimum.width),
    minHeight: Math.min(height, minimum.height),
  };
  const { pictures, footer } = desk.places;
  if (row.besidePicture && pictures) {
    const { x: left, y, width: taken } = pictures;
    const lowest = row.scrolls && footer ? footer.y - height : Infinity;
    const beside = { x: left + taken + GAP, y: Math.min(y, lowest) };
    return { ...place, ...keptWithin(desk.workAreaAt(pictures), { ...beside, width, height }) };
  }
  if (row.pageSize) return { ...place, ...overMiddle(desk.workbench ?? desk.screen, place) };
  const { x, y } = wished;
  if (x === undefined || y === undefined) return place;
  return { ...place, ...keptWithin(desk.workAreaAt({ x, y }), { x, y, width, height }) };
}

/** Between which live it is and how to end it, and below another window's head there. */
function roomBesidePicture({ besidePicture }: WindowRow, desk: Desk): Size {
  const { pictures, profile, footer } = desk.places;
  const height = profile && footer ? footer.y - profile.y - profile.height - HEAD.height : Infinity;
  if (!besidePicture || !pictures) return { width: Infinity, height: Math.max(LEAST, height) };
  const area = desk.workAreaAt(pictures);
  const width = area.x + area.width - pictures.x - pictures.width - GAP;
  return { width: Math.max(LEAST, width), height: Math.max(LEAST, height) };
}

/** What a window that opens should leave free. */
export interface Surroundings {
  picture?: Rectangle | undefined;
  /** What the host needs in the workbench while he talks; the last is given up first. */
  needed?: readonly Rectangle[];
  /** Other windows. */
  others?: readonly Rectangle[];
}

/** A window that has no more of it covered can still be read and taken hold of. */
const COVERED = 0.1;
/** A window's head: by so much of it the host takes it forward again. */
const HEAD = { width: 96, height: 48 };

type Leaves = (place: Rectangle, other: Rectangle) => boolean;
const beside: Leaves = (place, other) => coveredShare(place, other) <= COVERED;
const belowHead: Leaves = (place, other) =>
  beside(place, other) || place.y - other.y >= HEAD.height;
const besideTitle: Leaves = (place, other) => {
  const head = { ...other, height: HEAD.height };
  return sharedArea(place, head) <= (other.width - HEAD.width) * HEAD.height;
};

/**
 * What is tried, the best first: how much of the picture may be hidden, and what of other windows. The host is in the
 * middle of his picture: better an edge of that than his face.
 */
const CONCESSIONS: readonly (readonly (readonly [ofPicture: number, leaves: Leaves])[])[] = [
  [
    [COVERED, beside],
    [0.25, beside],
    [COVERED, belowHead],
    [0.25, belowHead],
    [0.25, besideTitle],
    [0.4, beside],
    [0.4, belowHead],
  ],
  [
    [1, beside],
    [1, belowHead],
  ],
];

/**
 * The nearest place to the wished one at which the window hides neither the picture nor what the host needs nor any
 * other window, and none hides it; as far as the area has room. Without a wished place: the area's middle.
 */
export function besideOthers(
  { x, y, width, height }: Size & { x?: number; y?: number },
  { picture, needed = [], others = [] }: Surroundings,
  area: Rectangle,
): { x: number; y: number } {
  const middle = centred({ width, height }, area);
  const wished = { ...middle, x: x ?? middle.x, y: y ?? middle.y };
  const kept = [...needed, ...others];
  // of two that are equally far it is the right one: the host's elements and tools are at the left
  const columns = [...(picture ? [picture] : []), ...kept].flatMap((one) => [
    one.x + one.width + GAP,
    one.x - width - GAP,
  ]);
  const titles = others.map((other) => other.x + HEAD.width);
  const rows = kept.flatMap((one) => [one.y - height - GAP, one.y + one.height + GAP]);
  const heads = others.map((other) => other.y + HEAD.height);
  const places = [wished.x, ...columns, ...titles]
    .flatMap((left) => [wished.y, ...rows, ...heads].map((top) => ({ x: left, y: top })))
    .map((place) => ({ ...wished, ...keptWithin(area, { ...wished, ...place }) }))
    .toSorted((a, b) => stepsBetween(a, wished) - stepsBetween(b, wished));

  for (const concessions of CONCESSIONS)
    for (let free = needed.length; free >= 0; free--)
      for (const [ofPicture, leaves] of concessions) {
        const best = places.find(
          (place) =>
            (!picture || coveredShare(place, picture) <= ofPicture) &&
            needed.slice(0, free).every((one) => !touches(place, one)) &&
            others.every((other) => leaves(place, other)),
        );
        if (best) return { x: best.x, y: best.y };
      }
  return keptWithin(area, wished);
}

const stepsBetween = (a: Rectangle, b: Rectangle) =>
  Math.round(Math.hypot(a.x - b.x, a.y - b.y) / GAP);

/** Buttons and signs are too small for a share of them; an edge without any is no matter. */
function touches(a: Rectangle, b: Rectangle): boolean {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return width > GAP && height > GAP;
}

/** Of the smaller of the two. */
function coveredShare(a: Rectangle, b: Rectangle): number {
  return sharedArea(a, b) / Math.min(a.width * a.height, b.width * b.height);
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
