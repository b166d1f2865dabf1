import { isEqual } from "lodash-es";

import type { Mirror } from "#platform/media/client/mirror.ts";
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
import type { Running } from "#platform/media/programme/running.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";

/**
 * From now on the source's pictures stay where the host has put the first one, whatever sizes they come in: another
 * camera or file in the place of the old one fills that place, and so does another screen at the next start. With
 * `asSeen` the picture that is there now is in its place, whatever was there before.
 */
export function keepPlace({ mirror, keptPlaces }: Connection, source: Uuid, asSeen = false): void {
  if (keptPlaces.has(source)) return;
  keptPlaces.add(source);
  const seen = asSeen && newSize(mirror.state.programme, mirror.state.running, source);
  if (seen) mirror.apply({ do: "setSource", source, change: { placedFor: seen } });
  const place = (now: Size) => {
    const { programme } = mirror.state;
    const before = programme.sources[source]?.placedFor;
    if (isEqual(before, now)) return;
    const moves = before ? movesOf(programme, source, before, now) : [];
    mirror.apply(...moves, { do: "setSource", source, change: { placedFor: now } });
  };
  const look = ({ programme, running }: Known) => {
    const now = newSize(programme, running, source);
    if (now) queueMicrotask(() => place(now));
  };
  const end = mirror.onChange((state) => {
    if (state.programme.sources[source]) {
      look(state);
      return;
    }
    end();
    keptPlaces.delete(source);
  });
  look(mirror.state);
}

type Known = Mirror["state"];

/** Another one than that for which it was placed. Between two pictures there is none. */
function newSize(programme: Programme, running: Running, source: Uuid): Size | undefined {
  const { width = 0, height = 0 } = running.sources[source] ?? {};
  const now = { width, height };
  return width === 0 || isEqual(programme.sources[source]?.placedFor, now) ? undefined : now;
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
