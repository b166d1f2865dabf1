import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Point } from "#platform/media/programme/placement.ts";
import type { Meters } from "#platform/media/programme/programme.ts";

type Place = Pick<Meters, "window" | "kind">;

/**
 * Level meters and strip icons in a window's page. `text`: JSON of a list of rectangles, which count
 * from the corner.
 */
export function setMeters(
  mirror: Mirror,
  place: Omit<Meters, "areas">,
  text: string,
  corner: Point = { x: 0, y: 0 },
): void {
  const areas = (JSON.parse(text) as Meters["areas"]).map((area) => ({
    ...area,
    left: area.left + corner.x,
    right: area.right + corner.x,
    top: area.top + corner.y,
    bottom: area.bottom + corner.y,
  }));
  const meters = { ...place, areas };
  mirror.apply({ do: "setMeters", key: keyOf(place), meters });
}

export function endMeters(mirror: Mirror, place: Place): void {
  mirror.apply({ do: "setMeters", key: keyOf(place) });
}

function keyOf({ window, kind }: Place): string {
  return `${window} ${kind}`;
}
