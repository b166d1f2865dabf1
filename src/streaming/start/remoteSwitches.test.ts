/*
 * Checks the pure mapping from the service's answers to stored values: switches with their
 * defaults, rights with their exceptions, and the decision on registry cleaning.
 */
import { expect, test } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import {
  featureSwitchesOf,
  registryCleaning,
  REMOTE_SWITCH_DEFAULTS,
  storedRightsOf,
} from "#streaming/start/remoteSwitches.ts";

const valuesOf = (items: readonly { key: string; value: unknown }[]) =>
  Object.fromEntries(items.map(({ key, value }) => [key, value]));

test("a switch that the configuration lacks leaves the store's own default in force", () => {
  const found = valuesOf(featureSwitchesOf({ LiveDiagnosis: "true" }, REMOTE_SWITCH_DEFAULTS));
  expect(found).toMatchObject({ enableAiCopilot: true, webglPlayerFrameRate: 60 });
  // No default exists for this one, so its item carries undefined rather than NaN or false.
  expect(found["localMediaMaxSize"]).toBeUndefined();
  // The default for this switch is true, but it also needs the right LiveDiagnosis, which is
  // missing here.
  expect(valuesOf(featureSwitchesOf({}, REMOTE_SWITCH_DEFAULTS))["enableAiCopilot"]).toBe(false);
});

test("rights count as text or boolean; a guaranteed host is not interrupted by updates", () => {
  const permissions = { enableSilentUpdate: true, enableLiveEdit_V2: "true" };
  const found = valuesOf(storedRightsOf(permissions, true));
  expect(found[StoreKey.ENABLE_SILENT_UPDATE]).toBe(false);
  expect(found[StoreKey.ENABLE_NEW_LIVE_EDIT]).toBe(true);
  expect(found[StoreKey.ENABLE_AUDIO_PLAYOUT]).toBe(false);
  // Absent from the permissions above and yet on: this right holds until the service denies it.
  expect(found[StoreKey.UNABLE_SYNCHRON_SCENE]).toBe(true);
  expect(valuesOf(storedRightsOf(permissions, false))[StoreKey.ENABLE_SILENT_UPDATE]).toBe(true);
});

// Each row gives the answer, what is stored and what is expected. Without an answer cleaning is
// permitted and the stored wish stays; a stored refusal counts only when the answer is true; the
// text "false" turns removal on.
test.each([
  [undefined, { permit: false, remove: true }, { permit: true, remove: true }],
  [true, { permit: false, remove: true }, { permit: false, remove: true }],
  [true, { permit: true, remove: true }, { permit: true, remove: false }],
  ["false", { permit: true, remove: false }, { permit: true, remove: true }],
])("registry cleaning by the answer %j", (permission, stored, expected) => {
  expect(registryCleaning(permission, stored)).toEqual(expected);
});
