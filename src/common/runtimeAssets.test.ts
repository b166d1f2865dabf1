/*
 * Checks where addresses land in the download folder, and which are refused.
 */
import { expect, test } from "vitest";

import { assetPath } from "#common/runtimeAssets.ts";

// URL parsing resolves "%2e%2e" for https, but leaves ".." in a data address.
test.each([
  ["https://cdn.test/effects/snow.zip?v=2", "/home/downloads/effects/snow.zip"],
  ["https://cdn.test/../%2e%2e/etc/passwd", "/home/downloads/etc/passwd"],
  ["data:text/plain,/../../../etc/passwd", undefined],
  ["snow.zip", undefined],
  ["https://cdn.test/", undefined],
])("%s lies at %s", (address, path) => {
  expect(assetPath("/home/downloads", address)).toBe(path);
});
