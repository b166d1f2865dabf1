import type { Frame } from "#platform/media/client/preview/stage.ts";
import { type Point, turned } from "#platform/media/programme/placement.ts";

/**
 * The handles of a selected item: eight on its frame that scale or crop it, one above it that turns
 * it. -1 is the left or upper side, 1 the right or lower one, 0 the middle.
 */
export type Side = -1 | 0 | 1;
export type Handle = { readonly x: Side; readonly y: Side } | "turn";

const sides = [-1, 0, 1] as const;
const onFrame: readonly Handle[] = sides.flatMap((y) =>
  sides.flatMap((x) => (x === 0 && y === 0 ? [] : [{ x, y }])),
);
/** How far above the frame the turning handle stands, in reaches. */
const TURN_DISTANCE = 3;

interface PlacedHandle {
  readonly handle: Handle;
  readonly at: Point;
}

export function handlesOf(frame: Frame, reach: number): PlacedHandle[] {
  const { box, rotation, pivot } = frame;
  return [...onFrame, "turn" as const].map((handle) => {
    const { x, y } = handle === "turn" ? { x: 0, y: -1 } : handle;
    const point = {
      x: box.x + (box.width * (x + 1)) / 2,
      y: box.y + (box.height * (y + 1)) / 2 - (handle === "turn" ? TURN_DISTANCE * reach : 0),
    };
    return { handle, at: turned(point, rotation, pivot) };
  });
}

export function handleAt(point: Point, frame: Frame, reach: number): Handle | undefined {
  const distance = ({ at }: PlacedHandle) => Math.hypot(at.x - point.x, at.y - point.y);
  const [nearest] = handlesOf(frame, reach).toSorted((a, b) => distance(a) - distance(b));
  return nearest && distance(nearest) <= reach ? nearest.handle : undefined;
}
