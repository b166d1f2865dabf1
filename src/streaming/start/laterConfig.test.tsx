/*
 * Checks that two answers of initRequest are kept although its other calls fail.
 */
import { expect, test, vi } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { localStore } from "#renderer/base/stores.ts";
import { commodityPages } from "#streaming/direction/goods/commodityWindows.ts";
import { initRequest } from "#streaming/start/laterConfig.ts";

test("a crashed page comes back and goods are at hand, whatever else the service does not tell", async () => {
  // every call that is not answered here fails
  const crashes = { isCrashReloadPage: "true" };
  // The service's text "true" has to arrive in the store as the boolean true.
  vi.spyOn(liveConfigApi, "fetchStartupConfig").mockResolvedValue(crashes);
  // Only downgradeUrl is given, the address that is read while enableNewCommodityList is off.
  const pages = { "commodity-list": { downgradeUrl: "https://a/b?c" } };
  vi.spyOn(liveConfigApi, "fetchCommodityListConfig").mockResolvedValue(pages);
  initRequest();
  await expect.poll(() => localStore.get(StoreKey.IS_CRASH_RELOAD_PAGE)).toBe(true);
  expect(commodityPages.commodityListUrl).toBe("https://a/b?c");
});
