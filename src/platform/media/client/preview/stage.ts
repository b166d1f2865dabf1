import {
  type Box,
  boxOf,
  placementOf,
  type Point,
  type Size,
  turned,
} from "#platform/media/programme/placement.ts";
import type { Item, Transform, Uuid } from "#platform/media/programme/programme.ts";

/**
 * What the preview's mouse works on: the items of the edited scene. All points and lengths here and
 * in the rules beside this file are pixels of the base picture.
 */
export interface Stage extends Size {
  readonly items: readonly Item[];
  /** 0 by 0 until the source has a picture. */
  readonly sizeOf: (source: Uuid) => Size;
  /** Nobody sees it, although it is visible: the mouse takes what lies beneath. */
  readonly isCleared: (source: Uuid) => boolean;
  /** How near the pointer must come to a handle or a snapping line. */
  readonly reach: number;
}

/** What the mouse does to one source. */
export interface Change {
  readonly source: Uuid;
  readonly transform: Partial<Transform>;
}

/** An item's outline: a box, turned around a point. */
export interface Frame {
  readonly box: Box;
  readonly rotation: number;
  readonly pivot: Point;
}

/** A group's outline is the upright box around its members. */
export function frameOf(item: Item, { sizeOf }: Pick<Stage, "sizeOf">): Frame | undefined {
  if (item.members) {
    const box = boxOf(item, sizeOf);
    return box && { box, rotation: 0, pivot: centerOf(box) };
  }
  const placement = placementOf(item.transform, sizeOf(item.source));
  return placement && { ...placement, box: placement.frame };
}

/** The parts that move with an item. */
export function partsOf(item: Item): readonly Item[] {
  return item.members ?? [item];
}

/** The point in the frame's own directions, in which its box is upright. */
function intoFrame(point: Point, { rotation, pivot }: Frame): Point {
  return turned(point, -rotation, pivot);
}

export function centerOf(box: Box): Point {
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** The picture's centre where it is seen. */
export function seenCenterOf({ box, rotation, pivot }: Frame): Point {
  return turned(centerOf(box), rotation, pivot);
}

function covers(item: Item, point: Point, stage: Stage): boolean {
  return partsOf(item).some((part) => {
    const frame = frameOf(part, stage);
    if (!frame || !part.visible || stage.isCleared(part.source)) return false;
    const { x, y } = intoFrame(point, frame);
    const { box } = frame;
    return x >= box.x && y >= box.y && x < box.x + box.width && y < box.y + box.height;
  });
}

/**
 * The top item under the point that may be taken by the mouse. A group is taken as a whole, unless
 * one of its members is selected: then the host works inside the group.
 */
export function itemAt(point: Point, stage: Stage): Item | undefined {
  const canBeTaken = (item: Item) => item.visible && !item.locked && covers(item, point, stage);
  const item = stage.items.find(canBeTaken);
  return item?.members?.some((member) => member.selected) ? item.members.find(canBeTaken) : item;
}

/** The selected items; a selected group stands for its members. */
export function selectedItems({ items }: Pick<Stage, "items">): Item[] {
  return items.flatMap((item) =>
    item.selected ? [item] : (item.members ?? []).filter((member) => member.selected),
  );
}

/** The selected item whose picture lies under the point, and may be dragged. */
export function selectedAt(point: Point, stage: Stage): Item | undefined {
  return selectedItems(stage).find(
    (item) => item.visible && !item.locked && covers(item, point, stage),
  );
}

/** Only then it has handles. */
export function canBeSized({ visible, locked, dragLimit }: Item): boolean {
  return visible && !locked && (dragLimit?.scalable ?? true);
}
