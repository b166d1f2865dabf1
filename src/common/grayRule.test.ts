import { expect, test } from "vitest";

import { type GrayRule, type GrayRuleContext, passesAssetRule } from "#common/grayRule.ts";

const user = { id: "8807", mainId: "", intervalValue: 7, level: 2, version: "7.21.2" };
const all = { enable: true, grayIntevals: [{ min: 0, max: 100 }] };

test.each<[string, GrayRule, Partial<GrayRuleContext>, boolean]>([
  ["switched on for nobody", { enable: true }, {}, false],
  ["not switched on", { grayIntevals: all.grayIntevals }, {}, false],
  ["for all", all, { intervalValue: -1 }, true],
  [
    "for all in two parts",
    {
      enable: true,
      grayIntevals: [
        { min: 50, max: 100 },
        { min: 0, max: 49 },
      ],
    },
    { intervalValue: -1 },
    true,
  ],
  ["for a tenth, inside", { ...all, grayIntevals: [{ min: 0, max: 9 }] }, {}, true],
  ["for a tenth, outside", { ...all, grayIntevals: [{ min: 0, max: 6 }] }, {}, false],
  ["from another version on", { ...all, minVersion: "7.22.0" }, {}, false],
  ["up to a version that is later as a number", { ...all, maxVersion: "7.100" }, {}, true],
  ["not for this version", { ...all, versionBlackList: ["7.21.2"] }, {}, false],
  ["for higher levels", { ...all, levelIntervals: [{ min: 3, max: 5 }] }, {}, false],
  [
    "for higher levels and this user",
    { ...all, levelIntervals: [{ min: 3, max: 5 }], whiteList: ["8807"] },
    {},
    true,
  ],
  ["for the main account", { enable: true, whiteList: ["1"] }, { mainId: "1" }, true],
  ["barred before allowed", { ...all, whiteList: ["8807"], blackList: ["8807"] }, {}, false],
  ["for a crowd", { enable: true, zirraCrowds: ["new"] }, { zirraCrowds: { new: "true" } }, true],
  ["not for a crowd", { ...all, banZirraCrowds: ["new"] }, { zirraCrowds: { new: true } }, false],
])("released %s", (_name, rule, context, expected) => {
  expect(passesAssetRule(rule, { ...user, ...context })).toBe(expected);
});
