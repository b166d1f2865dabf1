/*
 * Turns the pointer and the arrow keys into a selection and a list of transform changes; nothing
 * here applies a change or remembers a drag. A press yields the drag's starting point and items,
 * and the caller hands these back for each step. Before a step, the drag is compared with the
 * stage as it is now and may begin anew. The step then moves, turns, resizes or crops, reckoning
 * from the items as they were at the start.
 */
import { isEqual } from "lodash-es";

import { type Handle, handleAt, type Side } from "#platform/media/client/preview/handles.ts";
import { framed, movedBy, transformFor, turnedBy } from "#platform/media/client/preview/reshape.ts";
import { nearest, snapLines, snapOffset } from "#platform/media/client/preview/snap.ts";
import {
  canBeSized,
  type Change,
  frameOf,
  itemAt,
  partsOf,
  seenCenterOf,
  selectedAt,
  selectedItems,
  type Stage,
} from "#platform/media/client/preview/stage.ts";
import {
  type Box,
  boxOf,
  placementOf,
  type Point,
  turned,
} from "#platform/media/programme/placement.ts";
import { type Crop, type Item, itemOf, type Uuid } from "#platform/media/programme/programme.ts";
import { isComing } from "#platform/media/programme/turnedScreen.ts";

/** A drag from its start. Every step is reckoned from here, so that nothing adds up. */
export interface Drag {
  readonly from: Point;
  /** Absent: the items are moved. */
  readonly handle?: Handle;
  /**
   * As they were at the start, with their old transforms. With a handle only the first one counts.
   */
  readonly items: readonly Item[];
}

/** Keys that are held while dragging. */
export interface DragKeys {
  /** Handles cut the picture instead of scaling it. */
  readonly crop: boolean;
  /**
   * Counts only when a single item is resized; a group keeps its proportions regardless.
   */
  readonly freeAspect: boolean;
  /**
   * Also keeps turning from resting at its steps. Cropping does not snap in either case.
   */
  readonly noSnapping: boolean;
}

interface Press {
  /** What is selected from now on. */
  readonly selection: readonly Uuid[];
  readonly drag?: Drag;
}

/** Turning comes to rest at these steps, when it is that near. */
const TURN_STEP = 45;
/**
 * In degrees to both sides: 41 to 49 come to rest at 45, while 50 stays 50.
 */
const TURN_REACH = 4;
/**
 * Keeps a side from reaching zero or turning inside out when its handle is drawn past the opposite
 * one.
 */
const SMALLEST = 4;

/** The left button goes down. */
export function pressAt(point: Point, stage: Stage): Press {
  const selected = selectedItems(stage);
  const selection = selected.map((item) => item.source);
  const [only] = selected;
  // Handles come before items, since they reach beyond the frame and may lie over another item.
  if (only && selected.length === 1 && canBeSized(only)) {
    const frame = frameOf(only, stage);
    const handle = frame && handleAt(point, frame, stage.reach);
    if (handle) return { selection, drag: { from: point, handle, items: selected } };
  }
  // What is selected goes before what lies on top, so a covered item can still be dragged and
  // several stay together. Locked ones remain selected but do not move.
  if (selectedAt(point, stage)) {
    return { selection, drag: { from: point, items: selected.filter((item) => !item.locked) } };
  }
  const item = itemAt(point, stage);
  return item
    ? { selection: [item.source], drag: { from: point, items: [item] } }
    : { selection: [] };
}

/**
 * The drag before its next step. Where something else has changed what is dragged, such as another shape of the
 * stream, it begins anew from here; nothing while that is still looking for its place. `left`: the items as the
 * last step left them.
 */
export function goneOn(
  drag: Drag,
  left: readonly Item[],
  point: Point,
  stage: Stage,
): Drag | undefined {
  const items = itemsNow(drag.items, stage);
  if (items.some((item) => isComing(item, stage.sizeOf))) return undefined;
  // Compared with what the last step left, not with the start, because the drag's own steps have
  // changed the transforms. A removed item makes the lists differ too, and the drag goes on with
  // the rest.
  const isUntouched = isEqual(items.map(placesOf), left.map(placesOf));
  return isUntouched ? drag : { ...drag, from: point, items };
}

const placesOf = (item: Item) => partsOf(item).map(({ transform }) => transform);

/** Those of them that are still there. */
export const itemsNow = (items: readonly Item[], { items: all }: Pick<Stage, "items">): Item[] =>
  items.flatMap(({ source }) => itemOf({ items: all }, source) ?? []);

/** Where the pointer has come to. */
export function dragTo(drag: Drag, point: Point, keys: DragKeys, stage: Stage): Change[] {
  const { handle, from, items } = drag;
  const by = { x: point.x - from.x, y: point.y - from.y };
  if (!handle) return move(items, by, keys, stage);
  const [item] = items;
  if (!item) return [];
  if (handle === "turn") return turn(item, from, point, keys, stage);
  return keys.crop && !item.members
    ? crop(item, handle, by, stage)
    : resize(item, handle, by, keys, stage);
}

/** One step with the arrow keys. */
export function nudge(by: Point, stage: Stage): Change[] {
  const free = selectedItems(stage).filter((item) => !item.locked);
  return free.flatMap((item) => movedBy(item, withinLimit(item, by, stage)));
}

function move(items: readonly Item[], by: Point, keys: DragKeys, stage: Stage): Change[] {
  // Items without a box do not count for snapping, but they still move.
  const boxes = items.flatMap((item) => boxOf(item, stage.sizeOf) ?? []);
  const box = boxes.length > 0 ? around(boxes) : undefined;
  // One offset for the box around all items keeps their distances. The moving items give no lines,
  // or they would cling to their own old places.
  const rest =
    box && !keys.noSnapping
      ? snapOffset(
          { ...box, x: box.x + by.x, y: box.y + by.y },
          snapLines(stage, sourcesOf(items)),
          stage.reach,
        )
      : { x: 0, y: 0 };
  const way = { x: by.x + rest.x, y: by.y + rest.y };
  // The limit comes after snapping, so that a line cannot pull an item out of its area.
  return items.flatMap((item) => movedBy(item, withinLimit(item, way, stage)));
}

/** As far of the way as the item's area allows. */
function withinLimit(item: Item, by: Point, { sizeOf }: Stage): Point {
  const area = item.dragLimit?.area;
  const box = area && boxOf(item, sizeOf);
  if (!box) return by;
  const farthest = {
    x: area.x + area.width - box.x - box.width,
    y: area.y + area.height - box.y - box.height,
  };
  // A box at 300, 200 wide, in an area from 0 to 1000 may go from -300 to 500. If it is larger
  // than the area, the outer maximum wins and its left or upper edges meet.
  return {
    x: Math.max(area.x - box.x, Math.min(by.x, farthest.x)),
    y: Math.max(area.y - box.y, Math.min(by.y, farthest.y)),
  };
}

function turn(item: Item, from: Point, to: Point, keys: DragKeys, stage: Stage): Change[] {
  const frame = frameOf(item, stage);
  if (!frame) return [];
  const center = seenCenterOf(frame);
  const angle = (point: Point) =>
    (Math.atan2(point.y - center.y, point.x - center.x) * 180) / Math.PI;
  // Only the difference of the angles counts, so grabbing the handle off its middle causes no
  // jump. Where atan2 leaps from 180 to -180 the result is off by a full turn, which is a multiple
  // of the step and does no harm.
  const turnedTo = frame.rotation + angle(to) - angle(from);
  const step = Math.round(turnedTo / TURN_STEP) * TURN_STEP;
  const rests = !keys.noSnapping && Math.abs(turnedTo - step) <= TURN_REACH;
  return turnedBy(item, (rests ? step : turnedTo) - frame.rotation, stage);
}

function resize(
  item: Item,
  side: { x: Side; y: Side },
  by: Point,
  keys: DragKeys,
  stage: Stage,
): Change[] {
  const frame = frameOf(item, stage);
  if (!frame) return [];
  // Width and height run along the frame's own directions, so the pointer's way is turned back
  // into them first.
  const way = turned(by, -frame.rotation, { x: 0, y: 0 });
  const { box } = frame;
  // Lines are upright or level, so the edges of a turned frame could not rest on them.
  const lines = !keys.noSnapping && frame.rotation === 0 && snapLines(stage, sourcesOf([item]));
  const edge = {
    x: side.x < 0 ? box.x : box.x + box.width,
    y: side.y < 0 ? box.y : box.y + box.height,
  };
  const rest = (axis: "x" | "y") =>
    lines && side[axis] !== 0 ? nearest([edge[axis] + way[axis]], lines[axis], stage.reach) : 0;
  const size = {
    width: Math.max(SMALLEST, box.width + side.x * (way.x + rest("x"))),
    height: Math.max(SMALLEST, box.height + side.y * (way.y + rest("y"))),
  };
  if (item.members || !keys.freeAspect) {
    const [wide, high] = [size.width / box.width, size.height / box.height];
    // A corner follows the larger factor: 400 by 200 drawn to 500 by 220 becomes 500 by 250. A
    // side handle has only its own axis to go by.
    const factor = side.x === 0 ? high : side.y === 0 ? wide : Math.max(wide, high);
    size.width = box.width * factor;
    size.height = box.height * factor;
  }
  return framed(item, grown(box, size, side), stage);
}

/** The side opposite the handle stays where it is; without one, the middle does. */
function grown(box: Box, { width, height }: Pick<Box, "width" | "height">, side: Point): Box {
  // From 400 to 500 wide, x stays for the right handle, goes back 100 for the left one and 50 for
  // neither.
  return {
    x: box.x + ((box.width - width) * (1 - side.x)) / 2,
    y: box.y + ((box.height - height) * (1 - side.y)) / 2,
    width,
    height,
  };
}

/** The picture keeps its scale and its place; the handle moves only where it ends. */
function crop(item: Item, side: { x: Side; y: Side }, by: Point, stage: Stage): Change[] {
  const { source, transform } = item;
  const placement = placementOf(transform, stage.sizeOf(source));
  if (!placement) return [];
  const { from, to, mirrorX, mirrorY, rotation } = placement;
  const way = turned(by, -rotation, { x: 0, y: 0 });
  const after: Record<keyof Crop, number> = { ...transform.crop };
  const cut = (name: keyof Crop, pixels: number, room: number) => {
    // At least one pixel of the picture is left: with 100 cut off and 800 remaining, the cut ends
    // at 899.
    after[name] = Math.round(Math.min(Math.max(0, after[name] + pixels), after[name] + room - 1));
  };
  if (side.x !== 0) {
    // In a mirrored picture the side seen on the left is the source's right.
    const name = side.x < 0 === !mirrorX ? "left" : "right";
    // From stage pixels to source pixels: 1920 shown 960 wide, with the left handle drawn 50
    // inwards, cuts 100.
    cut(name, (-side.x * way.x * from.width) / to.width, from.width);
  }
  if (side.y !== 0) {
    const name = side.y < 0 === !mirrorY ? "top" : "bottom";
    cut(name, (-side.y * way.y * from.height) / to.height, from.height);
  }
  // The old crop is already taken off `from`, so it is added back before the new one is
  // subtracted.
  const left = {
    width: from.width + transform.crop.left + transform.crop.right - after.left - after.right,
    height: from.height + transform.crop.top + transform.crop.bottom - after.top - after.bottom,
  };
  // Reckoned from the rounded crop, so that the scale stays exactly as it was.
  const size = {
    width: (left.width * to.width) / from.width,
    height: (left.height * to.height) / from.height,
  };
  const change = transformFor(transform, left, grown(to, size, side));
  return [{ source, transform: { ...change, crop: after } }];
}

function sourcesOf(items: readonly Item[]): Set<Uuid> {
  // A group counts with its members, so neither gives lines to itself.
  return new Set(items.flatMap((item) => [item, ...partsOf(item)]).map((item) => item.source));
}

function around(boxes: readonly Box[]): Box {
  // Needs at least one box; with none the minimum would be Infinity.
  const x = Math.min(...boxes.map((box) => box.x));
  const y = Math.min(...boxes.map((box) => box.y));
  return {
    x,
    y,
    width: Math.max(...boxes.map((box) => box.x + box.width)) - x,
    height: Math.max(...boxes.map((box) => box.y + box.height)) - y,
  };
}
