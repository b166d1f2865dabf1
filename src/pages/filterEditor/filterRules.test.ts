import { expect, test } from "vitest";

import {
  completed,
  leftOut,
  shownProperties,
  stepOf,
  switchesOf,
} from "#pages/filterEditor/filterRules.ts";
import type { Property } from "#platform/media/client/property.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

const property = (name: string, more: object = {}) =>
  ({ name, desc: name, enable: true, ...more }) as Property;
const beauty = (setting: object, ...names: string[]) =>
  ({
    type: "qstbeauty_pyxo_filter",
    property: names.map((name) => property(name)),
    setting,
  }) as unknown as FilterRecord;

const camera = { isCamera: true, showsAll: false, switches: switchesOf(undefined) };

test.each([
  ["a shape is hidden while its switch is off", { isOpenFaceShape: false }, camera, []],
  ["a switch that was never set hides nothing", {}, camera, ["ThinFace"]],
  [
    "another source knows no such switch",
    { isOpenFaceShape: false },
    { ...camera, isCamera: false },
    ["ThinFace", "uploadFrame"],
  ],
  [
    "who wants to see everything does",
    { isOpenFaceShape: false },
    { ...camera, showsAll: true },
    ["ThinFace", "uploadFrame"],
  ],
])("%s", (_, setting, rules, shown) => {
  const filter = beauty(setting, "ThinFace", "uploadFrame");
  const names = shownProperties(filter, rules).map(({ name }) => name);
  expect(names).toEqual(shown);
});

test("names of the remote configuration lead to their switches", () => {
  const switches = switchesOf({ isOpenBeautyBody_waist: "ThinWaist", other: "uniAlpha" });
  expect(switches).toMatchObject({ ThinWaist: "isOpenBeautyBody", uniAlpha: "isOpenSkinBeauty" });
});

test("a camera may be spared the colour keys", () => {
  expect(leftOut(true, true)).toContain("chroma_key_filter");
  expect(leftOut(false, true)).not.toContain("chroma_key_filter");
});

test("values that were never set are their defaults", () => {
  const filter = { property: [property("a", { value: 3 }), property("b")], setting: { c: 1 } };
  expect(completed(filter as unknown as FilterRecord).setting).toEqual({ a: 3, c: 1 });
});

test.each([
  [{ min_value: 0, max_value: 100 }, 1],
  [{ min_value: 0, max_value: 1, step_value: 0.01 }, 0.01],
  [{ min_value: 0, max_value: 0.2 }, 0.002],
])("the step of %o is %d", (range, step) => {
  expect(stepOf(property("x", range))).toBe(step);
});
