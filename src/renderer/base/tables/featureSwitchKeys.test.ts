import { expect, test } from "vitest";

import { FEATURE_SWITCH_KEYS } from "#renderer/base/tables/featureSwitchKeys.ts";

test("every switch is asked for once", () => {
  expect(new Set(FEATURE_SWITCH_KEYS).size).toBe(45);
});
