/*
 * Checks for which settings hostLocale() adds an LC_ALL of its own; it runs the machine's `locale`
 * program, which is not faked.
 */
import { afterEach, expect, test, vi } from "vitest";

import { hostLocale } from "#platform/desktop/main/hostLocale.ts";

afterEach(() => vi.unstubAllEnvs());

test.each([
  [{ LANG: "C" }, "C.UTF-8"],
  [{ LC_ALL: "C", LANG: "C.UTF-8" }, "C.UTF-8"],
  [{ LANG: "xx_XX.UTF-8" }, "C.UTF-8"], // not installed
  [{ LANG: "xx_XX.UTF-8", LC_CTYPE: "C.UTF-8" }, "C.UTF-8"], // in part
  [{ LANG: "C.UTF-8" }, undefined], // the host's own stays
  [{}, undefined],
])("a system that speaks %j can write Chinese in its windows", (locale, forced) => {
  // hostLocale() reads process.env, so what the machine itself has set must not mix with the case.
  for (const name of ["LANG", "LC_ALL", "LC_CTYPE"]) vi.stubEnv(name, undefined);
  for (const [name, value] of Object.entries(locale)) vi.stubEnv(name, value);
  expect(hostLocale()["LC_ALL"]).toBe(forced);
});
