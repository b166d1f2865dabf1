import { expect, test } from "vitest";

import { DropPosition } from "#common/sceneEditing.ts";
import { dropPlace } from "#renderer/ui/dropPlace.ts";

const rows = ["a", "b", "c"].map((id, index) => ({ id, top: 100 + index * 36, height: 36 }));

test.each([
  [60, "a", DropPosition.MORE_RANGE_TOP],
  [80, "a", DropPosition.TOP],
  [110, "a", DropPosition.TOP],
  [120, "a", DropPosition.BOTTOM],
  [150, "b", DropPosition.TOP],
  [220, "c", DropPosition.BOTTOM],
  [239, "c", DropPosition.MORE_RANGE_BOTTOM],
])("let go at %i: %s, %i", (y, overId, position) => {
  expect(dropPlace(rows, y)).toEqual({ overId, position });
});
