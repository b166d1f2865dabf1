/*
 * Checks which tabs cameraTabs gives and in what order, comparing the keys joined by spaces.
 */
import { expect, test } from "vitest";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { cameraTabs } from "#pages/sourceEdit/camera/cameraTabs.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

const names = ["isOpenSkinBeauty", "isRemoveMakeUpMaterial", "isOpenBeautyBody"];
/**
 * Holds only what cameraTabs reads, hence the cast below. One of the two skin and face properties
 * is enough for the beauty tab. The unknown module in the second case must vanish from the result.
 */
const beauty = [{ id: "f", type: BEAUTY_FILTER, property: names.map((name) => ({ name })) }];

test.each([
  ["in the usual order", beauty, [], true, "basic meiyan meizhuang meiti lvjing green"],
  [
    "in the service's order",
    beauty,
    ["lv_sub_module", "other_config_sub_module", "my_sub_module"],
    true,
    "basic lvjing meiyan green",
  ],
  ["without makeup", beauty, [], false, "basic meiyan meiti lvjing green"],
  ["without a beauty filter", [], [], true, "basic lvjing green"],
])("%s", (_, filters, order, makeup, tabs) => {
  expect(cameraTabs(filters as unknown as FilterRecord[], order, makeup).join(" ")).toBe(tabs);
});
