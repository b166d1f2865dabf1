import { expect, test } from "vitest";

import { renamedProperties, renamedSettings } from "#engine/models/beautyNames.ts";

test("a renamed setting wins over one that had its new name before", () => {
  expect(renamedSettings({ a: 1, b: 2, c: 3 }, { a: "b" })).toEqual({ b: 1, c: 3 });
});

test("only the choices of a renamed property lose their path", () => {
  const combo_list = [{ name: "x.y.z" }];
  const properties = [
    { name: "a", combo_list },
    { name: "c", combo_list },
  ];
  expect(renamedProperties(properties, { a: "b" })).toEqual([
    { name: "b", combo_list: [{ name: "z" }] },
    { name: "c", combo_list },
  ]);
});
