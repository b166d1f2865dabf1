import {
  centerOf,
  type Change,
  frameOf,
  partsOf,
  seenCenterOf,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import {
  type Box,
  boxOf,
  placementOf,
  type Point,
  type Size,
  turned,
} from "#platform/media/programme/placement.ts";
import {
  type Alignment,
  Bounds,
  type Item,
  type Transform,
} from "#platform/media/programme/programme.ts";

/** Changes of place, size and direction that hold for single items and whole groups alike. */
type Sizes = Pick<Stage, "sizeOf">;

export function movedBy(item: Item, by: Point): Change[] {
  return partsOf(item).map(({ source, transform }) => ({
    source,
    transform: { x: transform.x + by.x, y: transform.y + by.y },
  }));
}

/** Turned around the middle of what is seen. */
export function turnedBy(item: Item, degrees: number, sizes: Sizes): Change[] {
  const frame = frameOf(item, sizes);
  if (!frame) return [];
  const center = seenCenterOf(frame);
  return partsOf(item).map(({ source, transform }) => ({
    source,
    transform: {
      ...turned(transform, degrees, center),
      rotation: (transform.rotation + degrees) % 360,
    },
  }));
}

/** Mirrored in place. */
export function mirrored(item: Item, axis: "x" | "y", sizes: Sizes): Change[] {
  const box = boxOf(item, sizes.sizeOf);
  if (!box) return [];
  const middle = centerOf(box)[axis];
  const scale = axis === "x" ? "scaleX" : "scaleY";
  return partsOf(item).flatMap((part) => {
    const { source, transform } = part;
    const own = { [scale]: -transform[scale] };
    if (!item.members) return [{ source, transform: own }];
    // the alignment point is now the mirror picture of the one on the opposite side
    const frame = frameOf(part, sizes);
    if (!frame) return [];
    const { column, row } = columnAndRow(transform.alignment);
    const opposite = axis === "x" ? { column: 1 - column, row } : { column, row: 1 - row };
    const point = turned(pointIn(frame.box, opposite), transform.rotation, transform);
    return [
      {
        source,
        transform: {
          ...own,
          ...point,
          [axis]: 2 * middle - point[axis],
          rotation: -transform.rotation,
        },
      },
    ];
  });
}

/**
 * The item's frame becomes that box, which is upright in the frame's own directions. Members of a
 * group may be turned, so a group keeps its proportions: its width counts.
 */
export function framed(item: Item, box: Box, sizes: Sizes): Change[] {
  const before = frameOf(item, sizes)?.box;
  if (!before) return [];
  if (!item.members) {
    const picture = placementOf(item.transform, sizes.sizeOf(item.source))?.from;
    if (!picture) return [];
    return [{ source: item.source, transform: transformFor(item.transform, picture, box) }];
  }
  const factor = box.width / before.width;
  return item.members.map(({ source, transform }) => ({
    source,
    transform: {
      x: box.x + (transform.x - before.x) * factor,
      y: box.y + (transform.y - before.y) * factor,
      scaleX: transform.scaleX * factor,
      scaleY: transform.scaleY * factor,
      boundsWidth: transform.boundsWidth * factor,
      boundsHeight: transform.boundsHeight * factor,
    },
  }));
}

/** `picture`: the size of what is left of the source's picture after cropping. */
export function transformFor(transform: Transform, picture: Size, box: Box): Partial<Transform> {
  const point = pointIn(box, columnAndRow(transform.alignment));
  const place = turned(point, transform.rotation, transform);
  if (transform.bounds !== Bounds.NONE) {
    return { ...place, boundsWidth: box.width, boundsHeight: box.height };
  }
  return {
    ...place,
    scaleX: (Math.sign(transform.scaleX) || 1) * (box.width / picture.width),
    scaleY: (Math.sign(transform.scaleY) || 1) * (box.height / picture.height),
  };
}

/** 0 left or top, 0.5 middle, 1 right or bottom. */
export function columnAndRow(alignment: Alignment): { column: number; row: number } {
  return { column: (alignment % 3) / 2, row: Math.floor(alignment / 3) / 2 };
}

export function pointIn(box: Box, { column, row }: { column: number; row: number }): Point {
  return { x: box.x + box.width * column, y: box.y + box.height * row };
}
