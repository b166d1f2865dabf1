import { expect, test } from "vitest";

import { isRapidModeFor } from "#pages/liveSettings/rapidMode.ts";

const open = { isDisabled: false, isForced: false };
const range = { min_power: "400", max_power: 800 };

test.each([
  [400, range, open, true],
  [800, range, open, true],
  [900, range, open, false],
  [900, { min_power: 400 }, open, true],
  [undefined, undefined, open, false],
  [undefined, undefined, { ...open, isForced: true }, true],
  [500, range, { isDisabled: true, isForced: true }, false],
])("power %j in %j with %j", (power, allowed, switches, expected) => {
  expect(isRapidModeFor(power, allowed, switches)).toBe(expected);
});
