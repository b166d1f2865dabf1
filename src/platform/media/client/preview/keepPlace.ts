import type { Connection } from "#platform/media/client/nativeObject.ts";
import { transformFor } from "#platform/media/client/preview/reshape.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import { fitted, type Box, placementOf, type Size } from "#platform/media/programme/placement.ts";
import {
  Bounds,
  type Crop,
  itemOf,
  plainTransform,
  type Programme,
  type Transform,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";

/**
 * From now on the source's pictures stay where the host has put the first one, whatever sizes they come
 * in: another camera or file in the place of the old one fills that place.
 */
export function keepPlace({ mirror, keptPlaces }: Connection, source: Uuid): void {
  if (keptPlaces.has(source)) return;
  keptPlaces.add(source);
  let size: Size = mirror.state.running.sources[source] ?? { width: 0, height: 0 };
  const end = mirror.onChange(({ programme, running }) => {
    if (!programme.sources[source]) {
      end();
      keptPlaces.delete(source);
      return;
    }
    const now = running.sources[source];
    // between two pictures there is none
    if (!now?.width || (now.width === size.width && now.height === size.height)) return;
    const before = size;
    size = now;
    if (before.width > 0)
      queueMicrotask(() => {
        const moves = movesOf(mirror.state.programme, source, before, now);
        if (moves.length > 0) mirror.apply(...moves);
      });
  });
}

/** In every scene that shows it, the viewers' own in director mode too. */
function movesOf(programme: Programme, source: Uuid, before: Size, after: Size): Command[] {
  const { scenes, output, stream } = programme;
  return [...scenes, ...(output ? [output] : [])].flatMap((scene): Command[] => {
    const item = itemOf(scene, source);
    if (!item) return [];
    const transform = inOldPlace(item.transform, { before, after, screen: streamFormat(stream) });
    return [{ do: "setTransform", scene: scene.uuid, source, transform }];
  });
}

/** As large as the old picture's place allows, in its middle. One that was fitted to the screen has all of it. */
function inOldPlace(
  transform: Transform,
  { before, after, screen }: { before: Size; after: Size; screen: Size },
): Partial<Transform> {
  const old = placementOf(transform, before);
  const factor = after.width / before.width;
  const isSameShape = Math.abs(before.height * factor - after.height) < 2;
  // what was cut off another picture says nothing of this one
  const crop = isSameShape ? scaled(transform.crop, factor) : plainTransform.crop;
  if (!old || transform.bounds !== Bounds.NONE) return { crop };
  const picture = {
    width: after.width - crop.left - crop.right,
    height: after.height - crop.top - crop.bottom,
  };
  const whole = { x: 0, y: 0, width: screen.width, height: screen.height };
  const wasFitted = transform.rotation === 0 && isNear(old.frame, fitted(old.from, whole));
  // of the same shape it may be stretched as the host has stretched the old one
  const place = isSameShape ? old.frame : fitted(picture, wasFitted ? whole : old.frame);
  return { crop, ...transformFor(transform, picture, place) };
}

const scaled = ({ left, top, right, bottom }: Crop, factor: number): Crop => ({
  left: Math.round(left * factor),
  top: Math.round(top * factor),
  right: Math.round(right * factor),
  bottom: Math.round(bottom * factor),
});

const isNear = (one: Box, other: Box): boolean =>
  (["x", "y", "width", "height"] as const).every((side) => Math.abs(one[side] - other[side]) < 2);
