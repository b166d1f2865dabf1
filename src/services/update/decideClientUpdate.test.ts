import { expect, test } from "vitest";

import { decideClientUpdate, type ForceUpdateRules } from "#services/update/decideClientUpdate.ts";

const latest = { version: "5.10.0", minVersion: "5.9.1" };

test.each<[string, ForceUpdateRules, string, boolean | undefined]>([
  ["too old", {}, "5.9.0", true],
  ["older, but allowed", {}, "5.9.3", false],
  ["the newest", {}, "5.10.0", undefined],
  ["too old, but this user is never forced", { notForceUpdateIds: ["7"] }, "5.9.0", false],
  [
    "too old, but this version is left alone",
    { notForceUpdateVersions: ["5.9.0"] },
    "5.9.0",
    undefined,
  ],
  ["withdrawn", { disableVersions: ["5.9.3"] }, "5.9.3", true],
  ["withdrawn, but the newest", { disableVersions: ["5.10.0"] }, "5.10.0", undefined],
  [
    "a rule for this user goes before all others",
    { forceUpdateByUid: [{ uid: "7", updateVersion: "5.9.0" }], disableVersions: ["5.9.0"] },
    "5.9.0",
    undefined,
  ],
  [
    "a rule for hosts like this user",
    { forceUpdateByNotTopAnchor: { uidList: ["7"], updateVersion: "5.9.9" } },
    "5.9.0",
    false,
  ],
])("a version that is %s", (_name, rules, version, forceUpdate) => {
  expect(decideClientUpdate(latest, rules, { userId: "7", version })?.forceUpdate).toBe(
    forceUpdate,
  );
});
