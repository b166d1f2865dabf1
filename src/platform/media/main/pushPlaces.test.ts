import { expect, test } from "vitest";

import { movedTo, placedAt, type PushPlaces, refusedAt } from "#platform/media/main/pushPlaces.ts";

type Happening = "refused" | "taken" | `to ${string}`;

function after(places: PushPlaces, happening: Happening): PushPlaces {
  if (happening === "refused") return refusedAt(places);
  if (happening === "taken") return placedAt(places.address);
  return movedTo(places, happening.slice(3));
}

test.each<[string, Happening[], string]>([
  ["a push stays where it is taken", ["to new", "taken", "refused", "refused", "refused"], "new"],
  ["a place that was just left may need a moment", ["to new", "refused", "refused"], "new"],
  ["who is not taken there goes back", ["to new", "refused", "refused", "refused"], "old"],
  ["and tries both as long as neither takes him", ["to new", ...six()], "new"],
  ["connected anew where it is there is no other", ["to old", ...six()], "old"],
  ["of two new places the later one counts", ["to new", "to newer"], "newer"],
])("%s", (_, happenings, address) => {
  expect(happenings.reduce(after, placedAt("old")).address).toBe(address);
});

function six(): Happening[] {
  return Array.from({ length: 6 }, () => "refused");
}
