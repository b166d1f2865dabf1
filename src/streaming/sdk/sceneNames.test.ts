/*
 * Tables of names check that a new scene goes one above the highest number in use, and that a copy
 * counts on to the first free one.
 */
import { expect, test } from "vitest";

import { nameOfCopy, nextSceneName } from "#streaming/sdk/sceneNames.ts";

test.each([
  [["讲解"], "新场景"],
  [["新场景"], "新场景1"],
  [["新场景", "新场景2"], "新场景3"],
  [["我的新场景3a", "新场景x"], "新场景4"],
])("after %j comes %s", (names, next) => {
  expect(nextSceneName(names)).toBe(next);
});

// "2026" has no character before its figures that is not one, so it counts whole as the stem and
// gets "2" appended.
test.each([
  ["讲解", [], "讲解2"],
  ["讲解", ["讲解2"], "讲解3"],
  ["讲解2", ["讲解", "讲解3"], "讲解4"],
  ["2026", [], "20262"],
])("the copy of %s beside %j is %s", (name, others, copy) => {
  expect(nameOfCopy(name, [name, ...others])).toBe(copy);
});
