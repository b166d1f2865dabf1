import { expect, test } from "vitest";

import { type ConfigItem, itemFor, parseConfigItems } from "#renderer/remote/configItem.ts";
import { type ModuleDocument, resolveModule } from "#renderer/remote/pageModules.ts";

const document: ModuleDocument = {
  "grey-users": ["1"],
  "zdv-ending": {
    version: "1.0.0",
    greyVersion: "1.1.0",
    greyUsers: ["2"],
    versionPlaceholder: "VERSION",
    envPlaceholder: "ENV",
    url: ["https://ENVcdn.test/VERSION/ending-VERSION.js"],
  },
};

test.each([
  ["a user who is grey for every module", "1", false, "https://cdn.test/1.1.0/ending-1.1.0.js"],
  ["one who is grey for this module", "2", true, "https://dev.cdn.test/1.1.0/ending-1.1.0.js"],
  ["everybody else", "3", false, "https://cdn.test/1.0.0/ending-1.0.0.js"],
])("%s gets his version", (_, userId, isPre, address) => {
  expect(resolveModule("zdv-ending", document, userId, isPre)?.url).toEqual([address]);
});

test("a placeholder that stands in its own replacement, or is empty, ends nothing", () => {
  const odd = { ...document["zdv-ending"]!, version: "VERSION2", envPlaceholder: "" };
  expect(resolveModule("zdv-ending", { "zdv-ending": odd }, "3", true)?.url).toEqual([
    "https://ENVcdn.test/VERSION2/ending-VERSION2.js",
  ]);
});

test("items become values of their types", () => {
  const items: ConfigItem[] = [
    { id: "on", value: "true" },
    { id: "off", value: "false", type: "bool" },
    { id: "big", value: "9007199254740993", type: "int64" },
    { id: "list", value: "[1]", type: "json" },
    { id: "broken", value: "[1", type: "json" },
  ];
  const defaultData = { kept: 1 };
  expect(parseConfigItems(items, { defaultData })).toEqual({
    kept: 1,
    on: true,
    off: false,
    big: 9_007_199_254_740_993n,
    list: [1],
    broken: undefined,
  });
  expect(parseConfigItems([], { defaultData })).toBe(defaultData);
  expect(parseConfigItems(items, { defaultData, keys: ["other"] })).toEqual(defaultData);
});

test("an item says one thing to listed users, another to the rest, nothing to other versions", () => {
  const metaData = { enable: true, minVersion: "7.0.0", whiteList: ["1"] };
  const item = { id: "rate", type: "int", value: "60", negativeValue: "30", metaData };
  const said = (id: string, version: string) =>
    itemFor(item, { id, mainId: "", level: 1, intervalValue: 1, version })?.value;
  expect([said("1", "7.21.2"), said("2", "7.21.2"), said("1", "6.9.0")]).toEqual([
    "60",
    "30",
    undefined,
  ]);
});
