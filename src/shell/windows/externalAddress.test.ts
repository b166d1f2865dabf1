/*
 * Runs `openExternalUrl` with the commands `true` and `false` as browsers, which exit at once with
 * 0 and 1. The `file:` address warns even with the good one, because it is refused before anything
 * is opened.
 */
import { afterEach, expect, test, vi } from "vitest";

import { openExternalUrl } from "#shell/windows/externalAddress.ts";

afterEach(() => vi.unstubAllEnvs());

test.each([
  ["true", "https://example.org/", 0],
  ["false", "https://example.org/", 1], // it does not start
  ["true", "file:///bin/sh", 1],
])("with the browser %j and %j the host is warned %i times", async (browser, address, times) => {
  for (const name of ["DISPLAY", "WAYLAND_DISPLAY"]) vi.stubEnv(name, undefined); // the system's own is not asked then
  vi.stubEnv("BROWSER", browser);
  const warn = vi.fn();
  await openExternalUrl({ sendEvent: vi.fn(), warn }, address);
  expect(warn).toHaveBeenCalledTimes(times);
});
