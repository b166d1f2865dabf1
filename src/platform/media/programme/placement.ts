import {
  type Alignment,
  Bounds,
  type Crop,
  type Item,
  type Transform,
} from "#platform/media/programme/programme.ts";

/**
 * Where a picture lands on the base picture. The engine draws by it and the preview's mouse rules
 * find their handles by it, so both always agree.
 */
export interface Placement {
  /** The part of the source's picture that is shown, in its own pixels. */
  readonly from: Box;
  /** Where that part is drawn, before it is turned. */
  readonly to: Box;
  /** What a host sees as the item's frame, before it is turned: its bounds, or `to` without any. */
  readonly frame: Box;
  readonly mirrorX: boolean;
  readonly mirrorY: boolean;
  /** Degrees clockwise around the pivot. */
  readonly rotation: number;
  readonly pivot: Point;
}

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Nothing while the picture has no size yet or is cropped away. */
export function placementOf(transform: Transform, picture: Size): Placement | undefined {
  const from = cropped(picture, transform.crop);
  if (from.width <= 0 || from.height <= 0) return undefined;
  const { x, y, bounds } = transform;
  const size = sizeIn(transform, from);
  const outer =
    bounds === Bounds.NONE
      ? size
      : { width: transform.boundsWidth, height: transform.boundsHeight };
  const frame = aligned(transform.alignment, outer, { x, y, width: 0, height: 0 });
  return {
    from,
    to: bounds === Bounds.NONE ? frame : aligned(transform.boundsAlignment, size, frame),
    frame,
    mirrorX: transform.scaleX < 0,
    mirrorY: transform.scaleY < 0,
    rotation: transform.rotation,
    pivot: { x, y },
  };
}

/** The frame's corners on the base picture, turned: top left, top right, bottom right, bottom left. */
export function cornersOf({ frame, rotation, pivot }: Placement): [Point, Point, Point, Point] {
  const right = frame.x + frame.width;
  const bottom = frame.y + frame.height;
  return [
    turned({ x: frame.x, y: frame.y }, rotation, pivot),
    turned({ x: right, y: frame.y }, rotation, pivot),
    turned({ x: right, y: bottom }, rotation, pivot),
    turned({ x: frame.x, y: bottom }, rotation, pivot),
  ];
}

export function turned(point: Point, degrees: number, pivot: Point): Point {
  if (degrees % 360 === 0) return point;
  const angle = (degrees * Math.PI) / 180;
  const [dx, dy] = [point.x - pivot.x, point.y - pivot.y];
  return {
    x: pivot.x + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: pivot.y + dx * Math.sin(angle) + dy * Math.cos(angle),
  };
}

/** The upright box around an item, a group's members included; nothing while nothing has a size. */
export function boxOf(item: Item, sizeOf: (source: string) => Size): Box | undefined {
  const corners = (item.members ?? [item]).flatMap((part) => {
    const placement = placementOf(part.transform, sizeOf(part.source));
    return placement ? cornersOf(placement) : [];
  });
  if (corners.length === 0) return undefined;
  const x = Math.min(...corners.map((corner) => corner.x));
  const y = Math.min(...corners.map((corner) => corner.y));
  return {
    x,
    y,
    width: Math.max(...corners.map((corner) => corner.x)) - x,
    height: Math.max(...corners.map((corner) => corner.y)) - y,
  };
}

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

/**
 * In which size a picture goes into a place: pictures have even sizes. What was composed for the place goes as it
 * is; fitted in once more, a narrow one would lose some lines.
 */
export function sentSize(picture: Size, place: Size): Size {
  const isMadeForIt =
    Math.abs(picture.width - place.width) < 2 && Math.abs(picture.height - place.height) < 2;
  const scale = isMadeForIt ? 1 : fitted(picture, { x: 0, y: 0, ...place }).scale;
  const even = (value: number) => Math.max(2, 2 * Math.round((value * scale) / 2));
  return { width: even(picture.width), height: even(picture.height) };
}

function cropped(picture: Size, crop: Crop): Box {
  return {
    x: crop.left,
    y: crop.top,
    width: picture.width - crop.left - crop.right,
    height: picture.height - crop.top - crop.bottom,
  };
}

function sizeIn(transform: Transform, picture: Size): Size {
  const { bounds, boundsWidth, boundsHeight } = transform;
  const own = {
    width: picture.width * Math.abs(transform.scaleX),
    height: picture.height * Math.abs(transform.scaleY),
  };
  if (bounds === Bounds.NONE) return own;
  if (bounds === Bounds.STRETCH) return { width: boundsWidth, height: boundsHeight };
  const [toWidth, toHeight] = [boundsWidth / picture.width, boundsHeight / picture.height];
  const factor = {
    [Bounds.INSIDE]: Math.min(toWidth, toHeight),
    [Bounds.OUTSIDE]: Math.max(toWidth, toHeight),
    [Bounds.TO_WIDTH]: toWidth,
    [Bounds.TO_HEIGHT]: toHeight,
    [Bounds.AT_MOST]: Math.min(toWidth, toHeight, 1),
  }[bounds];
  return { width: picture.width * factor, height: picture.height * factor };
}

/** A box of that size whose alignment point lies on the same point of the outer box. */
function aligned(alignment: Alignment, size: Size, outer: Box): Box {
  const column = (alignment % 3) / 2;
  const row = Math.floor(alignment / 3) / 2;
  return {
    x: outer.x + (outer.width - size.width) * column,
    y: outer.y + (outer.height - size.height) * row,
    ...size,
  };
}
