import { expect, test } from "vitest";

import { placeFurther, placeOfSame } from "#platform/media/engine/sources/places.ts";

test.each([
  [0, 1, false, 1],
  [2, 1, false, undefined],
  [2, 1, true, 0],
  [0, -1, false, 0],
  [0, -1, true, 2],
])("from %i by %i, looping %s: %s", (from, by, loops, place) => {
  expect(placeFurther(["a", "b", "c"], from, by, loops)).toBe(place);
});

test.each([
  [["a", "b", "c"], ["a", "b"], 1, 1],
  [["c", "a", "b"], ["a", "b"], 1, 2],
  [["a", "a", "b"], ["a", "a"], 1, 1],
  [["a", "c"], ["a", "b"], 1, undefined],
  [["a"], [], 0, undefined],
])("in %j stands what stood in %j at %i: %s", (files, before, place, found) => {
  expect(placeOfSame(files, before, place)).toBe(found);
});
