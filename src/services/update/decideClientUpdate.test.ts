import { expect, onTestFinished, test, vi } from "vitest";

import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import { StoreKey } from "#common/storeKey.ts";
import {
  decideClientUpdate,
  type ForceUpdateRules,
  showClientUpdate,
} from "#services/update/decideClientUpdate.ts";

vi.hoisted(() => {
  process.env["WORKBENCH_FORCE_UPDATE_CONFIG_ID"] = "rules";
});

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

test("nobody is forced while it cannot be known whom the rules spare", async () => {
  const { localStore } = openStores(memoryStoreFiles());
  localStore.set(StoreKey.APP_VERSION, "5.9.0");
  let rules: Response | Error = new Response("{}");
  vi.stubGlobal("fetch", (address: string) => {
    if (address.includes("latest.yml")) return Promise.resolve(Response.json(latest)); // YAML too
    return rules instanceof Error ? Promise.reject(rules) : Promise.resolve(rules);
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const decide = async () => {
    const update = await showClientUpdate(localStore, { info() {}, error() {} } as never);
    return update?.forceUpdate;
  };
  expect(await decide()).toBe(true);
  rules = new Error("no line");
  expect(await decide()).toBe(undefined);
});
