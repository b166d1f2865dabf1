import { expect, test } from "vitest";

import {
  transformGetProperty,
  transformGetSettings,
  transformSetSettings,
} from "#renderer/remote/beauty/beautyNames.ts";

const filterType = "qstbeauty_pyxo_filter";
const configMap = { body_leg: "LongLeg" };

test("names are translated both ways, for the beauty filter alone", () => {
  const properties = [
    { name: "body_leg", combo_list: [{ name: "a.b.natural" }] },
    { name: "x", combo_list: [{ name: "a.b" }] },
  ];
  expect(
    JSON.parse(transformGetProperty({ data: JSON.stringify(properties), configMap, filterType })!),
  ).toEqual([
    { name: "LongLeg", combo_list: [{ name: "natural" }] },
    { name: "x", combo_list: [{ name: "a.b" }] },
  ]);

  const data = '{"body_leg":3,"LongLeg":1,"x":2}';
  expect(JSON.parse(transformGetSettings({ data, configMap, filterType })!)).toEqual({
    LongLeg: 3,
    x: 2,
  });
  expect(
    transformSetSettings({
      data: '{"LongLeg":3,"x":2}',
      invertConfigMap: { LongLeg: "body_leg" },
      filterType,
    }),
  ).toBe('{"body_leg":3,"x":2}');
  expect(transformGetSettings({ data, configMap, filterType: "color_filter" })).toBeUndefined();
});
