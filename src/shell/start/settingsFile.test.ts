/*
 * Writes a `settings.json` into a temporary folder and checks which variables `readSettingsFile`
 * makes of it, or which problem it answers. The last test holds the program's own defaults against
 * the same rule, `isSetting`.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterAll, beforeAll, expect, test } from "vitest";

import { defaultSettings } from "#common/settings.ts";
import { isSetting, readSettingsFile } from "#shell/start/settingsFile.ts";

let folder: string;

beforeAll(() => (folder = mkdtempSync(join(tmpdir(), "settings-"))));
afterAll(() => rmSync(folder, { recursive: true }));

function read(text: string) {
  writeFileSync(join(folder, "settings.json"), text);
  // Set beforehand, so that every test also shows that the file does not override it.
  const environment = { WORKBENCH_DOMAIN: "chosen" };
  return { problem: readSettingsFile(folder, environment), environment };
}

test("members become variables, beneath what the environment says", () => {
  const { problem, environment } = read('{"domain":"x","servicePort":1234,"standInDevices":true}');
  expect(problem).toBeUndefined();
  expect(environment).toEqual({
    WORKBENCH_DOMAIN: "chosen",
    WORKBENCH_SERVICE_PORT: "1234",
    WORKBENCH_STAND_IN_DEVICES: "true",
  });
});

test("the host reads which members of which file keep the program from starting", () => {
  // Each fails for its own reason: "x" has no digits, 5 is no URL, an object and null are of no
  // allowed type, and 70000 lies above 65535.
  const wrong = { servicePort: "x", contentAddress: 5, domain: {}, updateKey: null, pagePort: 7e4 };
  const { problem, environment } = read(JSON.stringify({ ...wrong, ingestPort: "1" }));
  expect(problem?.words).toContain(`${Object.keys(wrong).join("、")}\n${folder}/settings.json`);
  // The valid `ingestPort` is missing too: one wrong member keeps the whole file from being
  // applied.
  expect(environment).toEqual({ WORKBENCH_DOMAIN: "chosen" });
});

test("every default could stand in the file", () => {
  const refused = Object.entries(defaultSettings).filter((entry) => !isSetting(...entry));
  expect(refused).toEqual([]);
});
