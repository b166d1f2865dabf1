import { expect, test } from "vitest";

import { isVersionInRange, versionGreater, versionGte, versionLt } from "#common/version.ts";

test.each([
  ["1.10.0", "1.9.0", 1],
  ["1.2.0.1", "1.2.0", 1],
  ["2.0", "2.0", 0],
  ["7.21.2", "7.21.10", -1],
])("%s against %s", (a, b, order) => {
  expect([versionGreater(a, b), versionGte(a, b), versionLt(a, b)]).toEqual([
    order > 0,
    order >= 0,
    order < 0,
  ]);
});

test.each([
  ["2.10.0", { minVersion: "2.9.0", maxVersion: "2.10.0" }, true],
  ["2.10.1", { minVersion: "2.9.0", maxVersion: "2.10.0" }, false],
  ["1.0.0", { maxVersion: "2.0.0" }, true],
  ["1.0.0", { minVersion: "1.0.1", maxVersion: "" }, false],
  ["1.0.0", {}, false],
  ["1.0.0", { expect: true }, true],
])("%s in %j: %s", (version, range, expected) => {
  expect(isVersionInRange(version, range)).toBe(expected);
});
