import { expect, test } from "vitest";

import { ColourTable } from "#platform/media/engine/filters/colourTable.ts";

test("looks that are switched on change nothing until one is chosen", async () => {
  let changes = 0;
  const table = new ColourTable(() => changes++, true);
  table.update({ is_open_clut: true });
  await expect.poll(() => changes).toBe(1);
  expect(table.isIdle).toBe(true);
  table.update({ is_open_clut: true, clut_id: 2 });
  await expect.poll(() => changes).toBe(2);
  expect(table.isIdle).toBe(false);
  table.close();
});
