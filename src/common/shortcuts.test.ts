/*
 * Checks how a host's bindings are merged with the default table.
 */
import { expect, test } from "vitest";

import { effectiveShortcuts } from "#common/shortcuts.ts";

test("the host's own keys replace the default ones, an empty one takes the key away", () => {
  // The key is the action's value, "sliderPerv", not its member name sliderPrev.
  const shortcuts = effectiveShortcuts({ sliderPerv: "f7", deleteSource: "", unknown: "a" });
  expect(shortcuts.sliderPerv.shortcut).toBe("f7");
  expect(shortcuts.deleteSource.shortcut).toBe("");
  expect(shortcuts.selectScene3.shortcut).toBe("ctrl+3");
  // `unknown` adds no entry.
  expect(Object.keys(shortcuts)).toHaveLength(25);
});
