/*
 * Checks the size and smallest size computed for four screens, one per row.
 */
import { expect, test } from "vitest";

import { getMainWindowSize } from "#common/mainWindow.ts";

// At 1440 x 900 both sizes agree: a height of 820 does not exceed 820.
test.each([
  [1920, 1040, [1462, 956, 1440, 900]],
  [1440, 900, [1350, 820, 1350, 820]],
  [1280, 984, [1280, 820, 1280, 820]], // never wider than the screen
  [1024, 768, [1024, 768, 1024, 768]],
])("the workbench on a screen of %i x %i", (width, height, expected) => {
  const size = getMainWindowSize({ width, height });
  expect([size.width, size.height, size.minWidth, size.minHeight]).toEqual(expected);
});
