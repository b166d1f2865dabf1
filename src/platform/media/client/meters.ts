import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Meters } from "#platform/media/programme/programme.ts";

type Place = Pick<Meters, "window" | "kind">;

/** Level meters and strip icons in a window's page. `areas`: JSON text of a list of rectangles. */
export function setMeters(mirror: Mirror, place: Omit<Meters, "areas">, areas: string): void {
  const meters = { ...place, areas: JSON.parse(areas) as Meters["areas"] };
  mirror.apply({ do: "setMeters", key: keyOf(place), meters });
}

export function endMeters(mirror: Mirror, place: Place): void {
  mirror.apply({ do: "setMeters", key: keyOf(place) });
}

function keyOf({ window, kind }: Place): string {
  return `${window} ${kind}`;
}
