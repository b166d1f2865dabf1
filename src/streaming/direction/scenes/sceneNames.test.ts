import { expect, test } from "vitest";

import { nextSceneName } from "#streaming/direction/scenes/sceneNames.ts";

test.each([
  [["讲解"], "新场景"],
  [["新场景"], "新场景1"],
  [["新场景", "新场景2"], "新场景3"],
  [["我的新场景3a", "新场景x"], "新场景4"],
])("after %j comes %s", (names, next) => {
  expect(nextSceneName(names)).toBe(next);
});
