/*
 * Checks how chosen values and placeholders combine into settings, and how a setting's name
 * becomes its variable.
 */
import { expect, test } from "vitest";

import { defaultSettings, resolveSettings } from "#common/settings.ts";
import { settingVariable } from "#common/settingVariable.ts";

test("one port or domain moves every address that has not one of its own", () => {
  const settings = resolveSettings({
    servicePort: 19001,
    domain: "example.localhost",
    logAddress: "https://logs.example.org",
    unknown: "left out",
  });
  // The numeric port is turned into text before it fills the placeholder.
  expect(settings.gatewayAddress).toBe("http://h5api.m.example.localhost:19001");
  expect(settings.logAddress).toBe("https://logs.example.org");
  // Only names among the defaults are read, so `unknown` drops out.
  expect(Object.keys(settings)).toEqual(Object.keys(defaultSettings));
  expect(JSON.stringify(settings)).not.toMatch(/\{\w+\}/);
});

test("each setting has a variable", () => {
  expect(settingVariable("gatewayPreAddress")).toBe("WORKBENCH_GATEWAY_PRE_ADDRESS");
});
