/*
 * Gives every item outside internal scenes a fitting place when the stream's picture changes
 * between upright and wide. It works in two steps, since sizes of pictures may not be known at the
 * turn: turnScreen either restores an untouched item or marks it with `turned`, and placeTurned
 * later moves the marked ones whose sizes have come. `turned` without `after` means waiting; with
 * `after` it holds the transform that was set, by which the next turn sees whether the host has
 * changed anything. A group is judged and moved as one.
 */
import { isEqual, omit } from "lodash-es";

import { enlargedLimit, enlargedTransform } from "#platform/media/programme/enlarged.ts";
import { type Box, boxOf, fitted, type Size } from "#platform/media/programme/placement.ts";
import {
  Bounds,
  type Item,
  type Programme,
  type Scene,
  type Transform,
  type TurnedPlace,
  type Uuid,
} from "#platform/media/programme/programme.ts";

/**
 * Width and height are picked out because this object is stored in the items as their `screen`.
 */
export function turnScreen(programme: Programme, { width, height }: Size, to: Size): Programme {
  return withItems(programme, (item) => turnItem(item, { width, height }, to));
}

/**
 * An item is untouched if each part still waits or stands exactly where placeTurned put it. Then
 * the transform from before returns and `turned` goes; the factor covers a new resolution, 1080 /
 * 720 = 1.5 for instance. One changed part is enough for the whole group to be placed anew.
 */
function turnItem(item: Item, from: Size, to: Size): Item {
  const isUntouched = partsOf(item).every(
    ({ transform, turned }) => turned && (!turned.after || isEqual(turned.after, transform)),
  );
  const back = wayBack(item, to);
  const { dragLimit } = item;
  return {
    ...withParts(item, ({ turned, ...part }) =>
      isUntouched && turned
        ? { ...part, transform: enlargedTransform(turned.before, to.width / turned.screen.width) }
        : { ...part, turned: { before: part.transform, screen: from, ...(back && { back }) } },
    ),
    ...(dragLimit && {
      dragLimit: enlargedLimit(dragLimit, to.width / from.width, to.height / from.height),
    }),
  };
}

/** By how much what the host has only moved since the last turn must grow to have its old size again. */
function wayBack(item: Item, to: Size): number | undefined {
  // A card of scale 1 that got 0.5625 in the wide picture and was then moved yields 1 / 0.5625 =
  // 1.78 for the same upright width. Parts must agree within one per cent, because a group is
  // enlarged by one factor.
  const [first, ...others] = partsOf(item).map(({ transform, turned }) => {
    if (!turned?.after || !isEqual(sizesOf(transform), sizesOf(turned.after))) return undefined;
    const { before, screen, after } = turned;
    return ((before.scaleX / after.scaleX) * to.width) / screen.width;
  });
  return first && others.every((other) => other && Math.abs(other / first - 1) < 0.01)
    ? first
    : undefined;
}

/**
 * Position and rotation may change without the item counting as resized.
 */
const sizesOf = (transform: Transform) => omit(transform, ["x", "y", "rotation"]);

const isWaiting = ({ turned }: Item): boolean => turned !== undefined && !turned.after;

/** Whether anything waits for its size. */
export function waitsForSizes({ scenes, output }: Programme): boolean {
  return [...scenes, ...(output ? [output] : [])].some(({ items }) =>
    items.some((item) => partsOf(item).some(isWaiting)),
  );
}

/** It gets its place in the turned picture as soon as the engine hears of the turn. */
export const isComing = (item: Item, sizeOf: (source: Uuid) => Size): boolean =>
  isWaiting(partsOf(item)[0] ?? item) && !lacksSize(item, sizeOf);

/** Everything whose size is known by now gets its place in the turned picture. */
export function placeTurned(
  programme: Programme,
  screen: Size,
  sizes: Readonly<Record<Uuid, Size>>,
): Programme {
  // The first waiting part speaks for its group: its screen and `back` hold for all parts. An item
  // that cannot be placed yet is returned as it is and goes on waiting.
  return withItems(programme, (item) => {
    const [first] = partsOf(item).flatMap(({ turned }) => (turned && !turned.after ? turned : []));
    if (!first) return item;
    const move = moveOf(item, first, screen, (source) => sizes[source] ?? none);
    return move
      ? withParts(item, (part) => {
          const after = move(part.transform);
          return {
            ...part,
            transform: after,
            turned: { before: part.transform, screen: first.screen, after },
          };
        })
      : item;
  });
}

const none: Size = { width: 0, height: 0 };

function moveOf(
  item: Item,
  { screen: from, back }: TurnedPlace,
  to: Size,
  sizeOf: (source: Uuid) => Size,
): ((transform: Transform) => Transform) | undefined {
  // Bounds as large as the screen can follow it without the picture's size, so this comes before
  // the check for missing sizes.
  if (!item.members && hasWholeScreen(item.transform, from))
    return (transform) => ({
      ...transform,
      x: (transform.x * to.width) / from.width,
      y: (transform.y * to.height) / from.height,
      boundsWidth: to.width,
      boundsHeight: to.height,
      // the program's own are made for any screen; the host's would be drawn out
      ...(transform.bounds === Bounds.STRETCH && !item.uneditable && { bounds: Bounds.OUTSIDE }),
    });
  if (lacksSize(item, sizeOf)) return undefined;
  const old = boxOf(item, sizeOf);
  if (!old) return undefined;
  // A known way back goes before filling the screen, or a picture that was only moved would lose
  // its old size.
  const place =
    !back && fills(old, from)
      ? fitted(old, { x: 0, y: 0, ...to })
      : inProportion(old, from, to, back);
  const factor = place.width / old.width;
  // All parts are scaled by one factor and shifted by one distance, which keeps their arrangement.
  // Box and transform need not start at the same point: a picture turned by 90 degrees with x 720
  // and its box at 0 goes to 720 * 0.5625 + 437.5 = 842.5, while its box begins at 437.5.
  return (transform) => {
    const larger = enlargedTransform(transform, factor);
    return {
      ...larger,
      x: larger.x + place.x - old.x * factor,
      y: larger.y + place.y - old.y * factor,
    };
  };
}

/**
 * Hidden parts do not hold up the others. Width 0 stands for a size not known yet.
 */
const lacksSize = (item: Item, sizeOf: (source: Uuid) => Size) =>
  partsOf(item).some(({ visible, source }) => visible && sizeOf(source).width === 0);

const hasWholeScreen = ({ bounds, boundsWidth, boundsHeight }: Transform, screen: Size) =>
  bounds !== Bounds.NONE &&
  isNear(boundsWidth, screen.width) &&
  isNear(boundsHeight, screen.height);

/** It is as large as fits in, or covers everything. */
function fills(box: Box, screen: Size): boolean {
  const right = box.x + box.width;
  const bottom = box.y + box.height;
  if (box.x < 2 && box.y < 2 && right > screen.width - 2 && bottom > screen.height - 2) return true;
  const largest = fitted(box, { x: 0, y: 0, ...screen });
  return (["x", "y", "width", "height"] as const).every((side) => isNear(box[side], largest[side]));
}

const isNear = (one: number, other: number) => Math.abs(one - other) < 2;

/** What was seen whole stays so, and what stood at an edge stands there again. */
function inProportion(
  box: Box,
  from: Size,
  to: Size,
  factor = Math.min(to.width / from.width, to.height / from.height),
): Box {
  // Inside the screen, the share of free space before the box is kept: 540 of 540 free points
  // stays at the far edge. Otherwise the middle keeps its share of the screen; this also avoids
  // dividing by zero when the box is as long as the screen.
  const along = (at: number, side: "width" | "height") => {
    const free = from[side] - box[side];
    const length = box[side] * factor;
    const isInside = free > 0 && at >= 0 && at <= free;
    return isInside
      ? (at / free) * (to[side] - length)
      : ((at + box[side] / 2) / from[side]) * to[side] - length / 2;
  };
  return {
    x: along(box.x, "width"),
    y: along(box.y, "height"),
    width: box.width * factor,
    height: box.height * factor,
  };
}

const partsOf = (item: Item): readonly Item[] => item.members ?? [item];

const withParts = (item: Item, change: (part: Item) => Item): Item =>
  item.members ? { ...item, members: item.members.map(change) } : change(item);

/**
 * Scenes and programme stay the same objects when nothing in them changed, which works only if
 * `change` hands back the very item it leaves alone.
 */
function withItems(programme: Programme, change: (item: Item) => Item): Programme {
  const changeScene = (scene: Scene): Scene => {
    if (scene.internal) return scene;
    const items = scene.items.map(change);
    return items.every((item, index) => item === scene.items[index]) ? scene : { ...scene, items };
  };
  const { scenes, output } = programme;
  const [after, shown] = [scenes.map(changeScene), output && changeScene(output)];
  if (shown === output && after.every((scene, index) => scene === scenes[index])) return programme;
  return { ...programme, scenes: after, ...(shown && { output: shown }) };
}
