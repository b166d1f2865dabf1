/*
 * Checks in a real browser page that a height follows the window until it is dragged, and is then
 * kept and stored.
 */
import { expect, test } from "vitest";
import { renderHook } from "vitest-browser-react";
import { page } from "vitest/browser";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useKeptHeight } from "#streaming/app/keptHeight.ts";

test("a part is as high as suits the window, until the host sets its height", async () => {
  const key = StoreKey.LAYOUT_LEFT_TOP_HEIGHT;
  await page.viewport(1000, 800);
  const { result, act } = await renderHook(() => useKeptHeight(key, () => innerHeight / 2));
  await page.viewport(1000, 1000);
  await expect.poll(() => result.current.height).toBe(500);

  // Half of 1000 is 500, and 20 more gives 520. The end is a separate act because onEnd stores the
  // height of the render it came from. Half of 800 would be 400, but the host's 520 stays.
  await act(() => result.current.onMove(20));
  await act(() => result.current.onEnd());
  await page.viewport(1000, 800);
  expect([result.current.height, localStore.get(key)]).toEqual([520, 520]);
});
